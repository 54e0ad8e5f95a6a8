// Watches a gateway's UPI code until it is paid or can no longer be, also after the cashier left.
import { capturedOf } from '@shared/orders';
import type { Payment as OrderPayment } from '@shared/routes/orders';
import type { UpiGatewayQr, UpiGatewayQrStatus } from '@shared/routes/upi';
import { api, quiet } from '../../../lib/api';
import { money } from '../../../lib/format';
import { describeFailure, toast } from '../../../state';
import {
  type Attempt,
  addAttempt,
  attemptOn,
  dropAttempt,
  getAttempt,
  saveAttempt,
  updateAttempt,
} from '../recorder/attempts';
import { recordAttempt } from '../recorder/recorder';
import { assertPayable, isSameTransfer, type Payment, type Ticket } from '../recorder/ticket';

const FIRST_CHECK_MS = 2500;
const CHECK_EVERY_MS = 3000;
const RECHECK_LEFT_MS = 15_000;

export type CodeView =
  | { phase: 'creating' }
  | { phase: 'waiting' | 'paid' | 'expired'; code: UpiGatewayQr }
  | { phase: 'error'; message: string };

/** Resolves early when `signal` aborts. */
const pause = (ms: number, signal?: AbortSignal) =>
  new Promise((resolve) => {
    if (signal?.aborted) return resolve(undefined);
    setTimeout(resolve, ms);
    signal?.addEventListener('abort', resolve, { once: true });
  });

/** Null when the gateway can't be asked; the caller checks again later. */
const readStatus = ({ gatewayId = '' }: Attempt) => api.upi.qrStatus(gatewayId).catch(() => null);

/** A code that closed with only a part paid has still taken that part. */
const hasMoney = ({ state, amountReceived }: UpiGatewayQrStatus): boolean =>
  state === 'paid' || (state === 'closed' && amountReceived > 0);

function paymentOf({ ticket, gatewayId: qrId }: Attempt, status: UpiGatewayQrStatus): Payment {
  const { amountReceived, utr, paymentId, vpa: payerVpa } = status;
  return {
    method: 'upi',
    amount: amountReceived || ticket.payable,
    reference: utr ?? paymentId,
    meta: { gateway: 'razorpay', autoConfirmed: true, qrId, paymentId, payerVpa },
  };
}

/** Whether the cashier confirmed a payment of this amount, without its UTR or with a mistyped one. */
const isMaybeSame = (earlier: Payment | OrderPayment | undefined, { amount }: Payment): boolean =>
  earlier?.method === 'upi' && !earlier.meta?.gateway && earlier.amount === amount;

/** If the bill took another payment meanwhile, this may be the same money: the cashier decides. */
async function recordLeftCode(attempt: Attempt, payment: Payment): Promise<void> {
  const { id, ticket } = attempt;
  const order = await quiet('orders:get', { id: ticket.orderId }).catch((error) => {
    // Checked again at the next sign-in.
    updateAttempt(id, { state: 'unconfirmed', problem: describeFailure(error) });
  });
  if (order === undefined) return;
  const payments = capturedOf(order?.payments ?? []);
  if (payments.some((earlier) => isSameTransfer(earlier, payment))) return dropAttempt(id);
  const running = attemptOn(ticket.orderId);
  if (!running && (order?.paid ?? 0) <= ticket.paid) return recordAttempt(id, payment);
  const isMaybeRecorded = [...payments, running?.payment].some((earlier) =>
    isMaybeSame(earlier, payment),
  );
  const problem = isMaybeRecorded
    ? 'The bill has a UPI payment of this amount that was confirmed by hand.'
    : 'It arrived after another payment was started on this bill.';
  updateAttempt(id, {
    state: 'unrecorded',
    // The code may be older than the bill's number, by which the cashier finds the bill.
    ticket: { ...ticket, orderNo: order?.orderNo ?? ticket.orderNo },
    payment,
    problem,
    isMaybeRecorded,
  });
  toast.warn(`A UPI payment of ${money(payment.amount)} has arrived.`, problem);
}

const UNASKED = 'Razorpay could not be asked whether its code was paid.';
const PENDING = 'The customer has paid, but Razorpay has not confirmed the payment yet.';

/** Closes a code that is no longer shown, and records anything that was paid on it. */
export async function retireCode(attempt: Attempt): Promise<void> {
  const { id, gatewayId = '', expiresAt = 0 } = attempt;
  while (getAttempt(id)) {
    let status = await readStatus(attempt);
    if (!status || status.state === 'waiting') {
      // A failed close shows in the status that follows it.
      await api.upi.closeQr(gatewayId).catch(() => {});
      // The customer may have paid between the first status and the close.
      status = await readStatus(attempt);
    }
    if (status && hasMoney(status)) return recordLeftCode(attempt, paymentOf(attempt, status));
    if (status?.state === 'closed') return dropAttempt(id);
    if (Date.now() > expiresAt) {
      return updateAttempt(id, { state: 'unconfirmed', problem: status ? PENDING : UNASKED });
    }
    await pause(RECHECK_LEFT_MS);
  }
}

/** Makes a code and watches it. Abort `left` when it is no longer shown. Never rejects. */
export async function offerCode(
  ticket: Ticket,
  left: AbortSignal,
  onView: (view: CodeView) => void,
): Promise<void> {
  const show = (view: CodeView) => !left.aborted && onView(view);
  let code: UpiGatewayQr;
  try {
    show({ phase: 'creating' });
    await assertPayable(ticket);
    code = await api.upi.createQr(ticket.payable, ticket.orderNo ?? 'new');
  } catch (error) {
    show({ phase: 'error', message: describeFailure(error) });
    return;
  }
  const { id: gatewayId, expiresAt } = code;
  const attempt = addAttempt({ ticket, gatewayId, expiresAt, method: 'upi', state: 'offered' });
  try {
    await saveAttempt(attempt);
  } catch (error) {
    show({ phase: 'error', message: describeFailure(error) });
    return retireCode(attempt);
  }
  show({ phase: 'waiting', code });
  await pause(FIRST_CHECK_MS, left);
  while (!left.aborted) {
    const status = await readStatus(attempt);
    if (left.aborted) break;
    if (status && hasMoney(status)) {
      show({ phase: 'paid', code });
      return recordAttempt(attempt.id, paymentOf(attempt, status));
    }
    if (status && (status.state === 'closed' || Date.now() > expiresAt)) break;
    await pause(CHECK_EVERY_MS, left);
  }
  await retireCode(attempt);
  if (!getAttempt(attempt.id)) show({ phase: 'expired', code });
}
