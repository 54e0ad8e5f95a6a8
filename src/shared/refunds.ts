// How much of a receipt can still be refunded. The window checks this before any money moves.
import { BALANCE_TOLERANCE, r2 } from './money';
import type { Order, Payment } from './routes/orders';

const refundsOf = ({ payments }: Order) => payments.filter(({ amount }) => amount < 0);

export const refundedOf = (order: Order): number =>
  r2(refundsOf(order).reduce((sum, { amount }) => sum - amount, 0));

export const refundableOf = (order: Order): number => r2(order.total - refundedOf(order));

/** A receipt can have several partial refunds, but its goods are restocked only once. */
export const isRestocked = (order: Order): boolean =>
  refundsOf(order).some(({ meta }) => meta.restock === true);

/** The order's PayPal payments, with what its refunds have left of each. */
export function paypalPaymentsOf(order: Order | null): { payment: Payment; left: number }[] {
  const byPayPal = (order?.payments ?? []).filter(({ method }) => method === 'paypal');
  const taken = byPayPal
    .filter(({ reference, amount }) => reference && amount > 0)
    .map((payment) => ({ payment, left: payment.amount }));
  for (const { amount } of byPayPal) {
    const returned = amount < 0 && taken.find(({ left }) => -amount <= left);
    if (returned) returned.left = r2(returned.left + amount);
  }
  return taken;
}

/** Returns the amount rounded to cents. Throws unless that much can be refunded. */
export function requireRefundAmount(order: Order, requested: number): number {
  const amount = Number.isFinite(requested) ? r2(requested) : 0;
  if (amount <= 0) throw new Error('Enter a refund amount.');
  const refundable = refundableOf(order);
  if (amount > refundable + BALANCE_TOLERANCE) {
    throw new Error(`Refund exceeds the remaining refundable balance of ${refundable}.`);
  }
  return amount;
}
