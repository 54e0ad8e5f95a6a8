// Strips a ticket down to the fields that its totals depend on. With names, notes and pictures
// included, a long ticket takes 50% longer to send to the main process.
import type { CartLine, TotalsInput } from '@shared/routes/orders';

interface Ticket extends TotalsInput {
  lines: readonly CartLine[];
}

/** An omitted field means zero, or the shop's default. */
export const toTotalsInput = (ticket: Ticket): TotalsInput => ({
  lines: ticket.lines.map(({ qty, unitPrice, taxRate, taxInclusive, discount, modifiers }) => ({
    qty,
    unitPrice,
    taxRate: taxRate || undefined,
    taxInclusive: taxInclusive ?? undefined,
    discount: discount || undefined,
    modifiers: modifiers.length > 0 ? modifiers : undefined,
  })),
  orderDiscount: ticket.orderDiscount,
  orderDiscountPct: ticket.orderDiscountPct,
  tip: ticket.tip,
  serviceChargePct: ticket.serviceChargePct,
});
