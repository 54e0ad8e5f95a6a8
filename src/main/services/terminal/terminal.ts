// The card terminal's operations: saving its configuration, testing it, and one sale at a time.
import { setTimeout as sleep } from 'node:timers/promises';
import { isAmount } from '@shared/money';
import type { TestResult } from '@shared/routes/call';
import type { SaleInput, SaleResult, TerminalConfig } from '@shared/routes/terminal';
import { messageOf, trimmed } from '@shared/values';
import { onBusinessSwitched } from '../../database/store';
import { audit } from '../core/audit';
import { pinBusiness } from '../core/pin-business';
import { push } from '../core/push';
import { getConfig, saleTimeoutMs, storeConfig } from './config';
import { Connection, type Link } from './connection';
import { notApproved, type Report, type SaleRequest, TIMEOUT } from './drivers/driver';
import { simulateSale } from './drivers/simulator';

const REMEMBERED_SALES = 50;
const CANCEL_TIMEOUT_MS = 2000;

const createState = () => ({
  connection: new Connection(),
  isBusy: false,
  /** Whether the running sale was asked to stop, maybe while the link was still opening. */
  isCancelled: false,
  /** The latest sales by attempt id, for a window that was reloaded while one ran. */
  sales: new Map<string, Promise<SaleResult>>(),
  approvals: [] as readonly SaleResult[],
});

let state = createState();

export const getConnection = (): Connection => state.connection;

/** Whether a card may be charged at any moment. */
export const isTerminalBusy = (): boolean => state.isBusy;

/** Nothing connects at start-up: the first test or sale opens the link. */
export const terminalService = {
  start: () => state.connection.setStatus({}),
  stop() {
    void state.connection.disconnect();
    state = createState();
  },
};

// A running sale keeps the link until it ends, because the card may be charged at any moment.
onBusinessSwitched(() => {
  if (!state.isBusy) state.connection.reset();
});

export function saveConfig(patch: Partial<TerminalConfig>, userId: string): TerminalConfig {
  const config = storeConfig(patch, userId);
  const { driver, transport, enabled } = config;
  // A running sale keeps its link, or its approval would be lost. The next one connects anew.
  if (state.isBusy) return config;
  void state.connection.disconnect();
  state.connection.setStatus({ driver, transport, state: enabled ? 'disconnected' : 'disabled' });
  return config;
}

const IN_USE = 'A card payment is still running. Finish or cancel it first.';

export async function testTerminal(): Promise<TestResult> {
  const { enabled, label } = getConfig();
  if (!enabled) return { ok: false, message: 'Switch the card terminal on first.' };
  // With a new address, connecting would drop the link that the sale's approval comes by.
  if (state.isBusy) return { ok: false, message: IN_USE };
  const status = await state.connection.renew();
  return status.state === 'ready'
    ? { ok: true, message: `${label} is connected on ${status.target}. ${status.detail}`.trim() }
    : { ok: false, message: status.lastError ?? 'The terminal did not respond.' };
}

export async function disconnectTerminal(): Promise<void> {
  if (state.isBusy) throw new Error(IN_USE);
  await state.connection.disconnect();
}

const failure = (message: string): SaleResult => notApproved('error', message);

function unconfirmed(error: unknown): SaleResult {
  const result =
    messageOf(error) === TIMEOUT
      ? notApproved(
          'timeout',
          'The terminal did not answer in time. Check it, then retry or take another payment method.',
        )
      : failure(`Terminal error: ${messageOf(error)}`);
  return { ...result, unconfirmed: true };
}

/**
 * Cancels a sale that timed out and closes its link. On an open one, a late approval would be taken
 * for the response to the next sale.
 */
async function abandonSale(connection: Connection, { driver, transport }: Link): Promise<void> {
  // A write to a stalled line may never return.
  const deadline = sleep(CANCEL_TIMEOUT_MS, undefined, { ref: false });
  await Promise.race([driver.cancel(transport).catch(() => {}), deadline]);
  if (connection.link?.transport === transport) await connection.disconnect();
}

const report: Report = (phase, message) =>
  push('terminal:progress', { phase, message, at: Date.now() });

async function charge(
  input: SaleInput,
  config: TerminalConfig,
  userId: string,
): Promise<SaleResult> {
  const { connection, approvals } = state;
  const business = pinBusiness();
  const status = await connection.renew();
  if (status.state !== 'ready' && status.state !== 'busy') {
    const message = status.lastError ?? 'Could not reach the card terminal.';
    return { ...failure(message), unreachable: true };
  }
  const { link } = connection;
  const { driver, currencyNumeric } = config;
  if (!link && driver !== 'simulator') return failure('No terminal driver is loaded.');
  if (state.isCancelled) return notApproved('cancelled', 'Cancelled before it was sent.');
  if (status.state !== 'busy') connection.setStatus({ state: 'busy' });

  const reference = trimmed(input.reference);
  const log = (action: string, details: object) => {
    if (business.isOpen()) audit(userId, action, 'terminal', reference, details);
  };
  log('terminal.sale_started', { amount: input.amount, driver });
  const sale: SaleRequest = {
    amount: input.amount,
    currencyNumeric,
    reference,
    timeoutMs: saleTimeoutMs(config),
    approvals,
    isCancelled: () => state.isCancelled,
  };
  const result = link
    ? await link.driver.sale(link.transport, sale, report).catch(async (error) => {
        if (messageOf(error) === TIMEOUT) await abandonSale(connection, link);
        return unconfirmed(error);
      })
    : await simulateSale(sale, report);
  const { approved, amount, phase, authCode, message } = result;
  if (approved) state.approvals = [...approvals, result].slice(-REMEMBERED_SALES);
  const action = approved ? 'terminal.sale_approved' : 'terminal.sale_declined';
  log(action, { amount, phase, authCode, message });
  return result;
}

async function startSale(input: SaleInput, userId: string): Promise<SaleResult> {
  const config = getConfig();
  if (!config.enabled) {
    return failure('Card terminal integration is switched off in Settings → Hardware.');
  }
  if (state.isBusy) {
    return failure(
      'The terminal is already busy with another payment. Finish or cancel that one first.',
    );
  }
  if (!isAmount(input.amount) || input.amount <= 0) return failure('Nothing to charge.');

  const started = Object.assign(state, { isBusy: true, isCancelled: false });
  const { connection } = started;
  const business = pinBusiness();
  connection.setStatus({ state: 'busy' });
  try {
    const result = await charge(input, config, userId);
    // A cancel that came too late is still responded to, and the next sale would read that response.
    if (started.isCancelled && result.phase !== 'cancelled') void connection.disconnect();
    // An "error" can mean that the terminal refuses to cancel, and goes on charging the card.
    const isUnclear = result.phase === 'declined' && !/declined/i.test(result.raw ?? '');
    return started.isCancelled && isUnclear ? { ...result, unconfirmed: true } : result;
  } finally {
    started.isBusy = false;
    const { state: now, driver } = connection.status;
    const isReady = connection.link?.transport.isOpen || driver === 'simulator';
    // The terminal may have been switched off, or the till stopped, during the sale.
    if (started === state && now !== 'disabled') {
      if (business.isOpen()) connection.setStatus({ state: isReady ? 'ready' : 'disconnected' });
      else connection.reset();
    }
  }
}

export const getSaleResult = (attemptId: string): Promise<SaleResult> | null =>
  state.sales.get(attemptId) ?? null;

export function runSale(input: SaleInput, userId: string): Promise<SaleResult> {
  const { attemptId } = input;
  if (typeof attemptId !== 'string') return startSale(input, userId);
  const { sales } = state;
  const sale = sales.get(attemptId) ?? startSale(input, userId);
  sales.set(attemptId, sale);
  for (const id of [...sales.keys()].slice(0, -REMEMBERED_SALES)) sales.delete(id);
  return sale;
}

export async function cancelSale(): Promise<void> {
  state.isCancelled = true;
  audit(null, 'terminal.sale_cancelled', 'terminal', null);
  if (!state.isBusy) return;
  const { link } = state.connection;
  // If the cancel can't be sent, the link is down and the running sale reports that.
  await link?.driver.cancel(link.transport).catch(() => {});
}
