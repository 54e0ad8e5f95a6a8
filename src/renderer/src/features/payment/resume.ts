// Picks up the payments that a reload or a restart interrupted.
import { quiet } from '../../lib/api';
import { resumeSale } from './card/card-sale';
import { checkCapture } from './paypal/capture';
import { type Attempt, loadAttempts, updateAttempt } from './recorder/attempts';
import { recordAttempt } from './recorder/recorder';
import { retireCode } from './upi/gateway-code';

/** Asks the terminal service or the gateway how the attempt ended. */
export async function checkAttempt(attempt: Attempt): Promise<void> {
  if (attempt.method === 'paypal') {
    await checkCapture(attempt);
  } else if (attempt.method === 'upi') {
    updateAttempt(attempt.id, { state: 'offered' });
    await retireCode(attempt);
  } else {
    await resumeSale(attempt);
  }
}

async function resume(attempt: Attempt): Promise<void> {
  const { id, state, gatewayId } = attempt;
  if (state === 'recording') {
    updateAttempt(id, { state: 'unrecorded' });
    await recordAttempt(id);
  } else if (state === 'charging' || (gatewayId && state !== 'unrecorded')) {
    await checkAttempt(attempt);
  }
}

export async function resumePayments(): Promise<void> {
  const { shopId } = await quiet('account:link');
  await Promise.all(loadAttempts(shopId).map(resume));
}
