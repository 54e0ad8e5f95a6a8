// Captures an approved PayPal order and records it. The capture outlives the screen.
import type { PayPalCaptureResult } from '@shared/routes/paypal';
import { quiet } from '../../../lib/api';
import { describeFailure, toast } from '../../../state';
import {
  type Attempt,
  addAttempt,
  dropAttempt,
  saveAttempt,
  updateAttempt,
} from '../recorder/attempts';
import { isOnScreen, recordAttempt } from '../recorder/recorder';
import { assertPayable, type Ticket } from '../recorder/ticket';

const PENDING = 'PayPal is still checking this payment and may take the money later.';

const unknown = (error: string): PayPalCaptureResult => ({ ok: false, error, isOpen: true });

/** PayPal runs a repeated capture only once, so this never charges twice. */
const capture = ({ gatewayId: providerOrderId = '' }: Attempt) =>
  quiet('paypal:capture', { providerOrderId }).catch((error) => unknown(describeFailure(error)));

/** Asks PayPal what has come of a capture, if it knows of one. */
async function findCapture(
  { gatewayId: providerOrderId = '' }: Attempt,
  otherwise: (status?: string) => PayPalCaptureResult | Promise<PayPalCaptureResult>,
): Promise<PayPalCaptureResult> {
  try {
    const order = await quiet('paypal:getOrder', { providerOrderId });
    if (!order.ok) return unknown(order.error ?? 'PayPal could not be asked.');
    return order.capture ?? (await otherwise(order.status));
  } catch (error) {
    return unknown(describeFailure(error));
  }
}

/** Returns why nothing was captured, or null if the attempt goes on. */
async function finish(attempt: Attempt, result: PayPalCaptureResult): Promise<string | null> {
  const { id, ticket, gatewayId: providerOrderId } = attempt;
  const { ok, isOpen, captureId, capturedAmount, error } = result;
  if (ok) {
    const { payable } = ticket;
    // PayPal takes some currencies in whole units. What it rounds up by is not change.
    const isAsked = capturedAmount === undefined || capturedAmount === Math.ceil(payable);
    const amount = isAsked ? payable : capturedAmount;
    const reference = captureId ?? providerOrderId;
    await recordAttempt(id, { method: 'paypal', amount, reference, providerOrderId });
  } else if (isOpen) {
    updateAttempt(id, { state: 'unconfirmed', problem: captureId ? PENDING : error, captureId });
  } else {
    dropAttempt(id);
    return error ?? 'The payment was approved but could not be captured.';
  }
  return null;
}

const NOT_TAKEN = 'PayPal has not taken the money yet.';

/**
 * Finds out whether a capture that gave no result took the money. Unless `mayCapture`, an order that
 * PayPal has not captured stays as it is: the customer may have paid in another way since.
 */
export async function checkCapture(attempt: Attempt, mayCapture: boolean): Promise<void> {
  updateAttempt(attempt.id, { state: 'charging' });
  const result = await findCapture(attempt, (status) => {
    if (mayCapture) return capture(attempt);
    return status === 'APPROVED' ? unknown(NOT_TAKEN) : { ok: false };
  });
  const error = await finish(attempt, result);
  if (error && !isOnScreen(attempt.ticket.orderId)) {
    toast.warn('The PayPal payment was not completed.', error);
  }
}

/** Throws when nothing was captured. */
export async function capturePayment(ticket: Ticket, gatewayId: string): Promise<void> {
  const attempt = addAttempt({ ticket, gatewayId, method: 'paypal', state: 'charging' });
  await Promise.all([assertPayable(ticket), saveAttempt(attempt)]).catch((error) => {
    dropAttempt(attempt.id);
    throw error;
  });
  const first = await capture(attempt);
  const isAnswered = first.ok || first.captureId !== undefined;
  const result = isAnswered
    ? first
    : await findCapture(attempt, () => (first.isOpen ? capture(attempt) : first));
  const error = await finish(attempt, result);
  if (error) throw new Error(error);
}
