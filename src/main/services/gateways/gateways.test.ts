// PayPal and the UPI gateway through their routes.
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import {
  PAYPAL_ACCOUNT,
  startGateways,
  type TestGateways,
  UPI_KEYS,
} from '../../../../test/gateways';
import { openShop, PINS, type ShopTokens } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { getDb } from '../../database/store';

/**
 * These tests drive the PayPal and UPI routes of a running till against simulated gateways that
 * record each request and can be told to approve, pay or fail. One till and one opened shop serve
 * the whole file, so bills and settings outlive a test. The gateways are started anew before each
 * test, which is why ids such as PP1 and REF1 begin again each time. Saving both accounts before
 * each test undoes whatever an earlier one did to the credentials.
 */
let till: TestTill;
let tokens: ShopTokens;
let gateways: TestGateways;

/**
 * Reads `till` and `tokens` only when called, so it can be defined before `beforeAll` fills them.
 * It yields the route's data and rejects on failure, whereas `till.invoke` returns the envelope
 * with `ok` and `code`.
 */
const ask: TestTill['ask'] = (route, payload) => till.ask(route, payload, tokens.admin);

beforeAll(async () => {
  till = await startTill();
  tokens = await openShop(till);
  // Without tax, a bill costs exactly what its lines add up to. The UPI tests need rupees, and the
  // lower-case code must do.
  await ask('settings:set', { taxRate: 0, currency: 'inr' });
});
afterAll(() => till.stop());
beforeEach(async () => {
  gateways = startGateways();
  // Saving also empties the token cache, so the first PayPal request of each test has to fetch a
  // token.
  await ask('paypal:saveConfig', { ...PAYPAL_ACCOUNT, environment: 'sandbox' });
  await ask('upi:saveGateway', UPI_KEYS);
});
afterEach(() => gateways.stop());

it('keeps secrets out of responses and the database, and forgets them on disconnecting', async () => {
  // Neither call sends a secret. A missing field means "leave as it is", so both accounts must
  // stay connected.
  const configs = [
    await ask('paypal:saveConfig', {}),
    await ask('upi:saveGateway', { keyId: UPI_KEYS.keyId }),
  ];
  expect(configs).toMatchObject([{ connected: true }, { configured: true, mode: 'test' }]);
  // Latin-1 turns each byte into one character, so text stored anywhere in the binary database can
  // be found by a plain search.
  expect(JSON.stringify(configs) + getDb().serialize().toString('latin1')).not.toContain('s3cret');

  await ask('paypal:disconnect');
  await ask('upi:disconnectGateway');
  // The connection tests report a failure as a message, while saving a gateway rejects.
  expect((await ask('paypal:test')).message).toContain('PayPal is not connected.');
  expect((await ask('upi:testGateway')).message).toContain('Automatic UPI is not connected.');
  // The same key id was accepted above while a secret was stored. After disconnecting there is
  // none to fall back on.
  await expect(ask('upi:saveGateway', { keyId: UPI_KEYS.keyId })).rejects.toThrow(
    'Paste the Key Secret',
  );
  await expect(ask('upi:saveGateway', { ...UPI_KEYS, keyId: 'rzp_live_1234567' })).rejects.toThrow(
    'starts with',
  );
  // Saving, disconnecting and testing without credentials must all be settled locally.
  expect(gateways.requests).toEqual([]);
});

describe('PayPal', () => {
  // The bill totals 20, but the returned input asks for 10, so that two equal shares can be paid
  // on it.
  async function createBill() {
    const lines = [{ name: 'Dinner', qty: 1, unitPrice: 20 }];
    const { id, orderNo } = await ask('orders:save', {
      businessType: 'retail',
      mode: 'retail',
      lines,
    });
    return { orderId: id, orderNo, amount: 10, currency: 'USD' };
  }

  // With 3600 seconds left, the second test finds the token in the cache, which makes one request.
  // With 59 seconds left, the token is already inside the 60-second margin, so both tests fetch
  // one.
  it('reuses a token until its last minute, and never for other credentials', async () => {
    for (const [tokenSeconds, requests] of [
      [3600, 1],
      [59, 2],
    ] as const) {
      gateways.paypal.options.tokenSeconds = tokenSeconds;
      await ask('paypal:saveConfig', { environment: 'live' });
      await ask('paypal:test');
      await ask('paypal:test');
      // Taking the requests out of the list lets the next round count from zero.
      const hosts = gateways.requests.splice(0).map(({ host }) => host);
      expect(hosts).toEqual(Array(requests).fill('api-m.paypal.com'));
    }
    await ask('paypal:saveConfig', { clientSecret: 'wrong' });
    expect((await ask('paypal:test')).message).toContain('PayPal rejected these credentials.');
  });

  // Each step is done twice before it is booked and must give the same id. Booking it is what
  // changes the next request id, so the order of request, retry and booking matters here.
  it('pays equal shares and equal refunds separately, but a retry only once', async () => {
    await ask('paypal:saveConfig', { merchantEmail: 'pay@shop.test' });
    const bill = await createBill();
    const { orderId, amount } = bill;
    for (const providerOrderId of ['PP1', 'PP2']) {
      await ask('paypal:createOrder', bill);
      expect(await ask('paypal:createOrder', bill)).toMatchObject({ ok: true, providerOrderId });
      // Nobody has approved the order yet, so this capture is refused. The later one repeats the
      // request id `cap-PP1` and must still succeed.
      expect(await ask('paypal:capture', { providerOrderId })).toEqual({
        ok: false,
        error: 'PayPal: Refused.',
        isOpen: false,
      });
      gateways.paypal.approve();
      const capture = await ask('paypal:capture', { providerOrderId });
      expect(capture).toMatchObject({ ok: true, capturedAmount: 10 });
      await ask('orders:tender', {
        orderId,
        method: 'paypal',
        amount,
        reference: capture.captureId,
      });
    }
    const refund = { captureId: 'CAPPP1', amount: 3, currency: 'USD', note: 'Cold' };
    // A refund that was booked as cash may have used its request id too.
    for (const [refundId, method] of [
      ['REF1', 'paypal'],
      ['REF2', 'cash'],
      ['REF3', 'paypal'],
    ]) {
      await ask('paypal:refund', refund);
      // The request id counts earlier bookings of minus 3 on the bill: none gives
      // `ref-CAPPP1-3.00`, one gives the suffix `-1`, two give `-2`. The cash booking in the
      // second round counts too.
      expect(await ask('paypal:refund', refund)).toEqual({ ok: true, refundId });
      await ask('orders:refund', { orderId, amount: 3, method, reason: 'Cold' });
    }
    // The set drops the ids that retries repeated and keeps the order of first use. Token requests
    // carry no id and are skipped.
    expect([...new Set(gateways.requests.flatMap(({ requestId }) => requestId ?? []))]).toEqual([
      `${orderId}-10.00`,
      'cap-PP1',
      `${orderId}-10.00-1`,
      'cap-PP2',
      'ref-CAPPP1-3.00',
      'ref-CAPPP1-3.00-1',
      'ref-CAPPP1-3.00-2',
    ]);
    const { payments } = await ask('print:receiptData', { orderId });
    expect(payments[0]?.label).toBe('PAYPAL · CAPPP1 · pay@shop.test');
  });

  // A cashier needs a manager's approval, given for one bill and one amount. It pays for one
  // payout and one record of that payout by the same method, and then it is used up.
  it('covers a cashier’s refund and its record with one approval', async () => {
    const { orderId } = await createBill();
    // The refund finds its bill through this reference, and the approval is tied to that bill.
    await ask('orders:tender', { orderId, method: 'paypal', amount: 20, reference: 'CAP9' });
    const payOut = () =>
      till.invoke(
        'paypal:refund',
        { captureId: 'CAP9', amount: 3, currency: 'USD', note: '' },
        tokens.cashier,
      );
    const record = (method: string) =>
      till.invoke('orders:refund', { orderId, amount: 3, method, reason: '' }, tokens.cashier);
    const refused = { ok: false, code: 'FORBIDDEN' };
    expect(await payOut()).toMatchObject(refused);
    const allows = { orderId, amount: 3 };
    await till.ask('auth:override', { pin: PINS.manager, allows }, tokens.cashier);
    expect(await payOut()).toMatchObject({ ok: true, data: { ok: true } });
    expect(await payOut(), 'a second payout').toMatchObject(refused);
    expect(await record('cash'), 'cash from the drawer as well').toMatchObject(refused);
    expect(await record('paypal')).toMatchObject({ ok: true });
    expect(await record('paypal')).toMatchObject(refused);
  });

  // The share's name goes into the request id as a digest, so Seat 1 and Seat 2 differ while a
  // repeated Seat 1 gets PP1 again. The cash payment raises the count of payments in the id, which
  // gives the next Seat 1 a new order.
  it('never gives one share the order of another, nor a retry a second one', async () => {
    const bill = await createBill();
    const open = async (share: string) =>
      (await ask('paypal:createOrder', { ...bill, share })).providerOrderId;
    expect([await open('Seat 1'), await open('Seat 2'), await open('Seat 1')]).toEqual([
      'PP1',
      'PP2',
      'PP1',
    ]);
    // The first guest gives up and pays cash. The next one's share may have the same name.
    await ask('orders:tender', { orderId: bill.orderId, method: 'cash', amount: 10 });
    expect(await open('Seat 1')).toBe('PP3');
  });

  // The bill is never paid, so each `open` starts from the same request id and follows the dead
  // orders: PP1 leads to PP2, and PP2 to PP3. A pending capture may still bring money, so PP4 is
  // kept.
  it('replaces an order whose capture was declined, but none that took money', async () => {
    const bill = await createBill();
    const open = async () => (await ask('paypal:createOrder', bill)).providerOrderId;
    for (const [status = '', id = ''] of [
      ['DECLINED', 'PP1'],
      ['FAILED', 'PP2'],
      ['REFUSED', 'PP3'],
      ['PENDING', 'PP4'],
    ]) {
      expect(await open()).toBe(id);
      gateways.paypal.approve();
      gateways.paypal.options.captureStatus = status;
      const capture = await ask('paypal:capture', { providerOrderId: id });
      expect(capture).toMatchObject({ ok: false, isOpen: status === 'PENDING' });
    }
    expect(await open()).toBe('PP4');
  });

  // Node's `fetch` reports network trouble as a TypeError whose cause holds the code, and that
  // code decides between "unsent" and "unknown".
  const failWith = (code: string) => () =>
    Promise.reject(new TypeError('fetch failed', { cause: { code } }));
  // The body is not JSON, so even a 201 can't be read as a success.
  const respondWith = (status: number) => async () => new Response('<html>', { status });

  it.each([
    ['a lost response', '/refund', failWith('UND_ERR_HEADERS_TIMEOUT'), 'unknown'],
    ['a server error', '/refund', respondWith(504), 'unknown'],
    ['an unreadable success', '/refund', respondWith(201), 'unknown'],
    ['no connection', '/refund', failWith('ENOTFOUND'), 'unsent'],
    ['a lost token', '/token', failWith('ECONNRESET'), 'unsent'],
    ['a refusal', '/refund', respondWith(422), undefined],
  ])('tells whether a refund may have been paid after %s', async (_, ending, fail, outcome) => {
    const refund = { captureId: 'CAP1', amount: 3, currency: 'USD', note: 'Cold' };
    // The gateway handles the request before its reply is replaced, as when a response is lost on
    // the way back. The retry must therefore get REF1 and not a second refund.
    gateways.intercept = async (path, respond) => {
      const response = respond();
      return path.endsWith(ending) ? fail() : response;
    };
    const result = await ask('paypal:refund', refund);
    expect([result.ok, result.outcome]).toEqual([false, outcome]);
    gateways.intercept = async (_path, respond) => respond();
    expect(await ask('paypal:refund', refund)).toEqual({ ok: true, refundId: 'REF1' });
  });

  // The order for 19.4 yen is rounded up to 20. The first refund of 9.2 becomes 10, and the second
  // is 20 − 10 = 10, since both together make 19.4. Rounding 10.2 by itself would give 11, and 21
  // in all.
  it('rounds yen up to close the bill, but refunds no more than it took', async () => {
    const { orderId, orderNo } = await createBill();
    const yen = { amount: 19.4, currency: 'JPY' };
    await ask('paypal:createOrder', { orderId, orderNo, ...yen });
    expect(gateways.paypal.orders[0]?.amount).toEqual({ currency_code: 'JPY', value: '20' });
    const payment = { orderId, method: 'paypal', reference: 'CAPYEN' };
    await ask('orders:tender', { ...payment, amount: 20 });
    for (const amount of [9.2, 10.2]) {
      await ask('paypal:refund', { captureId: 'CAPYEN', ...yen, amount, note: 'Cold' });
      // The second refund can allow for the first one's rounding only once that one is booked.
      await ask('orders:refund', { orderId, amount, method: 'paypal', reason: 'Cold' });
    }
    expect(gateways.paypal.refunds.map((refund) => refund?.value)).toEqual(['10', '10']);
  });

  // An approved order is not enough: the capture must be completed as well before the till may
  // count the money.
  it('does not confirm a pending capture', async () => {
    await ask('paypal:createOrder', await createBill());
    gateways.paypal.approve();
    gateways.paypal.options.captureStatus = 'PENDING';
    expect(await ask('paypal:capture', { providerOrderId: 'PP1' })).toMatchObject({
      ok: false,
      error: 'Payment status is PENDING; captured funds are not confirmed.',
    });
  });

  // Unencoded, the first id would climb out of the orders path and end at a refund. Encoding does
  // not change `..`, so that one has to be refused outright.
  it.each(['../../payments/captures/CAP1/refund?', '..'])(
    'keeps the id %s inside its path',
    async (id) => {
      expect((await ask('paypal:capture', { providerOrderId: id })).ok).toBe(false);
      // Only the token request and paths below the orders endpoint may remain.
      expect(
        gateways.requests.filter(({ path }) => !/^\/v1|^\/v2\/checkout\/orders\//.test(path)),
      ).toEqual([]);
    },
  );
});

describe('UPI', () => {
  const createQr = (amount: number) => ask('upi:createQr', { amount, reference: 'A1' });

  // Amounts go to the gateway in paise, so 100.1 rupees are 10,010. Of the payments of 6000 and
  // 4010, only the captured one counts at first, which makes 60 rupees.
  it('is paid once the captured payments reach the amount, even after closing', async () => {
    const { id, ...code } = await createQr(100.1);
    expect(code).toMatchObject({
      amount: 100.1,
      image: expect.stringMatching(/^data:image\/png;base64,/),
    });
    expect(gateways.razorpay.codes).toMatchObject([
      { payment_amount: 10_010, usage: 'single_use', fixed_amount: true, description: 'Bill A1' },
    ]);
    gateways.razorpay.pay(6000);
    gateways.razorpay.pay(4010, 'authorized');
    expect(await ask('upi:qrStatus', { id })).toMatchObject({
      state: 'waiting',
      amountReceived: 60,
    });
    // A code that closed as paid may list its payment late.
    const [code1] = gateways.razorpay.codes;
    // Taking the payment off the list and putting it back as captured imitates the late listing.
    // The result then names this second payment.
    const late = code1?.items.pop();
    expect(await ask('upi:qrStatus', { id })).toMatchObject({ state: 'waiting' });
    if (late) code1?.items.push({ ...late, status: 'captured' });
    expect(await ask('upi:qrStatus', { id })).toEqual({
      state: 'paid',
      amountReceived: 100.1,
      paymentId: 'pay_2',
      utr: 'UTR2',
      vpa: 'ana@bank',
    });
  });

  it('refuses bad input without a request', async () => {
    await expect(createQr(0.99)).rejects.toThrow('UPI payments start at ₹1.');
    await expect(ask('upi:qrStatus', { id: 'qr_1/close' })).rejects.toThrow(
      'not a Razorpay QR code',
    );
    // Closing a code with a bad id does not reject, but it must not send anything either.
    await ask('upi:closeQr', { id: '../refunds' });
    // In turn: no encryption, a host that merely ends in the right letters, a host that follows a
    // user name, and no URL at all.
    for (const url of [
      'http://rzp.io/i',
      'https://notrazorpay.com',
      'https://rzp.io@evil.test',
      'junk',
    ]) {
      await expect(ask('upi:openQrPage', { url })).rejects.toThrow('That is not a Razorpay link.');
    }
    // The setup before each test does not restore the currency, so a later test that creates a
    // code must set rupees first.
    await ask('settings:set', { currency: 'USD' });
    await expect(createQr(5)).rejects.toThrow('UPI only takes Indian rupees.');
    expect(gateways.requests).toEqual([]);
  });

  it('reports a rejected key and an unreachable gateway', async () => {
    await ask('upi:saveGateway', { ...UPI_KEYS, keySecret: 'wrong' });
    expect((await ask('upi:testGateway')).message).toContain('did not accept the API key');
    // `respond` is not called, so the gateway never handles this request.
    gateways.intercept = () => Promise.reject(new TypeError('fetch failed'));
    expect((await ask('upi:testGateway')).message).toContain('Could not reach Razorpay.');
  });
});
