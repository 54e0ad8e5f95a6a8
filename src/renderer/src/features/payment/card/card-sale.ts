// Runs a sale on the card terminal. The sale outlives the screen that started it.
import { r2 } from '@shared/money';
import type { SaleResult } from '@shared/routes/terminal';
import { create } from 'zustand';
import { ApiError, api, quiet } from '../../../lib/api';
import { describeFailure, toast, toastFailure } from '../../../state';
import {
  type Attempt,
  addAttempt,
  attemptOn,
  dropAttempt,
  saveAttempt,
  updateAttempt,
} from '../recorder/attempts';
import { isOnScreen, recordAttempt } from '../recorder/recorder';
import { assertPayable, type Payment, type Ticket } from '../recorder/ticket';

export type SaleOutcome = Pick<SaleResult, 'approved' | 'message'> & Partial<SaleResult>;

/** By order id, how its latest sale ended. For the card stage. */
export const useSaleOutcomes = create<Readonly<Record<string, SaleOutcome | undefined>>>(
  () => ({}),
);

const setOutcome = ({ orderId }: Ticket, outcome?: SaleOutcome) =>
  useSaleOutcomes.setState({ [orderId]: outcome });

function paymentOf(result: SaleResult, { payable }: Ticket): Payment {
  const { cardScheme: scheme, maskedPan, terminalRef, tip: tipOnTerminal } = result;
  const amount = result.amount > 0 ? result.amount : payable;
  return {
    method: 'card',
    amount,
    // Without this, a tip added on the pinpad would be handed back as change.
    tip: Math.max(0, Math.min(r2(amount - payable), tipOnTerminal)),
    reference: result.authCode ?? terminalRef,
    meta: { terminal: true, scheme, maskedPan, terminalRef, tipOnTerminal },
  };
}

function decline({ id, ticket }: Attempt, outcome: SaleOutcome): void {
  setOutcome(ticket, outcome);
  dropAttempt(id);
  if (!isOnScreen(ticket.orderId))
    toast.warn('The card payment was not completed.', outcome.message);
}

async function finish(attempt: Attempt, result: SaleResult | null): Promise<void> {
  const { id, ticket } = attempt;
  if (result?.approved) {
    setOutcome(ticket, result);
    await recordAttempt(id, paymentOf(result, ticket));
  } else if (result && !result.unconfirmed) {
    decline(attempt, result);
  } else {
    const message = result?.message ?? 'The till lost track of this sale before it ended.';
    setOutcome(ticket, { approved: false, message });
    updateAttempt(id, { state: 'unconfirmed', problem: message });
  }
}

/** Asks again for the result of a sale whose response was lost. */
export async function resumeSale(attempt: Attempt): Promise<void> {
  await finish(attempt, await api.terminal.saleResult(attempt.id).catch(() => null));
}

/** Does nothing while the order has another attempt. Never rejects. */
export async function startSale(ticket: Ticket): Promise<void> {
  if (attemptOn(ticket.orderId)) return;
  setOutcome(ticket);
  const attempt = addAttempt({ ticket, method: 'card', state: 'charging' });
  const sale = {
    amount: ticket.payable,
    reference: ticket.orderNo ?? 'new',
    attemptId: attempt.id,
  };
  let isSent = false;
  try {
    await Promise.all([assertPayable(ticket), saveAttempt(attempt)]);
    isSent = true;
    await finish(attempt, await quiet('terminal:sale', sale));
  } catch (error) {
    // An error code means that the request was refused before it reached the terminal.
    if (isSent && !(error instanceof ApiError && error.code)) await resumeSale(attempt);
    else decline(attempt, { approved: false, message: describeFailure(error) });
  }
}

/** Only asks: the terminal may have approved the sale already, and its response decides. */
export function cancelSale(): void {
  api.terminal.cancelSale().catch(toastFailure);
}
