// What becomes of the money, whatever fails on the way. The window's store speaks to a real till.

import type { Order } from '@shared/routes/orders';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { openShop, type ShopTokens } from '../../../../../test/shop';
import { startTill, type TestTill } from '../../../../../test/till';
import type { BridgeReply } from '../../../../window-bridge/api';
import { useDialogs } from '../../state/dialogs';
import { useApp } from '../../state/store';
import { useToasts } from '../../state/toasts';
import { useCart } from '../cart/cart';
import { parkTicket } from '../cart/park';
import { overpaidOf, type PaymentCall, payableOf } from './bill';
import { createPayment, type PaymentStore } from './payment';

let till: TestTill;
let tokens: ShopTokens;
let payment: PaymentStore;
let sent: string[];
let paid: Order[];
let end = () => {};
/** Stands between the window and the till; answers the reply, or lets the request through. */
let between: (route: string, through: () => Promise<BridgeReply>) => Promise<BridgeReply>;

beforeAll(async () => {
  till = await startTill();
  tokens = await openShop(till);
  await till.ask('settings:set', { taxRate: 0 }, tokens.manager);
  useApp.setState({ user: await till.ask('auth:me', null, tokens.cashier) });
  const invoke = (route: string, payload: unknown) => {
    sent.push(route);
    return between(route, () => till.invoke(route as never, payload as never, tokens.cashier));
  };
  Object.assign(globalThis, { window: Object.assign(new EventTarget(), { api: { invoke } }) });
});
afterAll(() => till.stop());

beforeEach(() => {
  sent = [];
  paid = [];
  between = (_, through) => through();
  useToasts.setState({ toasts: [] });
  useCart.getState().clear();
  payment = createPayment();
});

const state = () => payment.store.getState();
/** Opens the payment; the till may still be working out what is owed. */
const begin = (call: Partial<PaymentCall> = {}) => {
  end();
  end = payment.open({ seat: null, onPaid: (order) => paid.push(order), ...call });
};
const opened = () => expect.poll(() => state().checked || state().problem).toBeTruthy();
const open = (call?: Partial<PaymentCall>) => {
  begin(call);
  return opened();
};
const cash = (amount: number) => payment.settle({ method: 'cash', amount });
const complaints = () => useToasts.getState().toasts.map(({ title }) => title);
const savedOrder = () =>
  till.ask('orders:get', { id: useCart.getState().orderId ?? '' }, tokens.cashier);

async function ring(...prices: number[]) {
  for (const price of prices) await useCart.getState().addCustom('Bread', price);
}

/** A request of this name fails once: before the till hears of it, or with its answer lost. */
function failOnce(name: string, answerLost = false) {
  between = async (route, through) => {
    if (route !== name) return through();
    between = (_, next) => next();
    if (answerLost) await through();
    throw new Error('The line is down.');
  };
}

it('takes cash for a new ticket once, however often the button is pressed', async () => {
  await ring(10, 5);
  await open();
  await Promise.all([cash(20), cash(20), cash(20)]);
  expect(state()).toMatchObject({ stage: 'done', outcome: { change: 5, balanceDue: 0 } });
  const order = await savedOrder();
  expect(order).toMatchObject({ status: 'paid', total: 15 });
  expect(order?.payments).toMatchObject([{ amount: 20, method: 'cash', meta: { cashier: 'Sam' } }]);
  expect(paid.map(({ id }) => id)).toEqual([order?.id]);
  expect(sent).toContain('print:receipt');
});

it.each([
  ['the ticket could not be saved', 'orders:save', false],
  ['the payment did not reach the till', 'orders:tender', false],
  ['the payment was recorded and the answer got lost', 'orders:tender', true],
])(
  'keeps money that was taken until it is recorded, and records it once: %s',
  async (_, route, lost) => {
    await ring(30);
    await open();
    failOnce(route, lost);
    await cash(12);
    expect(complaints()).toEqual(['That payment could not be recorded.']);
    expect(state()).toMatchObject({
      stage: 'choose',
      busy: false,
      taken: { payment: { amount: 12 } },
    });
    await cash(99);
    expect(state()).toMatchObject({ stage: 'done', taken: null, outcome: { balanceDue: 18 } });
    expect((await savedOrder())?.payments.map(({ amount }) => amount)).toEqual([12]);
    expect(paid).toEqual([]);
  },
);

it('lets go of money that was given back, but not of money that is on the order after all', async () => {
  await ring(30);
  await open();
  failOnce('orders:tender');
  await cash(12);
  const leaving = payment.release();
  await expect.poll(() => useDialogs.getState().confirm).not.toBeNull();
  useDialogs.getState().confirm?.answer(true);
  expect(await leaving).toBe(true);
  expect(state().taken).toBeNull();

  failOnce('orders:tender', true);
  await cash(12);
  expect(await payment.release()).toBe(false);
  expect(state()).toMatchObject({ stage: 'done', outcome: { balanceDue: 18 } });
});

it('never takes a colleague’s payment of the same amount for its own', async () => {
  await ring(30);
  await open();
  failOnce('orders:tender');
  await cash(12);
  const orderId = useCart.getState().orderId ?? '';
  await till.ask('orders:tender', { orderId, method: 'cash', amount: 12 }, tokens.manager);
  await cash(12);
  expect(state()).toMatchObject({ stage: 'done', taken: null, outcome: { balanceDue: 6 } });
  expect((await savedOrder())?.payments.map(({ amount }) => amount)).toEqual([12, 12]);
});

it('asks for the rest of a part-paid ticket after it was parked and taken back', async () => {
  await ring(20);
  await open();
  payment.store.setState({ gratuity: 2 });
  await cash(12);
  expect(state().outcome).toMatchObject({ balanceDue: 10 });

  const { orderId } = useCart.getState();
  await parkTicket();
  await till.ask('orders:resume', { id: orderId ?? '' }, tokens.cashier);
  await useCart.getState().hydrateFrom(orderId ?? '');
  await ring(5);

  begin();
  // Pressed before the till has said what is still owed.
  await cash(27);
  await opened();
  expect(payableOf(state())).toBe(15);
  await cash(15);
  const order = await savedOrder();
  expect(order).toMatchObject({ status: 'paid', total: 27, tip: 2 });
  expect(order?.payments.map(({ amount }) => amount)).toEqual([12, 15]);
});

it('counts an item that the till finds only after the payment was opened', async () => {
  await ring(10);
  await open();
  await ring(4);
  await opened();
  expect(payableOf(state())).toBe(14);
  await cash(5);
  await open();
  await ring(6);
  await opened();
  expect(payableOf(state())).toBe(15);
});

it('finishes a part-paid ticket whose last items were taken off, and says what goes back', async () => {
  await ring(10, 20);
  await open();
  await cash(12);
  useCart.getState().removeLine(useCart.getState().lines[1]?.lineId ?? '');
  await open();
  expect(overpaidOf(state())).toBe(2);
  await Promise.all([payment.closePaid(), payment.closePaid()]);
  expect(state()).toMatchObject({ stage: 'done', outcome: { change: 2, balanceDue: 0 } });
  expect(await savedOrder()).toMatchObject({
    status: 'paid',
    paid: 10,
    payments: [{ amount: 12 }],
  });
  expect(complaints()).toEqual([]);
});

it('loads an order that another screen changed before it takes money for it', async () => {
  await ring(20);
  await open();
  await cash(5);
  const order = await savedOrder();
  const lines = [{ name: 'Cake', qty: 1, unitPrice: 50 }];
  const elsewhere = { id: order?.id, businessType: 'retail', mode: 'retail', lines } as const;
  await till.ask('orders:save', elsewhere, tokens.manager);
  await open();
  expect(state().problem).toContain('This order changed on another screen.');

  const retrying = payment.retry();
  await expect.poll(() => useDialogs.getState().confirm).not.toBeNull();
  useDialogs.getState().confirm?.answer(true);
  await retrying;
  await opened();
  expect(payableOf(state())).toBe(45);

  // Once more, while the money is being counted.
  const more = [...lines, { name: 'Candles', qty: 1, unitPrice: 3 }];
  await till.ask('orders:save', { ...elsewhere, lines: more }, tokens.manager);
  await cash(45);
  expect(state().outcome).toMatchObject({ balanceDue: 3 });
  await expect.poll(() => useCart.getState().lines.map(({ name }) => name)).toContain('Candles');
});

it('takes no money for a bill that could not be opened', async () => {
  await ring(20);
  await open();
  await cash(5);
  failOnce('orders:save');
  await open();
  expect(complaints()).toEqual(['Could not open the bill.']);
  await cash(20);
  expect((await savedOrder())?.paid).toBe(5);
  await open();
  expect(payableOf(state())).toBe(15);
});

it('gives back what a share was overpaid, so that it never pays the next share', async () => {
  await ring(30);
  await open({ seat: 2, amount: 10, meta: { share: 'Seat 2' } });
  await cash(20);
  expect(state().outcome).toMatchObject({ change: 10, balanceDue: 20 });
  expect((await savedOrder())?.payments).toMatchObject([
    { amount: 10, seat: 2, meta: { share: 'Seat 2', cashReceived: 20, change: 10 } },
  ]);
});

const ANA = { customerName: 'Ana', phone: '', dueAt: null, note: '' };

it('puts the rest on pay later without taking the first part again', async () => {
  await ring(40);
  await open();
  payment.store.setState({ gratuity: 4, paidNow: '10' });
  failOnce('orders:putOnCredit');
  await payment.putOnCredit(ANA);
  expect(complaints()).toEqual(['The bill could not be put on pay later.']);
  expect(payableOf(state())).toBe(34);
  await payment.putOnCredit(ANA);
  expect(state().outcome).toMatchObject({ onCredit: true, balanceDue: 34 });
  const order = await savedOrder();
  expect(order).toMatchObject({
    status: 'credit',
    customerName: 'Ana',
    total: 44,
    tip: 4,
    paid: 10,
  });
  expect(order?.payments).toMatchObject([{ amount: 10, tip: 4, meta: { upfront: true } }]);
});

it('carries the gratuity to a saved ticket of which nothing is paid now, once', async () => {
  await ring(40);
  await parkTicket();
  const [held] = await till.ask('orders:held', null, tokens.cashier);
  await useCart.getState().hydrateFrom(held?.id ?? '');
  await open();
  payment.store.setState({ gratuity: 6 });
  failOnce('orders:putOnCredit');
  await payment.putOnCredit(ANA);
  await payment.putOnCredit(ANA);
  expect(await savedOrder()).toMatchObject({ status: 'credit', total: 46, tip: 6, paid: 0 });
});
