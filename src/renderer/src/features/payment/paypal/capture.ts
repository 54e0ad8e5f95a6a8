// Captures an approved PayPal order and records it. The capture outlives the screen.
import type { PayPalCaptureResult } from '@shared/routes/paypal';
import { quiet } from '../../../lib/api';
import { describeFailure } from '../../../state';
import { type Attempt, addAttempt, dropAttempt, updateAttempt } from '../recorder/attempts';
import { recordAttempt } from '../recorder/recorder';
import { assertPayable, type Ticket } from '../recorder/ticket';

const failed = (error: unknown): PayPalCaptureResult => ({
  ok: false,
  error: describeFailure(error),
});

/** PayPal responds to a repeated capture as it did the first time, so this never charges twice. */
const capture = ({ gatewayId: providerOrderId = '' }: Attempt) =>
  quiet('paypal:capture', { providerOrderId }).catch(failed);

/** Returns why nothing was captured, or null if the attempt goes on. */
async function finish(attempt: Attempt, result: PayPalCaptureResult): Promise<string | null> {
  const { id, ticket, gatewayId: providerOrderId } = attempt;
  if (!result.ok) {
    dropAttempt(id);
    return result.error ?? 'The payment was approved but could not be captured.';
  }
  const amount = result.capturedAmount ?? ticket.payable;
  const reference = result.captureId ?? providerOrderId;
  await recordAttempt(id, { method: 'paypal', amount, reference, providerOrderId });
  return null;
}

/** Finds out whether a capture that gave no result took the money. Returns as `finish` does. */
export async function checkCapture(attempt: Attempt, error?: string): Promise<string | null> {
  updateAttempt(attempt.id, { state: 'charging' });
  const providerOrderId = attempt.gatewayId ?? '';
  const order = await quiet('paypal:getOrder', { providerOrderId }).catch(failed);
  if (order.ok && order.status !== 'COMPLETED') return finish(attempt, { ok: false, error });
  const result = order.ok ? await capture(attempt) : order;
  if (result.status) return finish(attempt, result);
  updateAttempt(attempt.id, { state: 'unconfirmed', problem: result.error });
  return null;
}

/** Throws when nothing was captured. */
export async function capturePayment(ticket: Ticket, gatewayId: string): Promise<void> {
  const attempt = addAttempt({ ticket, gatewayId, method: 'paypal', state: 'charging' });
  await assertPayable(ticket).catch((error) => {
    dropAttempt(attempt.id);
    throw error;
  });
  const result = await capture(attempt);
  const error = await (result.status
    ? finish(attempt, result)
    : checkCapture(attempt, result.error));
  if (error) throw new Error(error);
}
