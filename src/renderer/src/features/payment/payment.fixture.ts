// Runs the payment store against a real main process, with requests that a test can fail.
import type { Order } from '@shared/routes/orders';
import { afterAll, afterEach, beforeAll, beforeEach, expect } from 'vitest';
import { jsonLine, startTerminal, type TestTerminal } from '../../../../../test/card-terminal';
import { openShop, PINS, type ShopTokens } from '../../../../../test/shop';
import { startTill, type TestTill } from '../../../../../test/till';
import type { BridgeReply } from '../../../../window-bridge/api';
import { useDialogs } from '../../state/dialogs';
import { useApp } from '../../state/store';
import { useToasts } from '../../state/toasts';
import { useCart } from '../cart/cart';
import type { PaymentOptions } from './bill';
import { startSale } from './card/card-sale';
import { createPayment, type PaymentStore } from './payment';
import { attemptOn, useAttempts } from './recorder/attempts';
import type { Ticket } from './recorder/ticket';

export let till: TestTill;
export let tokens: ShopTokens;
export let payment: PaymentStore;
export let sent: string[];
export let paid: Order[];
/** Closes the modal. */
export let end = () => {};
/** Intercepts each request, so that a test can delay or fail it. */
let intercept: (route: string, forward: () => Promise<BridgeReply>) => Promise<BridgeReply>;

beforeAll(async () => {
  till = await startTill();
  tokens = await openShop(till);
  await till.ask('settings:set', { taxRate: 0 }, tokens.manager);
  useApp.setState({ user: await till.ask('auth:me', null, tokens.cashier) });
  const invoke = (route: string, payload: unknown) => {
    sent.push(route);
    return intercept(route, () => till.invoke(route as never, payload as never, tokens.cashier));
  };
  Object.assign(globalThis, { window: Object.assign(new EventTarget(), { api: { invoke } }) });
});
afterAll(() => till.stop());

beforeEach(() => {
  sent = [];
  paid = [];
  intercept = (_, forward) => forward();
  useToasts.setState({ toasts: [] });
  end();
  useCart.getState().clear();
  useAttempts.setState({ attempts: [] });
  payment = createPayment();
});

export const state = () => payment.store.getState();
export const attempt = () => attemptOn(state().orderId);
/** Opens the payment without waiting for the bill to load. */
export const begin = (options: Partial<PaymentOptions> = {}) => {
  end();
  end = payment.open({ seat: null, onPaid: (order) => paid.push(order), ...options });
};
export const opened = () => expect.poll(() => state().billReady || state().billError).toBeTruthy();
export const open = (options?: Partial<PaymentOptions>) => {
  begin(options);
  return opened();
};
export const cash = (amount: number) => payment.settle({ method: 'cash', amount });
/** Runs a task that asks for a manager, who types their PIN. Without one, the cashier gives up. */
export async function withManager(isThere: boolean, task: () => Promise<unknown>): Promise<void> {
  const running = task();
  await expect.poll(() => useDialogs.getState().override).toBeTruthy();
  const { allows, answer } = useDialogs.getState().override ?? {};
  const approval = { pin: isThere ? PINS.manager : '0000', allows };
  const result = await till.ask('auth:override', approval, tokens.cashier);
  answer?.(result.ok ? result.user : null);
  await running;
}

export const toastTitles = () => useToasts.getState().toasts.map(({ title }) => title);
export const savedOrder = () =>
  till.ask('orders:get', { id: useCart.getState().orderId ?? '' }, tokens.cashier);

export async function addLines(...prices: number[]) {
  for (const price of prices) await useCart.getState().addCustom('Bread', price);
}

/** The stored order of a charge. */
export const orderOf = ({ orderId: id }: Ticket) => till.ask('orders:get', { id }, tokens.cashier);
export const attempts = () => useAttempts.getState().attempts;

export function currentTicket(): Ticket {
  const { ticket } = state();
  if (!ticket) throw new Error('No charge was started.');
  return ticket;
}

/** Rings up 20 and chooses how to charge it. */
export async function choose(stage: 'card' | 'upi' | 'paypal', options?: Partial<PaymentOptions>) {
  await addLines(20);
  await open(options);
  await payment.charge(stage);
  return currentTicket();
}

/** The test's card terminal; see `connectTerminal`. */
export let terminal: TestTerminal;

/** Connects a new card terminal for each test of the file. */
export function connectTerminal(): void {
  beforeEach(async () => {
    terminal = await startTerminal('json_lines');
    const config = { ...terminal.config, autoPrintOnApproval: 1, printMerchantCopy: 0 } as const;
    await till.ask('terminal:saveConfig', config, tokens.manager);
  });
  afterEach(() => terminal.stop());
}

/** Starts a sale. Returns a function that makes the terminal respond. */
export async function present(ticket: Ticket) {
  const sale = startSale(ticket);
  await terminal.nextRequest();
  return (response: object = {}) => {
    terminal.send(jsonLine({ status: 'approved', authCode: 'A7', ...response }));
    return sale;
  };
}

/** Refuses what needs a session, until the returned function is called. */
export function lockTill(): () => void {
  const refusal = { ok: false, error: 'Please sign in to continue.', code: 'NO_SESSION' };
  intercept = async (route, forward) => (route === 'attempts:save' ? forward() : refusal);
  return () => {
    intercept = (_, forward) => forward();
  };
}

/** Fails the route's next request, either before it is handled or by losing its response. */
export function failOnce(name: string, loseResponse = false) {
  intercept = async (route, forward) => {
    if (route !== name) return forward();
    intercept = (_, next) => next();
    if (loseResponse) await forward();
    throw new Error('The line is down.');
  };
}
