// Refunds a receipt: a manager approves, PayPal pays out if it took the money, the till records it.
import { paypalPaymentsOf, refundedOf, requireRefundAmount } from '@shared/refunds';
import type { Order, Payment } from '@shared/routes/orders';
import { api } from '../../lib/api';
import { ApiError } from '../../lib/client';
import { currencyCode, money } from '../../lib/format';
import { confirm, requestOverride } from '../../state';
import { requireOrder } from './order-actions';
import { forgetPayout, getUnrecordedPayout, rememberPayout } from './payouts';

export interface RefundRequest {
  /** The receipt as the user sees it. */
  order: Order;
  amount: number;
  reason: string;
  restock: boolean;
  /** Called with the stored receipt if it has refunds that the user hasn't seen. */
  onOutdated: (order: Order) => void;
}

/**
 * The PayPal payment that a refund of this much goes back to. Undefined if the refund is paid in
 * cash: PayPal returns no more than what is left of a payment.
 */
export const getReturningPayment = (order: Order, refund: number): Payment | undefined =>
  paypalPaymentsOf(order).find(({ left }) => refund <= left)?.payment;

/** PayPal may or may not have returned the money. */
export class UnconfirmedRefund extends Error {}

/**
 * Returns how the money goes back, or null if the user gave up after PayPal refused. Throws while
 * the outcome is unknown: only repeating the same request, which PayPal pays once, can settle it.
 */
async function payOut(
  { order, amount, reason }: RefundRequest,
  isRetry: boolean,
): Promise<'paypal' | 'cash' | null> {
  const captureId = getReturningPayment(order, amount)?.reference;
  if (!captureId) return 'cash';
  // Before the request, because the till may be closed while it is running.
  rememberPayout(order, { amount, isConfirmed: false });
  const { ok, error, outcome } = await api.paypal
    .refund(captureId, amount, currencyCode(), reason)
    .catch((failure) => {
      // The dispatcher's refusals have a code, and never reach PayPal.
      if (!isRetry && failure instanceof ApiError && failure.code) forgetPayout(order);
      throw failure;
    });
  if (ok) {
    rememberPayout(order, { amount, isConfirmed: true });
    return 'paypal';
  }
  if (outcome === 'unknown' || (outcome === 'unsent' && isRetry))
    throw new UnconfirmedRefund(error);
  forgetPayout(order);
  const isLocal = await confirm({
    title: 'PayPal refused the refund',
    message: `${error || 'PayPal did not complete it'} — record the refund locally anyway? You will need to return the money by another route.`,
    confirmLabel: 'Record locally',
    tone: 'danger',
  });
  return isLocal ? 'cash' : null;
}

async function approveAndRefund(request: RefundRequest): Promise<boolean> {
  const { order, reason, restock } = request;
  const payout = getUnrecordedPayout(order);
  const amount = requireRefundAmount(order, payout?.amount ?? request.amount);
  const action = `Refund of ${money(amount)} on ${order.orderNo}`;
  const allows = { orderId: order.id, amount };
  if (!(await requestOverride(action, 'manager', allows))) return false;

  // Another till may have refunded it, or an attempt succeeded here and its response was lost.
  const stored = await requireOrder(order.id);
  if (refundedOf(stored) !== refundedOf(order)) {
    request.onOutdated(stored);
    throw new Error(
      'A refund has been recorded on this receipt since it was opened. Check what remains.',
    );
  }

  const method = payout?.isConfirmed
    ? 'paypal'
    : await payOut({ ...request, amount }, payout !== null);
  if (!method) return false;
  await api.orders.refund({ orderId: order.id, amount, method, reason: reason.trim(), restock });
  forgetPayout(order);
  return true;
}

/** The orders being refunded. A slow PayPal request can outlive its dialog and its page. */
const running = new Set<string>();

/** Returns false if the user cancelled. An unrecorded PayPal payout is recorded instead. */
export async function refundReceipt(request: RefundRequest): Promise<boolean> {
  const { id } = request.order;
  if (running.has(id)) throw new Error('A refund of this receipt is still running.');
  running.add(id);
  return approveAndRefund(request).finally(() => running.delete(id));
}
