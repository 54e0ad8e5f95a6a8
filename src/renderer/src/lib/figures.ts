// The part of a ticket that its totals depend on. The rest stays in the window: with its names, notes
// and pictures a long ticket takes half as long again on its way to the till.
import type { CartLine, TotalsInput } from '@shared/routes/orders';

interface Ticket extends TotalsInput {
  lines: readonly CartLine[];
}

/** What is left out counts as none, or follows the shop. */
export const figuresOf = (ticket: Ticket): TotalsInput => ({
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
