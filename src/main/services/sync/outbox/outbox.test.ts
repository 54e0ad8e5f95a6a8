// Receipts posted to the shop's own endpoint.
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { selectAll, sell, stopSyncTimers } from '../../../../../test/linked-till';
import { ASHA, holdResponse, openBusiness, startVendor } from '../../../../../test/online';
import { openShop } from '../../../../../test/shop';
import { startTill, type TestTill } from '../../../../../test/till';
import { startVendorServer, type VendorServer } from '../../../../../tools/vendor-server';
import type { Reply, VendorRequest } from '../../../../../tools/vendor-server/http';
import { sql } from '../../../database/sql';
import { stopSync } from '../service';
import { retryUnanswered } from './drain';

/** Every request to it is intercepted, so it only lends its HTTP server. */
let endpoint: VendorServer;
let posts: VendorRequest[];
let till: TestTill;
let token: string;

function respondWith(reply: Reply): void {
  endpoint.intercept = (request) => {
    if (request.path !== '/api/receipts') return {};
    posts.push(request);
    return reply;
  };
}

const turnOn = () =>
  till.ask(
    'settings:set',
    { cloudSyncEnabled: 1, cloudSyncUrl: `${endpoint.url}/api/`, syncApiKey: 'k-1' },
    token,
  );
const drain = () => till.ask('sync:now', null, token);
const status = () => till.ask('sync:status');

beforeEach(async () => {
  posts = [];
  endpoint = await startVendorServer();
  respondWith({});
  till = await startTill();
  stopSyncTimers();
  token = (await openShop(till)).admin;
  await turnOn();
});
afterEach(async () => {
  await till.stop();
  await endpoint.stop();
});

it('posts a bill with its keys, and moves the last sync time only then', async () => {
  await drain();
  expect(await status()).toMatchObject({ enabled: true, lastSyncAt: null });
  const { id } = await sell(till, token);
  const [queued] = selectAll('sync_outbox');
  respondWith({ body: { revision: 7 } });
  expect(await drain()).toEqual({ sent: 1, failed: 0 });
  expect(posts).toMatchObject([
    {
      headers: { authorization: 'Bearer k-1', 'idempotency-key': queued?.id },
      body: { entity: 'order', entityId: id, op: 'upsert', data: { id, status: 'paid' } },
    },
  ]);
  expect(selectAll('orders')).toMatchObject([{ sync_state: 'synced', sync_base_revision: 7 }]);
  expect(await status()).toMatchObject({
    pending: 0,
    online: true,
    lastSyncAt: expect.any(Number),
  });
});

it.each([
  [404, 1, 'HTTP 404: No', 'failed', 0],
  [429, 12, 'HTTP 429', 'pending', 1],
  [503, 12, 'HTTP 503', 'pending', 1],
])(
  'gives up on HTTP %i after %i attempts, and retries what was not refused for good',
  async (code, attempts, error, state, retries) => {
    await sell(till, token);
    respondWith({ status: code, body: 'No' });
    for (let tick = 0; tick < 14; tick++) await drain();
    expect(posts).toHaveLength(attempts);
    expect(selectAll('sync_outbox')).toMatchObject([{ last_error: error }]);
    expect(selectAll('orders')).toMatchObject([{ sync_state: state }]);
    expect(await status()).toMatchObject({ pending: 0, failed: 1, lastSyncAt: null });

    for (let tick = 0; tick < 2; tick++) {
      retryUnanswered();
      for (let drains = 0; drains < 2; drains++) await drain();
    }
    expect(posts).toHaveLength(attempts + 2 * retries);
    expect(await status()).toMatchObject({ pending: 0, failed: 1 });

    respondWith({});
    expect(await till.ask('sync:retryFailed', null, token)).toEqual({ sent: 1, failed: 0 });
    expect(await status()).toMatchObject({ failed: 0, lastError: null });
  },
);

it('counts no attempt while offline', async () => {
  await sell(till, token);
  await endpoint.stop();
  expect(await drain()).toEqual({ sent: 0, failed: 0 });
  expect(selectAll('sync_outbox')).toMatchObject([{ attempts: 0 }]);
  expect((await status()).lastError).toBe('No internet connection — receipts are queued locally.');
});

it('keeps a refund queued that is made while the paid bill is being posted', async () => {
  const { id } = await sell(till, token);
  const held = holdResponse(endpoint, '/api/receipts');
  const running = drain();
  await held.reached;
  expect(await drain()).toEqual({ sent: 0, failed: 0 });
  await till.ask('orders:refund', { orderId: id, amount: 5, reason: 'Cold' }, token);
  held.release();
  await running;
  expect(selectAll('sync_outbox')).toMatchObject([
    { attempts: 0, payload: expect.stringContaining('refunded') },
  ]);
  expect(selectAll('orders')).toMatchObject([{ sync_state: 'pending' }]);
});

it('re-queues every bill, 25 at a time and behind new sales, while the endpoint accepts them', async () => {
  for (let n = 0; n < 60; n++) await sell(till, token);
  // As live sync leaves them while there is no endpoint.
  sql('DELETE FROM sync_outbox').run();
  sql(`UPDATE orders SET sync_state = 'synced'`).run();
  expect(await till.ask('sync:requeue', null, token)).toBe(60);
  expect((await status()).pending).toBe(60);
  expect(await drain()).toEqual({ sent: 25, failed: 0 });
  const { id } = await sell(till, token);
  expect((await status()).pending).toBe(36);
  respondWith({ status: 400 });
  expect(await drain(), 'one bill that is refused holds up no others').toEqual({
    sent: 0,
    failed: 1,
  });
  expect(posts.at(-1)?.body).toMatchObject({ entityId: id });

  for (let drains = 0; drains < 3; drains++) await drain();
  expect(await status()).toMatchObject({ pending: 10, failed: 26 });
  respondWith({});
  await till.ask('sync:retryFailed', null, token);
  expect(await drain()).toEqual({ sent: 1, failed: 0 });
  expect(await drain()).toEqual({ sent: 10, failed: 0 });
  expect(await drain()).toEqual({ sent: 0, failed: 0 });
  expect(await status()).toMatchObject({ pending: 0, failed: 0 });
  expect(new Set(posts.map(({ body }) => body.entityId)).size).toBe(61);
});

it('sends by itself to both the endpoint and the vendor server', async () => {
  const vendor = await startVendor();
  try {
    await till.stop();
    till = await startTill();
    await till.ask('account:signup', ASHA);
    ({ token } = await openBusiness(till, 'Corner Pantry'));
    await turnOn();
    await sell(till, token);
    await vi.waitFor(
      () =>
        expect([posts.length, vendor.db.all('SELECT 1 FROM live_records').length]).toEqual([1, 1]),
      { timeout: 60_000 },
    );
  } finally {
    await vendor.stop();
  }
});

it('abandons a hanging post at quit without counting an attempt', async () => {
  await sell(till, token);
  const held = holdResponse(endpoint, '/api/receipts');
  const running = drain();
  await held.reached;
  stopSync();
  expect(await running).toEqual({ sent: 0, failed: 0 });
  expect(selectAll('sync_outbox')).toMatchObject([{ attempts: 0 }]);
});

it('explains the result of an endpoint test', async () => {
  const cases: [patch: object, status: number, result: object][] = [
    [{}, 404, { ok: true, message: 'Endpoint saved and reachable.' }],
    [{}, 401, { ok: false, message: 'The endpoint rejected your API key.' }],
    [{}, 500, { ok: false, message: 'The endpoint is having a problem.' }],
    [
      { cloudSyncEnabled: 0 },
      200,
      { ok: true, detail: expect.stringContaining('Turn on the switch') },
    ],
    [
      { cloudSyncUrl: 'http://127.0.0.1:1' },
      200,
      { message: 'Saved, but the endpoint did not respond.' },
    ],
    [{ cloudSyncUrl: 'file:///etc' }, 200, { message: 'That endpoint address is not valid.' }],
    [{ cloudSyncUrl: ' ' }, 200, { message: 'There is no endpoint to test.' }],
  ];
  for (const [patch, code, result] of cases) {
    endpoint.intercept = () => ({ status: code });
    await till.ask('settings:set', patch, token);
    expect(await till.ask('sync:test', null, token)).toMatchObject(result);
  }
});
