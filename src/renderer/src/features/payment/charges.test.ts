// Card, PayPal and UPI payments that arrive late, fail to record, or end without a response.
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { jsonLine, startTerminal, type TestTerminal } from '../../../../../test/card-terminal';
import {
  PAYPAL_ACCOUNT,
  startGateways,
  type TestGateways,
  UPI_KEYS,
} from '../../../../../test/gateways';
import { useCart } from '../cart/cart';
import { parkTicket } from '../cart/park';
import type { PaymentOptions } from './bill';
import { startSale, useLastSale } from './card/card-sale';
import {
  addLines,
  attempt,
  begin,
  cash,
  end,
  failOnce,
  open,
  paid,
  payment,
  sent,
  state,
  till,
  tokens,
} from './payment.fixture';
import { capturePayment } from './paypal/capture';
import { useAttempts } from './recorder/attempts';
import { recordAttempt } from './recorder/recorder';
import type { Ticket } from './recorder/ticket';
import { checkAttempt } from './resume';
import { offerCode } from './upi/gateway-code';
import { isUpiId, upiLink } from './upi/link';

const cart = () => useCart.getState();
const orderOf = ({ orderId: id }: Ticket) => till.ask('orders:get', { id }, tokens.cashier);
const attempts = () => useAttempts.getState().attempts;

function currentTicket(): Ticket {
  const { ticket } = state();
  if (!ticket) throw new Error('No charge was started.');
  return ticket;
}

async function choose(stage: 'card' | 'upi' | 'paypal', options?: Partial<PaymentOptions>) {
  await addLines(20);
  await open(options);
  await payment.charge(stage);
  return currentTicket();
}

describe('a card', () => {
  let terminal: TestTerminal;
  beforeEach(async () => {
    terminal = await startTerminal('json_lines');
    const config = { ...terminal.config, autoPrintOnApproval: 1, printMerchantCopy: 0 } as const;
    await till.ask('terminal:saveConfig', config, tokens.manager);
  });
  afterEach(() => terminal.stop());

  /** Starts the sale. Returns a function that makes the terminal respond. */
  async function present(ticket: Ticket) {
    const sale = startSale(ticket);
    await terminal.nextRequest();
    return (response: object = {}) => {
      terminal.send(jsonLine({ status: 'approved', authCode: 'A7', ...response }));
      return sale;
    };
  }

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
    await approve();
    expect(await orderOf(ticket)).toMatchObject({ status: 'paid', payments: [{ amount: 20 }] });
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

  it('charges nothing for a bill that was paid on another till', async () => {
    await addLines(20);
    await open();
    await cash(5);
    await open();
    await payment.charge('card');
    const ticket = currentTicket();
    await till.ask(
      'orders:tender',
      { orderId: ticket.orderId, method: 'cash', amount: 15 },
      tokens.manager,
    );
    await startSale(ticket);
    expect(useLastSale.getState().outcome?.message).toContain('paid or closed on another screen');
    await payment.charge('card');
    expect(state().billError).toBeTruthy();
    expect(sent).not.toContain('terminal:sale');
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
});

describe('a gateway', () => {
  let gateways: TestGateways;
  beforeEach(async () => {
    gateways = startGateways();
    await till.ask('settings:set', { currency: 'INR' }, tokens.admin);
    await till.ask('paypal:saveConfig', PAYPAL_ACCOUNT, tokens.admin);
    await till.ask('upi:saveGateway', UPI_KEYS, tokens.admin);
  });
  afterEach(() => gateways.stop());

  it('keeps a PayPal capture whose response was lost until PayPal can be asked', async () => {
    const ticket = await choose('paypal');
    const input = { orderId: ticket.orderId, orderNo: 'A1', amount: 20 };
    await till.ask('paypal:createOrder', input, tokens.cashier);
    await expect(capturePayment(ticket, 'PP1')).rejects.toThrow('PayPal: Refused.');
    expect(attempts()).toEqual([]);

    gateways.paypal.approve();
    gateways.intercept = (_, respond) => Promise.reject(respond());
    await capturePayment(ticket, 'PP1');
    expect(attempt()?.state).toBe('unconfirmed');
    gateways.intercept = async (_, respond) => respond();
    await Promise.all(attempts().map(checkAttempt));
    const payments = [
      { method: 'paypal', amount: 20, reference: 'CAPPP1', providerOrderId: 'PP1' },
    ];
    expect(await orderOf(ticket)).toMatchObject({ status: 'paid', payments });
  });

  /** Shows a code and leaves it at once. `beforeClose` runs just before the gateway closes it. */
  async function leaveCode(ticket: Ticket, beforeClose: () => unknown) {
    gateways.intercept = async (path, respond) => {
      if (path.endsWith('/close')) await beforeClose();
      return respond();
    };
    const visit = new AbortController();
    await offerCode(ticket, visit.signal, ({ phase }) => phase === 'waiting' && visit.abort());
  }

  it('closes a UPI code that is left, and records one that is paid at that moment', async () => {
    const ticket = await choose('upi');
    await leaveCode(ticket, () => {});
    expect([gateways.razorpay.codes[0]?.status, attempts()]).toEqual(['closed', []]);
    await leaveCode(ticket, () => gateways.razorpay.pay());
    expect(state().stage).toBe('done');
    const payments = [{ method: 'upi', amount: 20, reference: 'UTR1', meta: { qrId: 'qr_2' } }];
    expect(await orderOf(ticket)).toMatchObject({ status: 'paid', payments });
  });

  it('asks the cashier about a UPI payment that arrives after the bill took another', async () => {
    const ticket = await choose('upi', { amount: 10 });
    await leaveCode(ticket, () => Promise.all([gateways.razorpay.pay(), cash(10)]));
    expect(attempts()).toMatchObject([{ state: 'unrecorded', payment: { amount: 10 } }]);
    expect(await orderOf(ticket)).toMatchObject({ paid: 10 });
  });
});

it('builds a UPI link that no name or note can add parameters to', () => {
  expect(upiLink(' shop@bank ', ' Tea & Co ', 149, 'Bill 7&am=1')).toBe(
    'upi://pay?pa=shop@bank&pn=Tea%20%26%20Co&am=149.00&cu=INR&tn=Bill%207%26am%3D1',
  );
  expect(upiLink('shop@bank', '', 1)).toBe('upi://pay?pa=shop@bank&pn=Shop&am=1.00&cu=INR');
  expect(upiLink('shop@bank', `${'a'.repeat(49)}🍵b`, 1)).toContain('a%F0%9F%8D%B5&am');
  expect(['a.b-1@ok.bank', 'a b@bank', 'ab@1bank', 'ab@bank&am=1'].filter(isUpiId)).toEqual([
    'a.b-1@ok.bank',
  ]);
});
