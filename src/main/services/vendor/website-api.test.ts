// The website's keys, and claiming and paying its orders, against the practice server.
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { ASHA, openBusiness, startOnlineTill } from '../../../../test/online';
import { startPrinter } from '../../../../test/printer';
import type { TestTill } from '../../../../test/till';
import { placeWebsiteOrder } from '../../../../test/website';
import type { VendorServer } from '../../../../tools/vendor-server';
import { serverRequest } from './requests';

let server: VendorServer;
let till: TestTill;
let token: string;
let secret: string | undefined;

/**
 * Reads `token` at each call, so it uses the one that `beforeEach` assigned for the current test.
 */
const ask: TestTill['ask'] = (route, payload) => till.ask(route, payload, token);
/**
 * Syncs before every read, so polling this repeats both steps until the order has reached the
 * till.
 */
const syncedOrder = (id: string) => ask('live:sync').then(() => ask('orders:get', { id }));

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  ({ server, till } = await startOnlineTill());
  await till.ask('account:signup', ASHA);
  ({ token } = await openBusiness(till, 'Shine Wash', 'carwash'));
  ({ secret } = await ask('settings:createApiSecret'));
});

afterEach(async () => {
  await till.stop();
  await server.stop();
});

it('shows a secret once, and honours a key’s scopes, replacement and removal', async () => {
  const place = (key?: string, changes = {}) => placeWebsiteOrder(server, key, changes);
  const status = await ask('settings:apiAccess');
  expect(JSON.stringify(status)).not.toContain(secret);
  const keyId = status.keys?.[0]?.id ?? '';

  const { secret: next, keys } = await ask('settings:replaceApiKey', { keyId });
  // Replacing keeps the old key in the list with an expiry time and adds the new one, recognisable
  // by the last four characters of its secret.
  expect(keys).toMatchObject([{ expiresAt: expect.any(Number) }, { hint: next?.slice(-4) }]);
  // The old secret still works at this point. Both calls send the same booking, so they must
  // return the same order id.
  expect(await place(secret), 'the same booking is one order').toBe(await place(next));
  await ask('settings:revokeApiKey', { keyId });
  await expect(place(secret)).rejects.toThrow('not valid');

  const input = { label: 'Kiosk', scopes: ['orders:write'], branches: [] };
  const { secret: limited } = await ask('settings:createApiKey', input);
  // The default booking includes a payment, which this key's scopes do not cover. The next line
  // sends none, and the same key is accepted.
  await expect(place(limited)).rejects.toThrow('payments:write');
  await place(limited, { externalId: 'BK-2', payments: [] });
  // The booking's total is 80, so a payment of 99 is refused.
  const overpaid = { externalId: 'BK-3', payments: [{ method: 'card', amount: 99 }] };
  await expect(place(next, overpaid)).rejects.toThrow('more than the total');
  // Six placements were sent above and three of them succeeded, which matches the count.
  expect(await ask('settings:apiAccess')).toMatchObject({ usage: { requests: 3 } });
});

it('prints an order’s A4 invoice, or its ordinary bill on a roll', async () => {
  const printer = await startPrinter();
  onTestFinished(printer.stop);
  const orderId = await placeWebsiteOrder(server, secret);
  await expect.poll(() => syncedOrder(orderId)).toBeTruthy();
  const printOn = async (paper: 'a4' | 'thermal58') => {
    await ask('print:saveTemplate', { template: { preset: 'slip', paper } });
    expect(await ask('print:receipt', { orderId })).toEqual({ ok: true });
    return printer.nextPrintout();
  };
  expect(await printOn('a4')).toMatchObject({ text: expect.stringContaining('INV-WEB-0001') });
  const bill = await printOn('thermal58');
  // A precision of 0 allows a difference of less than 0.5 from 58.
  expect(bill.width).toBeCloseTo(58, 0);
  expect(bill.textRight).toBeLessThan(58);
  // The `s` flag lets `.` cross line breaks, so this also checks that the wash and its price come
  // before the card payment.
  expect(bill.text).toMatch(/Full wash.*80\.00.*CARD · ch_1 · Website.*30\.00/s);
});

it('lets one till at a time claim an order, and none once it is paid', async () => {
  const id = await placeWebsiteOrder(server, secret);
  await expect.poll(() => syncedOrder(id)).toMatchObject({ status: 'held', total: 80, paid: 30 });
  // Sent with this till's own shop key but another terminal id, so the server sees a second till
  // of the same business.
  const otherTill = (action: string, branchId = 'primary') =>
    serverRequest(`/v1/api-access/orders/${action}`, {
      orderId: id,
      terminal: 'other',
      terminalName: 'Bay 2',
      branchId,
    });

  await expect(otherTill('claim', 'north')).rejects.toThrow('another branch');
  await otherTill('claim');
  // Releasing from this till must not free a claim that the other till holds, as the next line
  // confirms.
  await ask('orders:releaseOnline', { id });
  await expect(ask('orders:claimOnline', { id })).rejects.toThrow('Another till (Bay 2)');
  await otherTill('release');
  await ask('orders:claimOnline', { id });
  // Claiming again from the till that already holds the order succeeds.
  await ask('orders:claimOnline', { id });
  await expect(otherTill('claim')).rejects.toThrow('Another till');

  await ask('orders:resume', { id });
  // Of the 80 due, 30 was paid on the website, leaving 50; 60 in cash therefore gives 10 in
  // change.
  expect(await ask('orders:tender', { orderId: id, method: 'cash', amount: 60 })).toMatchObject({
    fullyPaid: true,
    change: 10,
  });
  // `invoke` returns the failure as a value instead of throwing, so the poll can repeat until the
  // settled message appears.
  const claim = () => syncedOrder(id).then(() => till.invoke('orders:claimOnline', { id }, token));
  await expect.poll(claim).toMatchObject({ error: 'This order has already been settled.' });
});
