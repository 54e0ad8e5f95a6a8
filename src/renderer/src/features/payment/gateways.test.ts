// PayPal and UPI payments that arrive late, twice, or without a response.
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import {
  PAYPAL_ACCOUNT,
  startGateways,
  type TestGateways,
  UPI_KEYS,
} from '../../../../../test/gateways';
import { configureCurrency } from '../../lib/format';
import {
  addLines,
  attempt,
  attempts,
  cash,
  choose,
  failOnce,
  open,
  orderOf,
  payment,
  sent,
  state,
  till,
  tokens,
} from './payment.fixture';
import { capturePayment } from './paypal/capture';
import { createCheckout } from './paypal/checkout';
import type { Ticket } from './recorder/ticket';
import { checkAttempt } from './resume';
import { offerCode } from './upi/gateway-code';
import { isUpiId, upiLink } from './upi/link';

let gateways: TestGateways;
beforeEach(async () => {
  gateways = startGateways();
  await till.ask('settings:set', { currency: 'INR' }, tokens.admin);
  await till.ask('paypal:saveConfig', PAYPAL_ACCOUNT, tokens.admin);
  await till.ask('upi:saveGateway', UPI_KEYS, tokens.admin);
});
afterEach(() => gateways.stop());

const check = (mayCapture: boolean) =>
  Promise.all(attempts().map((left) => checkAttempt(left, mayCapture)));

describe('PayPal', () => {
  /** Opens an order for the ticket, which the customer approves. */
  async function approveOrder(): Promise<Ticket> {
    const ticket = await choose('paypal');
    await createCheckout(ticket);
    gateways.paypal.approve();
    return ticket;
  }
  const captured = {
    status: 'paid',
    payments: [{ method: 'paypal', amount: 20, reference: 'CAPPP1', providerOrderId: 'PP1' }],
  };

  it('takes nothing for an order that the customer has not approved', async () => {
    const ticket = await approveOrder();
    Object.assign(gateways.paypal.orders[0] ?? {}, { status: 'PAYER_ACTION_REQUIRED' });
    await expect(capturePayment(ticket, 'PP1')).rejects.toThrow('PayPal: Refused.');
    expect(attempts()).toEqual([]);
  });

  it('takes no money for a payment that could not be stored', async () => {
    const ticket = await approveOrder();
    failOnce('attempts:save');
    await expect(capturePayment(ticket, 'PP1')).rejects.toThrow('The line is down.');
    expect(sent).not.toContain('paypal:capture');
    expect(attempts()).toEqual([]);
  });

  it('keeps a capture whose response was lost until PayPal can be asked', async () => {
    const ticket = await approveOrder();
    gateways.intercept = (_, respond) => Promise.reject(respond());
    await capturePayment(ticket, 'PP1');
    expect(attempt()?.state).toBe('unconfirmed');
    gateways.intercept = async (_, respond) => respond();
    await check(false);
    expect(await orderOf(ticket)).toMatchObject(captured);
  });

  /** Makes this many captures fail before PayPal runs them. */
  function failCaptures(count: number) {
    let left = count;
    gateways.intercept = async (path, respond) =>
      path.endsWith('/capture') && left-- > 0 ? new Response('', { status: 503 }) : respond();
  }

  it('repeats a capture that PayPal did not run', async () => {
    const ticket = await approveOrder();
    failCaptures(1);
    await capturePayment(ticket, 'PP1');
    expect(await orderOf(ticket)).toMatchObject(captured);
  });

  it('captures an order later only if the cashier asks for it', async () => {
    const ticket = await approveOrder();
    failCaptures(2);
    await capturePayment(ticket, 'PP1');
    await check(false);
    expect(attempt()?.state).toBe('unconfirmed');
    expect(await orderOf(ticket)).toMatchObject({ paid: 0 });
    await check(true);
    expect(await orderOf(ticket)).toMatchObject(captured);
  });

  it('keeps a pending capture, and records it once it has cleared', async () => {
    gateways.paypal.options.captureStatus = 'PENDING';
    const ticket = await approveOrder();
    await capturePayment(ticket, 'PP1');
    await cash(20);
    expect(attempt()).toMatchObject({ state: 'unconfirmed', captureId: 'CAPPP1' });
    expect(await orderOf(ticket)).toMatchObject({ paid: 0 });
    Object.assign(gateways.paypal.orders[0]?.captures[0] ?? {}, { status: 'COMPLETED' });
    await check(false);
    expect(await orderOf(ticket)).toMatchObject(captured);
  });

  it('offers a new order after a declined capture', async () => {
    gateways.paypal.options.captureStatus = 'DECLINED';
    const ticket = await approveOrder();
    await expect(capturePayment(ticket, 'PP1')).rejects.toThrow('DECLINED');
    expect(attempts()).toEqual([]);
    const next = await createCheckout(ticket);
    expect(next).toEqual({ providerOrderId: 'PP2', approveUrl: expect.any(String) });
  });

  it('gives nothing back of what PayPal rounds a bill in yen up by', async () => {
    configureCurrency('JPY', '¥');
    await addLines(120.4);
    const ticket = await approveOrder();
    await capturePayment(ticket, 'PP1');
    configureCurrency('', '');
    expect(gateways.paypal.orders[0]?.amount?.value).toBe('141');
    expect(state().outcome).toMatchObject({ balanceDue: 0, change: 0 });
    expect(await orderOf(ticket)).toMatchObject({ status: 'paid', payments: [{ amount: 140.4 }] });
  });

  it('opens another order for the next guest’s share', async () => {
    const ticket = await choose('paypal', { amount: 10 });
    const open = async (share: string) =>
      (await createCheckout({ ...ticket, meta: { share } })).providerOrderId;
    expect([await open('Seat 1'), await open('Seat 2')]).toEqual(['PP1', 'PP2']);
  });
});

describe('UPI', () => {
  /** Shows a code and leaves it at once. `beforeClose` runs just before the gateway closes it. */
  async function leaveCode(ticket: Ticket, beforeClose: () => unknown) {
    gateways.intercept = async (path, respond) => {
      if (path.endsWith('/close')) await beforeClose();
      return respond();
    };
    const visit = new AbortController();
    await offerCode(ticket, visit.signal, ({ phase }) => phase === 'waiting' && visit.abort());
  }

  it('closes a code that is left, and records one that is paid at that moment', async () => {
    const ticket = await choose('upi');
    await leaveCode(ticket, () => {});
    expect([gateways.razorpay.codes[0]?.status, attempts()]).toEqual(['closed', []]);
    await leaveCode(ticket, () => gateways.razorpay.pay());
    expect(state().stage).toBe('done');
    const payments = [{ method: 'upi', amount: 20, reference: 'UTR1', meta: { qrId: 'qr_2' } }];
    expect(await orderOf(ticket)).toMatchObject({ status: 'paid', payments });
  });

  it('keeps what the next guest has handed over when an earlier one’s code is paid', async () => {
    const ticket = await choose('upi', { seat: 1, amount: 8, meta: { share: 'Seat 1' } });
    await leaveCode(ticket, async () => {
      gateways.razorpay.pay();
      await open({ seat: 2, amount: 12, meta: { share: 'Seat 2' } });
      payment.store.setState({ stage: 'cash', received: '50', gratuity: 1 });
    });
    const untouched = { stage: 'cash', received: '50', gratuity: 1, outcome: null };
    expect(state()).toMatchObject({ ...untouched, bill: { paid: 8 } });
    await cash(50);
    expect(state()).toMatchObject({ stage: 'done', outcome: { change: 37, balanceDue: 0 } });
  });

  it('shows no code that could not be stored', async () => {
    const ticket = await choose('upi');
    failOnce('attempts:save');
    const phases: string[] = [];
    await offerCode(ticket, new AbortController().signal, ({ phase }) => phases.push(phase));
    expect(phases).toEqual(['creating', 'error']);
    expect([gateways.razorpay.codes[0]?.status, attempts()]).toEqual(['closed', []]);
  });

  it('asks the cashier about a payment that arrives after the bill took another', async () => {
    const ticket = await choose('upi', { amount: 10 });
    await leaveCode(ticket, () => Promise.all([gateways.razorpay.pay(), cash(10)]));
    expect(attempts()).toMatchObject([{ state: 'unrecorded', payment: { amount: 10 } }]);
    expect(await orderOf(ticket)).toMatchObject({ paid: 10 });
  });

  it.each([
    ['utr1', []],
    ['', [{ isMaybeRecorded: true, ticket: { orderNo: expect.any(String) } }]],
    ['UTR7', [{ isMaybeRecorded: true }]],
  ])('books a share once that was confirmed by hand with the UTR "%s"', async (utr, left) => {
    const ticket = await choose('upi', { amount: 10 });
    const byHand = { method: 'upi', amount: 10, reference: utr } as const;
    await leaveCode(ticket, () => Promise.all([gateways.razorpay.pay(), payment.settle(byHand)]));
    expect(attempts()).toMatchObject(left);
    expect(await orderOf(ticket)).toMatchObject({ paid: 10 });
  });

  it('asks about a code that expired while its payment was not final, until it is', async () => {
    const ticket = await choose('upi');
    gateways.intercept = async (path, respond) => {
      const response = respond();
      if (!path.endsWith('/qr_codes')) return response;
      gateways.razorpay.pay(undefined, 'authorized');
      return Response.json({ ...((await response.json()) as object), close_by: 1 });
    };
    const phases: string[] = [];
    await offerCode(ticket, new AbortController().signal, ({ phase }) => phases.push(phase));
    expect(phases).toEqual(['creating', 'waiting']);
    expect(attempts()).toMatchObject([{ state: 'unconfirmed' }]);

    Object.assign(gateways.razorpay.codes[0]?.items[0] ?? {}, { status: 'captured' });
    await check(false);
    expect(await orderOf(ticket)).toMatchObject({ status: 'paid', payments: [{ amount: 20 }] });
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
