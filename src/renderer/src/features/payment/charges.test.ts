// Card payments on a terminal that are declined, approved late, or fail to record.
import { expect, it } from 'vitest';
import { useCart } from '../cart/cart';
import { parkTicket, useParkCount } from '../cart/park';
import { overpaidOf } from './bill';
import { startSale, useSaleOutcomes } from './card/card-sale';
import {
  addLines,
  attempt,
  attempts,
  begin,
  cash,
  choose,
  connectTerminal,
  currentTicket,
  end,
  failOnce,
  open,
  opened,
  orderOf,
  paid,
  payment,
  present,
  sent,
  state,
  terminal,
  till,
  toastTitles,
  tokens,
  withManager,
} from './payment.fixture';
import { recordAttempt, takePayment } from './recorder/recorder';
import { orderTicket } from './recorder/ticket';

const cart = () => useCart.getState();

connectTerminal();

it('saves nothing when declined, and records a pinpad tip as a tip on the retry', async () => {
  await till.ask('terminal:saveConfig', { printMerchantCopy: 1 }, tokens.manager);
  const ticket = await choose('card');
  await (await present(ticket))({ status: 'declined' });
  expect(await orderOf(ticket)).toBeNull();
  await (await present(ticket))({ amount: 23, tip: 3 });
  expect(state().outcome).toMatchObject({ change: 0, balanceDue: 0 });
  const payments = [{ method: 'card', amount: 23, tip: 3, reference: 'A7' }];
  expect(await orderOf(ticket)).toMatchObject({ status: 'paid', total: 23, payments });
  await expect.poll(() => sent.filter((route) => route === 'print:receipt')).toHaveLength(2);
});

it.each([
  ['cleared', () => cart().clear()],
  ['parked', parkTicket],
])('records a late approval on its own ticket, which was %s', async (_, putAway) => {
  const ticket = await choose('card');
  const approve = await present(ticket);
  end();
  await putAway();
  await addLines(7);
  await open();
  const parkCount = useParkCount.getState();
  await approve();
  expect(await orderOf(ticket)).toMatchObject({ status: 'paid', payments: [{ amount: 20 }] });
  // The parked bar drops the ticket at once.
  expect(useParkCount.getState()).toBeGreaterThan(parkCount);
  expect(cart()).toMatchObject({ orderId: null, lines: [{ unitPrice: 7 }] });
  expect(state()).toMatchObject({ stage: 'choose', bill: { total: 7 } });
  expect(paid).toEqual([]);
});

it.each([true, false])(
  'leaves only later items on the register (reopened: %s)',
  async (reopens) => {
    const ticket = await choose('card');
    const approve = await present(ticket);
    end();
    await addLines(7);
    if (reopens) {
      begin();
      expect(state().stage).toBe('unsettled');
      await Promise.all([cash(27), startSale(currentTicket())]);
    }
    await approve();
    expect(await orderOf(ticket)).toMatchObject({ total: 20, payments: [{ method: 'card' }] });
    expect(cart()).toMatchObject({ orderId: null, lines: [{ unitPrice: 7 }] });
    expect(paid).toHaveLength(1);
    expect(terminal.requests).toEqual([]);
  },
);

it('lets the next guest pay once the share of an earlier one is approved', async () => {
  const ticket = await choose('card', { seat: 1, amount: 8, meta: { share: 'Seat 1' } });
  const approve = await present(ticket);
  begin({ seat: 2, amount: 12, meta: { share: 'Seat 2' } });
  expect(state().stage).toBe('unsettled');
  await approve();
  expect(state()).toMatchObject({ stage: 'choose', outcome: null, bill: { paid: 8 } });
  expect(toastTitles()).toEqual([
    expect.stringMatching(/^Card payment of \$8.00 .* for Seat 1\.$/),
  ]);
  await cash(20);
  expect(state()).toMatchObject({ stage: 'done', outcome: { change: 8, balanceDue: 0 } });
});

it('parks a cleared ticket whose share is approved late', async () => {
  const ticket = await choose('card', { seat: 2, amount: 8, meta: { share: 'Seat 2' } });
  const approve = await present(ticket);
  end();
  cart().clear();
  await approve();
  const payments = [{ amount: 8, seat: 2, meta: { share: 'Seat 2' } }];
  expect(await orderOf(ticket)).toMatchObject({ status: 'held', payments });
});

it.each([
  ['terminal:sale', true],
  ['orders:save', true],
  ['orders:tender', false],
  ['orders:tender', true],
])('charges and records once when %s fails (handled: %s)', async (route, isHandled) => {
  const ticket = await choose('card');
  failOnce(route, isHandled);
  await (await present(ticket))();
  for (const { id } of attempts()) {
    await startSale(ticket);
    await recordAttempt(id);
  }
  expect(await orderOf(ticket)).toMatchObject({ status: 'paid', payments: [{ amount: 20 }] });
  expect([attempts(), terminal.requests]).toEqual([[], []]);
});

it.each([
  [15, 'paid or closed on another screen'],
  [4, 'Less is owed on this bill now.'],
])('charges nothing after another till has taken %i', async (amount, refusal) => {
  await addLines(20);
  await open();
  await cash(5);
  await open();
  await payment.charge('card');
  const ticket = currentTicket();
  const { orderId } = ticket;
  await till.ask('orders:tender', { orderId, method: 'cash', amount }, tokens.manager);
  await startSale(ticket);
  expect(useSaleOutcomes.getState()[orderId]?.message).toContain(refusal);
  await payment.charge('card');
  expect(state().billError).toBeTruthy();
  expect(sent).not.toContain('terminal:sale');
});

it('books only what a partial approval has taken', async () => {
  const ticket = await choose('card');
  await (await present(ticket))({ amount: 12 });
  expect(state().outcome).toMatchObject({ change: 0, balanceDue: 8 });
  expect(await orderOf(ticket)).toMatchObject({ status: 'tendering', payments: [{ amount: 12 }] });
});

it('keeps the outcome of a sale that a busy terminal refused', async () => {
  const approve = await present(await choose('card'));
  end();
  cart().clear();
  const { orderId } = await choose('card');
  await startSale(currentTicket());
  await approve();
  expect(useSaleOutcomes.getState()[orderId]?.message).toContain('already busy');
});

it('says what to give back when the bill was cut before a late approval', async () => {
  await addLines(500);
  const approve = await present(await choose('card'));
  end();
  await parkTicket();
  const { orderId } = currentTicket();
  const lines = [{ name: 'Bread', qty: 1, unitPrice: 20 }];
  const cut = { id: orderId, businessType: 'retail', mode: 'retail', lines } as const;
  await till.ask('orders:save', cut, tokens.manager);
  await approve();
  expect(attempts()).toMatchObject([{ state: 'overpaid', problem: '$500.00 by card' }]);
  expect(toastTitles()).not.toContain('The bill is paid in full.');
});

it.each([true, false])(
  'leaves a manager to give back earlier cash after a late approval (still open: %s)',
  async (isOpen) => {
    await addLines(10, 20);
    await open();
    await cash(12);
    await open();
    await payment.charge('card');
    const ticket = currentTicket();
    const approve = await present(ticket);
    const { orderId: id } = ticket;
    const lines = [{ name: 'Bread', qty: 1, unitPrice: 10 }];
    const cut = { id, businessType: 'retail', mode: 'retail', lines } as const;
    await till.ask('orders:save', cut, tokens.manager);
    if (!isOpen) {
      end();
      cart().clear();
    }
    await approve();
    const status = isOpen ? 'tendering' : 'held';
    const payments = [{ amount: 12 }, { amount: 18 }];
    expect(await orderOf(ticket)).toMatchObject({ status, total: 10, payments });
    if (!isOpen) return;
    expect(overpaidOf(state())).toEqual([
      { method: 'cash', amount: 12 },
      { method: 'card', amount: 8 },
    ]);
    await withManager(true, payment.closePaid);
    expect(await orderOf(ticket)).toMatchObject({ status: 'paid', total: 10 });
  },
);

it('says what to give back when a website order was overpaid', async () => {
  const lines = [{ name: 'Bread', qty: 1, unitPrice: 100 }];
  const bill = { id: 'api-1', businessType: 'retail', mode: 'retail', lines } as const;
  const order = await till.ask('orders:save', bill, tokens.cashier);
  const cashPart = { orderId: order.id, method: 'cash', amount: 70 };
  await till.ask('orders:tender', cashPart, tokens.cashier);
  await takePayment(orderTicket(order, 100), { method: 'upi', amount: 100 });
  expect(attempts()).toMatchObject([{ state: 'overpaid', problem: '$70.00 by UPI' }]);
});

it('takes no other payment while a sale without a response is unresolved', async () => {
  const ticket = await choose('card');
  const sale = startSale(ticket);
  await terminal.nextRequest();
  terminal.unplug();
  await sale;
  await cash(20);
  expect(attempt()?.state).toBe('unconfirmed');
  expect(await orderOf(ticket)).toBeNull();
});

it.each([
  ['left', 'needs_bussing'],
  ['returned to', 'occupied'],
])('pays a table that the register %s, which is then %s', async (move, status) => {
  const { id: tableId } = await till.ask('tables:save', { code: status }, tokens.manager);
  const session = await till.ask('tables:seat', { tableId, guests: 2 }, tokens.cashier);
  cart().setTable(session.id, status, 2);
  const approve = await present(await choose('card'));
  end();
  cart().clear();
  if (move === 'returned to') cart().setTable(session.id, status, 2);
  await approve();
  const tables = await till.ask('tables:list', null, tokens.cashier);
  expect(tables.find(({ id }) => id === tableId)?.status).toBe(status);
});

it('offers no retry at the old price when the modal is reopened during a sale', async () => {
  const respond = await present(await choose('card'));
  end();
  useCart.setState({ orderDiscount: 5 });
  begin();
  expect(state().stage).toBe('unsettled');
  await respond({ status: 'cancelled' });
  await payment.back();
  await payment.charge('card');
  expect(currentTicket().payable).toBe(15);
});

it('offers no other payment while it reopens, unless the sale ends meanwhile', async () => {
  const respond = await present(await choose('card'));
  const prepare = async () => {
    await respond({ status: 'cancelled' });
    return true;
  };
  begin({ prepare });
  expect(state().stage).toBe('unsettled');
  await opened();
  expect(state().stage).toBe('choose');
});

const form = {
  customerName: 'Ana',
  phone: '',
  dueAt: null,
  note: '',
  method: 'card',
  reference: '',
} as const;

async function chargeUpFront() {
  await addLines(20);
  await open();
  payment.store.setState({ paidNow: '5' });
  await payment.saveOnCredit(form);
  return present(currentTicket());
}

it.each([true, false])(
  'puts the rest on pay later when its part is approved late (reopened: %s)',
  async (reopens) => {
    const approve = await chargeUpFront();
    const ticket = currentTicket();
    end();
    await addLines(7);
    if (reopens) begin();
    await approve();
    const bill = { status: 'credit', customerName: 'Ana', total: 20, paid: 5 };
    expect(await orderOf(ticket)).toMatchObject(bill);
    expect(cart()).toMatchObject({ orderId: null, lines: [{ unitPrice: 7 }] });
    expect(sent.filter((route) => route === 'print:receipt')).toHaveLength(1);
  },
);

it.each([true, false])(
  'charges the up-front part once if pay later fails (reopened: %s)',
  async (reopens) => {
    const approve = await chargeUpFront();
    if (reopens) begin();
    failOnce('orders:putOnCredit');
    await approve();
    expect(state()).toMatchObject({ stage: 'credit', form });
    await payment.saveOnCredit(form);
    const payments = [{ method: 'card', amount: 5, meta: { upfront: true } }];
    expect(await orderOf(currentTicket())).toMatchObject({ status: 'credit', payments });
  },
);
