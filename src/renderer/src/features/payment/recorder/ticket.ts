// A snapshot of what a payment is for, taken before any money moves.
import { BALANCE_TOLERANCE, r2 } from '@shared/money';
import { isStepAllowed } from '@shared/order-steps';
import type {
  CartLine,
  CartOrder,
  Order,
  Payment as OrderPayment,
  TenderInput,
} from '@shared/routes/orders';
import { quiet } from '../../../lib/api';
import type { PayLaterForm } from '../pay-later';

export interface Ticket {
  orderId: string;
  /** Null for a ticket that was never saved. */
  orderNo: string | null;
  /** For such a ticket: what to save once it is paid. */
  unsaved?: CartOrder;
  /** The register's lines at the time, to tell whether they have changed since. */
  lines?: readonly CartLine[];
  /** The amount to take, including `gratuity`. */
  payable: number;
  gratuity: number;
  /** What the order had received before. */
  paid: number;
  seat: number | null;
  isShare: boolean;
  /** Stored with the payment. */
  meta: Record<string, unknown>;
  /** For the up-front part of a pay-later bill: where the rest goes once this is recorded. */
  payLater?: PayLaterForm;
  /** Called if a late payment settles the order while it is still on the register. */
  onPaid?: (order: Order) => void;
}

export type PaymentMethod = 'cash' | 'card' | 'gift' | 'member' | 'upi' | 'paypal';

/** Money that was received. */
export interface Payment {
  method: PaymentMethod;
  amount: number;
  /** Added on the pinpad; part of `amount`. */
  tip?: number;
  reference?: string | null;
  providerOrderId?: string;
  meta?: Record<string, unknown>;
}

/** Whether a stored payment is the one that the UPI gateway reports: a UTR names one transfer. */
export const isSameTransfer = (stored: OrderPayment, { meta, reference }: Payment): boolean =>
  stored.method === 'upi' &&
  Boolean(meta?.gateway && reference) &&
  stored.reference?.toUpperCase() === reference?.toUpperCase();

/** The ticket for paying `payable` on a saved order, outside the register. */
export function orderTicket(order: Order, payable: number, meta: Ticket['meta'] = {}): Ticket {
  const { id: orderId, orderNo, paid } = order;
  return { orderId, orderNo, paid, payable, meta, gratuity: 0, seat: null, isShare: false };
}

/** Cash above a share is returned as change, so that it doesn't pay the next share. */
export const shareChangeOf = (ticket: Ticket, { method, amount }: Payment): number =>
  ticket.isShare && method === 'cash' ? Math.max(0, r2(amount - ticket.payable)) : 0;

export function tenderOf(ticket: Ticket, payment: Payment, meta: Ticket['meta']): TenderInput {
  const change = shareChangeOf(ticket, payment);
  return {
    orderId: ticket.orderId,
    method: payment.method,
    amount: r2(payment.amount - change),
    tip: r2(ticket.gratuity + (payment.tip ?? 0)),
    seat: ticket.seat,
    reference: payment.reference || null,
    providerOrderId: payment.providerOrderId ?? null,
    meta: {
      ...ticket.meta,
      ...payment.meta,
      ...meta,
      ...(change > 0 && { cashReceived: payment.amount, change }),
    },
  };
}

/** Throws if the order was paid or closed elsewhere, so that the refusal comes before the money. */
export async function assertPayable(ticket: Ticket): Promise<void> {
  const order = await quiet('orders:get', { id: ticket.orderId });
  if (!order && ticket.unsaved) return;
  if (!order || !isStepAllowed('tender', order.status)) {
    throw new Error('This bill was paid or closed on another screen.');
  }
  if (ticket.payable - ticket.gratuity > order.total - order.paid + BALANCE_TOLERANCE) {
    throw new Error('Less is owed on this bill now. Close this and open the bill again.');
  }
}
