// The payment store under failures, tested against a real main process.
import { expect, it, vi } from 'vitest';
import { useDialogs } from '../../state/dialogs';
import { useApp } from '../../state/store';
import { useToasts } from '../../state/toasts';
import { useCart } from '../cart/cart';
import { parkTicket } from '../cart/park';
import { changeOf, overpaidOf, payableOf } from './bill';
import { extractEstimate } from './estimate';
import {
  addLines,
  attempt,
  begin,
  cash,
  end,
  failOnce,
  open,
  opened,
  paid,
  payment,
  savedOrder,
  sent,
  state,
  till,
  toastTitles,
  tokens,
  withManager,
} from './payment.fixture';

it('records a cash payment once despite repeated presses', async () => {
  await addLines(10, 5);
  await open();
  await Promise.all([cash(20), cash(20), cash(20)]);
  expect(state()).toMatchObject({ stage: 'done', outcome: { change: 5, balanceDue: 0 } });
  const order = await savedOrder();
  expect(order).toMatchObject({ status: 'paid', total: 15 });
  expect(order?.payments).toMatchObject([{ amount: 20, method: 'cash', meta: { cashier: 'Sam' } }]);
  expect(paid.map(({ id }) => id)).toEqual([order?.id]);
  expect(sent).toContain('print:receipt');
});

it('offers the method taken last, also after an estimate', async () => {
  for (const picked of ['cash', 'estimate'] as const) {
    begin();
    payment.store.setState({ picked });
  }
  begin();
  expect(state().picked).toBe('cash');
});

it('does not reload a settled order, whose lines now hold the shop’s tax rate', async () => {
  await till.ask('settings:set', { taxRate: 10 }, tokens.manager);
  await addLines(10);
  await open();
  await cash(5);
  await open();
  await cash(6);
  await till.ask('settings:set', { taxRate: 0 }, tokens.manager);
  expect(await savedOrder()).toMatchObject({ status: 'paid', items: [{ taxRate: 10 }] });
  expect(sent).not.toContain('orders:get');
});

it.each([
  ['the ticket could not be saved', 'orders:save', false],
  ['the payment did not reach the till', 'orders:tender', false],
  ['the payment was recorded and the response was lost', 'orders:tender', true],
])('keeps a payment pending and records it once when %s', async (_, route, lost) => {
  await addLines(30);
  await open();
  failOnce(route, lost);
  await cash(12);
  expect(toastTitles()).toEqual(['That payment could not be recorded.']);
  expect(attempt()).toMatchObject({ state: 'unrecorded', payment: { amount: 12 } });
  await cash(99);
  expect(state()).toMatchObject({ stage: 'done', outcome: { balanceDue: 18 } });
  expect((await savedOrder())?.payments.map(({ amount }) => amount)).toEqual([12]);
  expect(paid).toEqual([]);
});

it('drops a pending payment that was given back, but keeps one that was recorded', async () => {
  await addLines(30);
  await open();
  failOnce('orders:tender');
  await cash(12);
  const leaving = payment.resolvePending();
  await expect.poll(() => useDialogs.getState().confirm).not.toBeNull();
  useDialogs.getState().confirm?.answer(true);
  expect(await leaving).toBe(true);
  expect(attempt()).toBeUndefined();

  failOnce('orders:tender', true);
  await cash(12);
  expect(await payment.resolvePending()).toBe(false);
  expect(state()).toMatchObject({ stage: 'done', outcome: { balanceDue: 18 } });
});

it('does not mistake a colleague’s payment of the same amount for its own', async () => {
  await addLines(30);
  await open();
  failOnce('orders:tender');
  await cash(12);
  const orderId = useCart.getState().orderId ?? '';
  await till.ask('orders:tender', { orderId, method: 'cash', amount: 12 }, tokens.manager);
  await cash(12);
  expect(state()).toMatchObject({ stage: 'done', outcome: { balanceDue: 6 } });
  expect((await savedOrder())?.payments.map(({ amount }) => amount)).toEqual([12, 12]);
});

it('charges the balance of a part-paid ticket after it is parked and resumed', async () => {
  await addLines(20);
  await open();
  payment.store.setState({ gratuity: 2 });
  await cash(12);
  expect(state().outcome).toMatchObject({ balanceDue: 10 });

  const { orderId } = useCart.getState();
  await parkTicket();
  await till.ask('orders:resume', { id: orderId ?? '' }, tokens.cashier);
  await useCart.getState().hydrateFrom(orderId ?? '');
  await addLines(5);

  await open();
  expect(payableOf(state())).toBe(15);
  await cash(15);
  const order = await savedOrder();
  expect(order).toMatchObject({ status: 'paid', total: 27, tip: 2 });
  expect(order?.payments.map(({ amount }) => amount)).toEqual([12, 15]);
});

it('takes cash that was typed while the bill was loading, unless the modal was closed', async () => {
  const addOne = () => useCart.getState().addCustom('Bread', 10);
  await addOne();
  begin();
  await Promise.all([cash(20), cash(20)]);
  expect(state()).toMatchObject({ stage: 'done', outcome: { change: 10 } });

  end();
  useCart.getState().clear();
  await addOne();
  begin();
  const typed = cash(20);
  end();
  await typed;
  expect(sent.filter((route) => route === 'orders:tender')).toHaveLength(1);
});

it('takes nothing when it is closed while the ticket is prepared, and closes if that is refused', async () => {
  await addLines(10);
  let answer = (_: boolean) => {};
  const prepare = () =>
    new Promise<boolean>((resolve) => {
      answer = resolve;
    });
  const onClose = vi.fn();
  for (const isPayable of [true, false]) {
    begin({ prepare, onClose });
    const typed = cash(20);
    if (isPayable) end();
    answer(isPayable);
    await typed;
  }
  expect(onClose).toHaveBeenCalledOnce();
  expect(sent).not.toContain('orders:save');

  // Leaving the cash stage doesn't start the payment a second time.
  begin({ prepare });
  await payment.back();
  answer(true);
  await opened();
  await cash(20);
  expect(state()).toMatchObject({ stage: 'done', outcome: { change: 10 } });
});

it('includes a line that is added after the payment was opened', async () => {
  await addLines(10);
  await open();
  await addLines(4);
  await opened();
  expect(payableOf(state())).toBe(14);
  await cash(5);
  await open();
  await addLines(6);
  await opened();
  expect(payableOf(state())).toBe(15);
});

it('does not take a paid discount off the items added during the payment', async () => {
  await addLines(10);
  const { lines, setQty, setLineDiscount } = useCart.getState();
  const lineId = lines[0]?.lineId ?? '';
  setQty(lineId, 2);
  setLineDiscount(lineId, 4);
  await open();
  const paying = cash(16);
  setQty(lineId, 3);
  await paying;
  expect(useCart.getState().lines).toMatchObject([{ qty: 1, unitPrice: 10, discount: 0 }]);
});

it('finishes the sale of a free ticket without a payment', async () => {
  await addLines(10);
  useCart.getState().setDiscount(0, 100);
  // Until the bill has loaded, an out-of-date total of 0 must not look like a free ticket.
  begin();
  expect(overpaidOf(state())).toBeNull();
  await opened();
  expect(overpaidOf(state())).toEqual([]);
  await Promise.all([payment.closePaid(), payment.closePaid()]);
  expect(state()).toMatchObject({ stage: 'done', outcome: { change: 0, balanceDue: 0 } });
  expect(await savedOrder()).toMatchObject({ status: 'paid', total: 0, payments: [] });
  expect(paid).toHaveLength(1);
});

it('closes a ticket that gives back cash once a manager has approved it', async () => {
  await addLines(10, 20);
  await open();
  await cash(12);
  useCart.getState().removeLine(useCart.getState().lines[1]?.lineId ?? '');
  await open();
  expect(overpaidOf(state())).toEqual([{ method: 'cash', amount: 2 }]);
  const finish = () => Promise.all([payment.closePaid(), payment.closePaid()]);
  await withManager(false, finish);
  expect(state()).toMatchObject({ stage: 'choose', busy: false, billReady: true });
  expect(await savedOrder()).toMatchObject({ status: 'tendering' });
  await withManager(true, finish);
  expect(state()).toMatchObject({ stage: 'done', outcome: { change: 2, balanceDue: 0 } });
  expect(await savedOrder()).toMatchObject({
    status: 'paid',
    paid: 10,
    payments: [{ amount: 12 }],
  });
  expect(toastTitles()).toEqual([]);
});

it('gives a card deposit back by card', async () => {
  await addLines(104.5, 400);
  await open();
  await payment.settle({ method: 'card', amount: 300 });
  useCart.getState().removeLine(useCart.getState().lines[1]?.lineId ?? '');
  await open();
  const byCard = [{ method: 'card', amount: 195.5 }];
  expect(overpaidOf(state())).toEqual(byCard);
  await payment.closePaid();
  const { outcome } = state();
  expect(outcome && changeOf(outcome)).toEqual(byCard);
});

it.each([
  ['a whole bill', {}, 0],
  ['a share', { seat: 2, amount: 10 }, 1],
])('asks for no second tip when less was owed on %s than a card paid', async (_, share, closes) => {
  await addLines(10, 20);
  await open();
  await cash(12);
  const onClose = vi.fn();
  await open({ ...share, onClose });
  payment.store.setState({ gratuity: 2 });
  const { id } = (await savedOrder()) ?? {};
  const lines = [{ name: 'Bread', qty: 1, unitPrice: 10 }];
  const elsewhere = { id, businessType: 'retail', mode: 'retail', lines } as const;
  await till.ask('orders:save', elsewhere, tokens.manager);
  await payment.settle({ method: 'card', amount: payableOf(state()) });
  // The split bill has its own button to finish the sale.
  expect(onClose).toHaveBeenCalledTimes(closes);
  if (closes === 0) expect(payableOf(state())).toBe(0);
  expect(await savedOrder()).toMatchObject({ status: 'tendering', total: 12, tip: 2 });
});

it('quotes a dine-in ticket with its service charge', async () => {
  await addLines(10);
  const settings = await till.ask('settings:set', { serviceCharge: 10 }, tokens.manager);
  useApp.setState({ settings });
  useCart.getState().setMode('dine_in');
  const saved = vi.fn();
  await extractEstimate(payment, saved);
  useCart.getState().setMode('retail');
  expect(saved).toHaveBeenCalledWith(expect.objectContaining({ serviceChargePct: 10 }));
});

it('recovers when the response to "Finish the sale" is lost', async () => {
  await addLines(10, 20);
  await open();
  await cash(12);
  useCart.getState().removeLine(useCart.getState().lines[1]?.lineId ?? '');
  await open();
  failOnce('orders:tender', true);
  await withManager(true, payment.closePaid);
  expect(state()).toMatchObject({ stage: 'done', outcome: { change: 2, balanceDue: 0 } });
  expect(paid).toHaveLength(1);
});

it('says that another screen has added to a bill on which nothing was owed', async () => {
  await addLines(10, 20);
  await open();
  await cash(12);
  useCart.getState().removeLine(useCart.getState().lines[1]?.lineId ?? '');
  await open();
  const { id } = (await savedOrder()) ?? {};
  const lines = [{ name: 'Cake', qty: 1, unitPrice: 50 }];
  const elsewhere = { id, businessType: 'retail', mode: 'retail', lines } as const;
  await till.ask('orders:save', elsewhere, tokens.manager);
  await payment.closePaid();
  expect(useToasts.getState().toasts).toMatchObject([
    { detail: 'More is owed now. Close this and open the bill again.' },
  ]);
  expect(await savedOrder()).toMatchObject({ status: 'tendering', payments: [{ amount: 12 }] });
});

it('reloads an order changed on another screen before taking payment', async () => {
  await addLines(20);
  await open();
  await cash(5);
  const order = await savedOrder();
  const lines = [{ name: 'Cake', qty: 1, unitPrice: 50 }];
  const elsewhere = { id: order?.id, businessType: 'retail', mode: 'retail', lines } as const;
  await till.ask('orders:save', elsewhere, tokens.manager);
  await open();
  expect(state().billError).toContain('This order changed on another screen.');

  await payment.retry();
  await opened();
  expect(payableOf(state())).toBe(45);

  // The order changes again while the cash is being counted.
  const more = [...lines, { name: 'Candles', qty: 1, unitPrice: 3 }];
  await till.ask('orders:save', { ...elsewhere, lines: more }, tokens.manager);
  await cash(45);
  expect(state().outcome).toMatchObject({ balanceDue: 3 });
  await expect.poll(() => useCart.getState().lines.map(({ name }) => name)).toContain('Candles');

  await open();
  const yetMore = [...more, { name: 'Tea', qty: 1, unitPrice: 2 }];
  await till.ask('orders:save', { ...elsewhere, lines: yetMore }, tokens.manager);
  await cash(20);
  expect(state().outcome).toMatchObject({ balanceDue: 0, change: 15 });
  expect(toastTitles().at(-1)).toMatch(/2\.00 was added to this bill on another screen\.$/);
});

it('says that another screen has settled the bill, and offers no second try', async () => {
  await addLines(20);
  await open();
  await cash(5);
  const orderId = (await savedOrder())?.id ?? '';
  await till.ask('orders:tender', { orderId, method: 'card', amount: 15 }, tokens.manager);
  await open();
  expect(state()).toMatchObject({
    billError: 'It was closed on another screen.',
    isSettled: true,
  });
});

it('takes no payment when the bill fails to load', async () => {
  await addLines(20);
  await open();
  await cash(5);
  failOnce('orders:save');
  await open();
  expect(toastTitles()).toEqual(['Could not open the bill.']);
  await cash(20);
  expect((await savedOrder())?.paid).toBe(5);
  await open();
  expect(payableOf(state())).toBe(15);
});

it('returns change on a share instead of applying it to the next share', async () => {
  await addLines(30);
  await open({ seat: 2, amount: 10, meta: { share: 'Seat 2' } });
  await cash(20);
  expect(state().outcome).toMatchObject({ change: 10, balanceDue: 20 });
  expect((await savedOrder())?.payments).toMatchObject([
    { amount: 10, seat: 2, meta: { share: 'Seat 2', cashReceived: 20, change: 10 } },
  ]);
});

const ANA = {
  customerName: 'Ana',
  phone: '',
  dueAt: null,
  note: '',
  method: 'cash',
  reference: '',
} as const;

it('retries pay later without taking the up-front part twice', async () => {
  await addLines(40);
  await open();
  payment.store.setState({ gratuity: 4, paidNow: '10' });
  failOnce('orders:putOnCredit');
  await payment.saveOnCredit(ANA);
  expect(toastTitles()).toEqual(['The bill could not be put on pay later.']);
  expect(payableOf(state())).toBe(34);
  await payment.saveOnCredit(ANA);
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

it('adds the tip once when pay later is retried with nothing paid up front', async () => {
  await addLines(40);
  await parkTicket();
  const [held] = await till.ask('orders:held', null, tokens.cashier);
  await useCart.getState().hydrateFrom(held?.id ?? '');
  await open();
  payment.store.setState({ gratuity: 6 });
  failOnce('orders:putOnCredit');
  await payment.saveOnCredit(ANA);
  await payment.saveOnCredit(ANA);
  expect(await savedOrder()).toMatchObject({ status: 'credit', total: 46, tip: 6, paid: 0 });
});
