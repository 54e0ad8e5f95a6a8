// The pulse with its password resets and bill design, and the receipts push.
import { afterEach, beforeEach, expect, it } from 'vitest';
import {
  type LinkedTill,
  saveTicket,
  selectAll,
  sell,
  startLinkedTill,
} from '../../../../../test/linked-till';
import { ASHA, holdResponse, openBusiness } from '../../../../../test/online';
import { getShopDocument } from '../../../../../tools/vendor-server/services/pulse';
import { hashSecret, verifySecret } from '../../core/credentials';
import { deviceId } from '../../core/outbox';
import { syncBillDesign } from './bill-design';
import { pulse } from './pulse';
import { pushReceipts } from './receipts';

let shop: LinkedTill;
beforeEach(async () => {
  shop = await startLinkedTill();
});
afterEach(() => shop.stop());

const onServer = (name: Parameters<typeof getShopDocument>[2]) =>
  getShopDocument(shop.server.db, shop.shopId, name);
const hire = (name: string, pin: string, role: 'cashier' | 'manager') =>
  shop.till.ask('staff:create', { name, pin, role }, shop.token);

it("reports the shop's day and staff, and its settings only when they changed here", async () => {
  await hire('Zoe', '2222', 'manager');
  await shop.till.ask(
    'catalog:saveProduct',
    { name: 'Jam', price: 1, stockQty: 2, lowStock: 3 },
    shop.token,
  );
  await sell(shop.till, shop.token);
  await saveTicket(shop.till, shop.token);
  expect(await pulse()).toEqual({ ok: true, applied: 0 });
  expect(onServer(`pulse/${deviceId()}`)).toMatchObject({
    snapshot: {
      today: { orders: 1, sales: 10 },
      openTickets: 1,
      staff: 2,
      lowStock: { count: 1, items: [{ name: 'Jam', stock: 2, low: 3 }] },
    },
    accounts: [{ name: 'Zoe', active: true, hasPassword: false, locked: false }, { role: 'owner' }],
  });
  expect(onServer('settings')).toMatchObject({ storeName: 'Corner Pantry' });

  await shop.post('/v1/pulse', { settings: { storeName: 'Renamed elsewhere' } });
  await pulse();
  expect(onServer('settings')).toEqual({ storeName: 'Renamed elsewhere' });
});

it('applies each password reset once and reports every outcome', async () => {
  const { id: userId } = await hire('Sam', '2222', 'cashier');
  const reset = { userId, ...hashSecret('new password') };
  const resets = [
    { ...reset, id: 'short', hash: 'ab' },
    { ...reset, id: 'nobody', userId: 'gone' },
    { ...reset, id: 'no-email' },
    { ...reset, id: 'taken', email: ASHA.email.toUpperCase() },
    { ...reset, id: 'good', email: ' Sam@Shop.test ' },
  ];
  const bodies: object[] = [];
  shop.server.intercept = ({ path, body }) =>
    path === '/v1/pulse' && bodies.push(body) ? { body: { resets } } : undefined;
  expect(await pulse()).toEqual({ ok: true, applied: 1 });
  expect(bodies[1]).toMatchObject({
    outcomes: [
      { ok: false, error: 'The reset arrived incomplete.' },
      { ok: false, error: 'That account no longer exists on this till.' },
      { ok: false, error: expect.stringContaining('has no email to sign in with') },
      { ok: false, error: expect.stringContaining('already signs in with that email') },
      { id: 'good', ok: true },
    ],
  });
  const [sam] = selectAll(`users WHERE email = 'sam@shop.test'`);
  expect(verifySecret('new password', String(sam?.password_hash), String(sam?.password_salt))).toBe(
    true,
  );
  await pulse();
  expect(selectAll(`audit_log WHERE action = 'staff.password_reset_by_vendor'`)).toHaveLength(1);
});

it('writes nothing after a business switch', async () => {
  const held = holdResponse(shop.server, '/v1/pulse');
  const running = pulse();
  await held.reached;
  await openBusiness(shop.till, 'Other Shop');
  held.release();
  expect(await running).toEqual({
    ok: false,
    applied: 0,
    error: 'Business changed during the server pulse.',
  });
});

it('overwrites the shared bill design with one saved here, and otherwise follows it', async () => {
  const PATH = '/v1/shop/bill-design';
  const save = (paper: 'thermal58' | 'a4') =>
    shop.till.ask('print:saveTemplate', { template: { paper } }, shop.token);
  const paper = async () => (await shop.till.ask('print:template', null, shop.token)).paper;
  await save('thermal58');
  const held = holdResponse(shop.server, PATH);
  const running = syncBillDesign();
  await held.reached;
  await save('a4');
  held.release();
  await running;
  await pulse();
  expect([await paper(), onServer('bill-design')?.paper]).toEqual(['a4', 'a4']);

  await shop.post(PATH, { template: { paper: 'thermal80' }, overwrite: true });
  await pulse();
  expect(await paper()).toBe('thermal80');
});

it('pushes finished bills in batches, and again when one is refunded during its upload', async () => {
  const { id } = await sell(shop.till, shop.token);
  for (let n = 0; n < 50; n++) await sell(shop.till, shop.token);
  await saveTicket(shop.till, shop.token);
  shop.server.intercept = () => ({ status: 503 });
  expect(await pushReceipts()).toEqual({ sent: 0, error: 'HTTP 503' });

  const held = holdResponse(shop.server, '/v1/receipts');
  const running = pushReceipts();
  await held.reached;
  await shop.till.ask('orders:refund', { orderId: id, amount: 5, reason: 'Cold' }, shop.token);
  held.release();
  expect(await running).toEqual({ sent: 52 });
  expect(
    shop.server.db.all(`SELECT id FROM receipts WHERE json ->> 'status' = 'refunded'`),
  ).toEqual([{ id }]);
  expect(await pushReceipts()).toEqual({ sent: 0 });
});
