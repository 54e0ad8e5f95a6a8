// Refunds and website orders, against a real main process. Only PayPal and the claim are faked.
import { splitPayments } from '@shared/given-back';
import type { Order } from '@shared/routes/orders';
import type { User } from '@shared/routes/staff';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { openShop, PINS, type ShopTokens } from '../../../../../test/shop';
import { startTill, type TestTill } from '../../../../../test/till';
import type { BridgeReply } from '../../../../window-bridge/api';
import { useCart } from '../../features/cart/cart';
import { openBill } from '../../features/cart/open-bill';
import { orderTicket } from '../../features/payment';
import { addAttempt, dropAttempt } from '../../features/payment/recorder/attempts';
import { type OpenDialog, type OverrideRequest, useDialogs } from '../../state/dialogs';
import { requireOrder, voidTicket } from './order-actions';
import { getUnrecordedPayout } from './payouts';
import {
  getReturningPayment,
  type RefundRequest,
  refundReceipt,
  UnconfirmedRefund,
} from './refund';

/**
 * The till and the tokens last for the whole run. The variables below them steer single tests, and
 * beforeEach resets them, except for `question`.
 */
let till: TestTill;
let tokens: ShopTokens;
/**
 * Whoever is signed in. It is read at each request, so a test can switch to the cashier halfway.
 */
let token: string;
/**
 * Replies by route. A route that is missing or undefined goes to the real main process.
 */
let faked: Record<string, BridgeReply | undefined>;
/** The dialogs that opened and the faked requests that were sent, in order. */
let events: string[];
/**
 * The answer given to every confirmation.
 */
let isConfirmed: boolean;
let question: string;
/** Runs while the manager's approval is open. */
let approving: () => Promise<unknown>;

// One till serves all tests, so each must look only at its own orders. Tax is 0 so that a lamp of
// 80 makes a bill of exactly 80.
beforeAll(async () => {
  till = await startTill();
  tokens = await openShop(till);
  await till.ask('settings:set', { taxRate: 0 }, tokens.manager);
  async function invoke(route: string, payload: { id?: string }) {
    if (!faked[route]) return till.invoke(route as never, payload as never, token);
    // Only faked requests are logged. Without an id the trim leaves the bare route, as in
    // 'paypal:refund'.
    events.push([route, payload.id].join(' ').trim());
    return faked[route];
  }
  vi.stubGlobal('location', { hash: '#/' });
  vi.stubGlobal('window', Object.assign(new EventTarget(), { api: { invoke, setToken() {} } }));
  // Not cleared between tests. Remembered payouts are keyed by order id, so they don't reach
  // another test's order.
  const storage = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, value: string) => storage.set(key, value),
    removeItem: (key: string) => storage.delete(key),
  });
  // Stands in for the user: a confirmation is answered at once, while an approval goes through the
  // real PIN check and is answered later.
  useDialogs.subscribe(({ confirm, override }) => {
    if (confirm || override) events.push(confirm?.title ?? 'approval');
    if (confirm) question = confirm.message;
    confirm?.answer(isConfirmed);
    if (override) void approve(override);
  });
});
afterAll(() => till.stop());

/**
 * `approving` is awaited before the PIN is sent, so a test can change the order while the approval
 * is pending.
 */
async function approve({ minRole, allows, answer }: OpenDialog<OverrideRequest, User | null>) {
  await approving();
  const result = await till.ask('auth:override', { pin: PINS.manager, minRole, allows }, token);
  answer(result.ok ? result.user : null);
}

beforeEach(() => {
  token = tokens.manager;
  events = [];
  isConfirmed = true;
  approving = async () => {};
  faked = {
    'paypal:refund': { ok: true, data: { ok: true } },
    'orders:claimOnline': { ok: true, data: null },
    'orders:releaseOnline': { ok: true, data: null },
  };
  useCart.getState().clear();
});

/**
 * `fields` is spread last, so a test can choose the id or park the order.
 */
function saveOrder(fields: { id?: string; status?: 'held' } = {}): Promise<Order> {
  const lines = [{ name: 'Lamp', qty: 1, unitPrice: 80 }];
  return till.ask(
    'orders:save',
    { businessType: 'retail', mode: 'retail', lines, ...fields },
    token,
  );
}

/**
 * Pays the full 80 in one payment. The method and the reference decide whether a refund can go
 * back by PayPal.
 */
async function paidOrder(method: string, reference: string | null = 'CAPTURE-1'): Promise<Order> {
  const { id } = await saveOrder();
  return (await till.ask('orders:tender', { orderId: id, method, reference, amount: 80 }, token))
    .order;
}

const onOutdated = vi.fn();
/**
 * By default 30 of 80 is refunded, which leaves 50.
 */
const refund = (order: Order, request: Partial<RefundRequest> = {}) =>
  refundReceipt({ order, amount: 30, reason: 'Faulty', restock: false, onOutdated, ...request });

/**
 * Skips the first payment, so it suits only orders that were paid in one go.
 */
const refundsOn = async ({ id }: Order) =>
  (await requireOrder(id)).payments.slice(1).map(({ method, amount }) => [method, amount]);

const REFUSED = ['approval', 'paypal:refund', 'PayPal refused the refund'];

// The columns are the payment method, its reference, PayPal's answer, the answer to the
// confirmation, the expected events and the recorded refunds. The confirmation matters only where
// PayPal refuses. A card has a reference too, but only PayPal payments are searched for one, so it
// is refunded in cash.
it.each([
  ['a card', 'card', 'AUTH', true, true, ['approval'], [['cash', -30]]],
  ['PayPal', 'paypal', 'C1', true, true, ['approval', 'paypal:refund'], [['paypal', -30]]],
  ['PayPal without a capture', 'paypal', null, true, true, ['approval'], [['cash', -30]]],
  ['PayPal that refuses, recorded locally', 'paypal', 'C1', false, true, REFUSED, [['cash', -30]]],
  ['PayPal that refuses, given up', 'paypal', 'C1', false, false, REFUSED, []],
])('refunds a payment by %s', async (_, method, capture, ok, confirms, steps, refunds) => {
  const order = await paidOrder(method, capture);
  faked['paypal:refund'] = { ok: true, data: { ok } };
  isConfirmed = confirms;
  expect(await refund(order)).toBe(refunds.length > 0);
  expect(events).toEqual(steps);
  expect(await refundsOn(order)).toEqual(refunds);
});

// A refund goes to the first payment with enough left: 30 fits C1, but 50 fits only C2. Once C2 is
// used up, C1 can still take 30 but not 30.01, although it is the same receipt.
it('returns by PayPal only what is left of one of its payments', async () => {
  const { id } = await saveOrder();
  const pay = (reference: string, amount: number) =>
    till.ask('orders:tender', { orderId: id, method: 'paypal', reference, amount }, token);
  await pay('C1', 30);
  const { order } = await pay('C2', 50);
  expect(getReturningPayment(order, 30)?.reference).toBe('C1');
  expect(getReturningPayment(order, 50)?.reference).toBe('C2');
  await refund(order, { amount: 50 });
  const refunded = await requireOrder(id);
  expect(getReturningPayment(refunded, 30)?.reference).toBe('C1');
  expect(getReturningPayment(refunded, 30.01)).toBeUndefined();
});

it('refuses more than remains before the approval and before PayPal', async () => {
  const { id } = await paidOrder('paypal');
  // Recorded directly in the main process, so it leaves no event. It brings the balance from 80 to
  // 50.
  const order = await till.ask('orders:refund', { orderId: id, amount: 30, reason: 'x' }, token);
  await expect(refund(order, { amount: 50.01 })).rejects.toThrow(
    'Refund exceeds the remaining refundable balance of 50.',
  );
  expect(events).toEqual([]);
});

it('does not refund twice, while one is running or from an outdated receipt', async () => {
  const order = await paidOrder('paypal');
  // Not awaited, so the order's id is still in the running set when the second call arrives.
  const first = refund(order);
  await expect(refund(order)).rejects.toThrow('still running');
  await first;
  // `order` still shows no refund. The stored receipt is compared only after the approval, which
  // is why a second approval is expected but no second PayPal request.
  await expect(refund(order)).rejects.toThrow('since it was opened');
  expect(onOutdated).toHaveBeenCalledWith(await requireOrder(order.id));
  expect(events).toEqual(['approval', 'paypal:refund', 'approval']);
  expect(await refundsOn(order)).toEqual([['paypal', -30]]);
});

it('records a PayPal payout again without repeating it', async () => {
  const order = await paidOrder('paypal');
  // PayPal has paid by now and only the recording fails, so a confirmed payout of 30 stays in
  // local storage.
  faked['orders:refund'] = { ok: false, error: 'The disk is full.' };
  await expect(refund(order)).rejects.toThrow('The disk is full.');

  // Undefined hands the route back to the real main process.
  faked['orders:refund'] = undefined;
  // A reopened dialog would propose the whole total.
  await refund(await requireOrder(order.id), { amount: 80 });
  // The remembered 30 replaces the requested 80, and a confirmed payout skips PayPal.
  expect(events.filter((event) => event === 'paypal:refund')).toHaveLength(1);
  expect(await refundsOn(order)).toEqual([['paypal', -30]]);
});

it.each([
  ['confirms it', true, [['paypal', -30]]],
  ['refuses it', false, []],
])('only repeats a refund with an unknown outcome, until PayPal %s', async (_, ok, refunds) => {
  const order = await paidOrder('paypal');
  for (const outcome of ['unknown', 'unsent']) {
    // The first attempt ends 'unknown'. The second ends 'unsent', which on a retry settles nothing
    // about the first, so it throws as well instead of asking to record locally. Its 80 is ignored
    // in favour of the remembered 30.
    faked['paypal:refund'] = { ok: true, data: { ok: false, outcome } };
    await expect(refund(order, { amount: outcome === 'unknown' ? 30 : 80 })).rejects.toThrow(
      UnconfirmedRefund,
    );
    expect(getUnrecordedPayout(order)).toEqual({ amount: 30, isConfirmed: false });
  }
  expect(events).not.toContain('PayPal refused the refund');

  // A definite answer ends the retries. A yes records the 30, while a no leads to the question,
  // which is declined here, so nothing is recorded. Either way the payout is forgotten.
  faked['paypal:refund'] = { ok: true, data: { ok } };
  isConfirmed = false;
  await refund(order, { amount: 80 });
  expect(await refundsOn(order)).toEqual(refunds);
  expect(getUnrecordedPayout(order)).toBeNull();
});

it('does not record a PayPal payout again when only the response was lost', async () => {
  const order = await paidOrder('paypal');
  faked['orders:refund'] = { ok: false, error: 'No response.' };
  await expect(refund(order)).rejects.toThrow('No response.');
  const recorded = { orderId: order.id, amount: 30, method: 'paypal', reason: 'Faulty' };
  // Asking the till directly bypasses the fake and records the refund, as if only its reply had
  // been lost. The order's count of PayPal refunds goes from 0 to 1 and no longer matches the
  // stored payout, which therefore stops counting.
  expect(getUnrecordedPayout(await till.ask('orders:refund', recorded, token))).toBeNull();
});

it('lets a cashier refund and void with a manager’s approval', async () => {
  const [paid, parked] = [await paidOrder('cash'), await saveOrder({ status: 'held' })];
  // Switched only after both orders exist, so the cashier does just the refund and the void.
  token = tokens.cashier;
  await refund(paid);
  expect(await refundsOn(paid)).toEqual([['cash', -30]]);
  await voidTicket(parked);
  expect(await requireOrder(parked.id)).toMatchObject({ status: 'void' });
});

it('voids a ticket only once no card is being charged, and takes it off the register', async () => {
  const order = await saveOrder();
  await useCart.getState().hydrateFrom(order.id);
  // An open attempt makes voidTicket throw before it asks anything. Once it is dropped, the void
  // goes through without a question, because nothing was paid.
  const charge = addAttempt({ ticket: orderTicket(order, 5), method: 'card', state: 'charging' });
  await expect(voidTicket(order)).rejects.toThrow('A payment on this receipt is still open.');
  dropAttempt(charge.id);
  await voidTicket(order);
  expect(await requireOrder(order.id)).toMatchObject({ status: 'void', note: 'Voided by Noor' });
  expect(useCart.getState().lines).toEqual([]);
});

it('says what voiding a part-paid ticket gives back before a manager approves it', async () => {
  const opened = await saveOrder();
  const pay = (method: string, amount: number) =>
    till.ask('orders:tender', { orderId: opened.id, method, amount }, tokens.cashier);
  await pay('card', 30);
  await pay('cash', 10);

  // Declining the question ends the void before any approval is requested.
  isConfirmed = false;
  expect(await voidTicket(opened)).toBe(false);
  expect(events).toEqual(['Void a part-paid ticket?']);
  expect(question).toBe(`Voiding ${opened.orderNo} gives back $10.00 by cash and $30.00 by card.`);

  isConfirmed = true;
  // Takes another 5 in cash while the approval is open, so what is given back no longer matches
  // the question and the void is refused. It first replaces itself, so the next try adds no
  // further payment and gives back 15 in cash and 30 by card.
  approving = async () => {
    approving = async () => {};
    await pay('cash', 5);
  };
  await expect(voidTicket(opened)).rejects.toThrow(
    'A payment was taken on this receipt meanwhile.',
  );
  expect(await voidTicket(opened)).toBe(true);
  expect(splitPayments(await requireOrder(opened.id)).givenBack).toEqual([
    { method: 'cash', amount: 15 },
    { method: 'card', amount: 30 },
  ]);
});

it('continues a website order, and parks and releases the one that it replaces', async () => {
  const first = await saveOrder({ id: 'api-1', status: 'held' });
  const second = await saveOrder({ id: 'api-2', status: 'held' });
  // The order on the register, then the stored status of both orders.
  const state = async () => [
    useCart.getState().orderId,
    (await requireOrder(first.id)).status,
    (await requireOrder(second.id)).status,
  ];
  const continueBilling = (orderId: string) => openBill({ orderId }, 'continue');
  await continueBilling(first.id);
  expect(events).toEqual(['orders:claimOnline api-1']);
  await useCart.getState().addCustom('Bulb', 4);
  // Continuing the order that is already on the register must keep the line just added, hence two
  // lines.
  await continueBilling(first.id);
  expect(useCart.getState().lines).toHaveLength(2);

  const claim = faked['orders:claimOnline'];
  // A failed claim must change nothing: the first order stays on the register and the second stays
  // parked.
  faked['orders:claimOnline'] = { ok: false, error: 'Another till has it.' };
  expect(await continueBilling(second.id)).toBe(false);
  expect(await state()).toEqual(['api-1', 'open', 'held']);

  faked['orders:claimOnline'] = claim;
  events = [];
  await continueBilling(second.id);
  // The new order is claimed before the old one is released, so a refused claim can't leave the
  // register without its order.
  expect(events).toEqual(['orders:claimOnline api-2', 'orders:releaseOnline api-1']);
  expect(await state()).toEqual(['api-2', 'held', 'open']);
});
