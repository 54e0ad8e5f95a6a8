// Picks up the payments that a reload, a restart or a locked till interrupted.
import { quiet } from '../../lib/api';
import { holdOrder, showParkError } from '../cart/park';
import { isOnRegister } from '../cart/save-ticket';
import { resumeSale } from './card/card-sale';
import { checkCapture } from './paypal/capture';
import {
  type Attempt,
  loadAttempts,
  needsCashier,
  updateAttempt,
  useAttempts,
} from './recorder/attempts';
import { recordAttempt } from './recorder/recorder';
import { retireCode } from './upi/gateway-code';

/**
 * Asks the terminal service or the gateway how the attempt ended. `mayCapture` lets PayPal take an
 * approved payment now, which only the cashier can decide.
 */
export async function checkAttempt(attempt: Attempt, mayCapture: boolean): Promise<void> {
  if (attempt.method === 'paypal') {
    await checkCapture(attempt, mayCapture);
  } else if (attempt.method === 'upi') {
    updateAttempt(attempt.id, { state: 'offered' });
    await retireCode(attempt);
  } else {
    await resumeSale(attempt);
  }
}

async function resume(attempt: Attempt): Promise<void> {
  const { id, state, gatewayId, awaitsSignIn } = attempt;
  if (state === 'recording' || awaitsSignIn) {
    updateAttempt(id, { state: 'unrecorded' });
    await recordAttempt(id);
  } else if (
    state === 'charging' ||
    state === 'offered' ||
    (state === 'unconfirmed' && gatewayId)
  ) {
    await checkAttempt(attempt, false);
  }
}

/**
 * Parks the ticket, which is on no register any more and may never have been saved. If nothing was
 * charged, it would otherwise be lost.
 */
async function parkInterrupted({ id, ticket, payment }: Attempt): Promise<void> {
  const { orderId, unsaved } = ticket;
  if (payment || isOnRegister({ id: orderId })) return;
  const stored = await quiet('orders:get', { id: orderId });
  const order = stored ?? (unsaved && (await quiet('orders:save', unsaved)));
  if (!order) return;
  updateAttempt(id, { ticket: { ...ticket, orderNo: order.orderNo, unsaved: undefined } });
  if (order.status === 'tendering' && !order.tableSessionId) await holdOrder(orderId);
}

/** Call this whenever somebody who may take payments has signed in. */
export async function resumePayments(): Promise<void> {
  const { shopId } = await quiet('account:link');
  const interrupted = await loadAttempts(shopId);
  for (const attempt of interrupted) await parkInterrupted(attempt).catch(showParkError);
  const ids = interrupted.map(({ id }) => id);
  const { attempts } = useAttempts.getState();
  await Promise.all(
    attempts.filter((attempt) => ids.includes(attempt.id) || needsCashier(attempt)).map(resume),
  );
}
