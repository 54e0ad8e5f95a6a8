import { afterEach, beforeEach, expect, it } from 'vitest';
import { openShop } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { sql } from '../../database/sql';

let till: TestTill;

beforeEach(async () => {
  till = await startTill();
});
afterEach(() => till.stop());

it('deletes all sales but keeps the catalogue, people and settings', async () => {
  const { admin } = await openShop(till, { businessType: 'restaurant', seedDemo: true });
  const shop = async () => ({
    products: await till.ask('catalog:products', null, admin),
    categories: await till.ask('catalog:categories', null, admin),
    staff: (await till.ask('staff:list', null, admin)).map(({ name }) => name),
    settings: await till.ask('settings:get', null, admin),
    customers: await till.ask('customers:search', { query: '' }, admin),
  });
  const [table, merged] = await till.ask('tables:list', null, admin);
  sql(`INSERT INTO table_sessions (id, table_id, opened_at) VALUES ('cover', ?, 1)`).run(table?.id);
  sql(`UPDATE tables SET status = 'occupied', merged_into = ? WHERE id = ?`).run(
    table?.id,
    merged?.id,
  );
  await till.ask('customers:create', { name: 'Ana', phone: null }, admin);
  const snack = (await till.ask('catalog:products', { search: 'SNA-001' }, admin)).items[0];
  const order = await till.ask(
    'orders:save',
    {
      businessType: 'restaurant',
      mode: 'dine_in',
      tableSessionId: 'cover',
      lines: [{ productId: snack?.id, name: 'Avocado Toast', qty: 2, unitPrice: 4 }],
    },
    admin,
  );
  sql(
    `INSERT INTO kitchen_tickets (order_id, state, content_hash, updated_at)
       VALUES (?, 'queued', '', 1)`,
  ).run(order.id);
  await till.ask('orders:tender', { orderId: order.id, method: 'cash', amount: 50 }, admin);
  const returned = { productId: snack?.id ?? '', qty: 1, reason: 'Expired' };
  await till.ask('returns:record', returned, admin);
  const before = await shop();
  expect(before.products.items.find(({ id }) => id === snack?.id)?.stockQty).toBe(22);

  await till.ask('setup:resetTransactions', null, admin);

  const left = [
    'payments',
    'order_items',
    'kitchen_tickets',
    'orders',
    'table_sessions',
    'sync_outbox',
    'inventory_moves',
    'product_returns',
  ].filter((name) => sql(`SELECT 1 FROM ${name}`).get());
  expect(left).toEqual([]);
  expect(await shop()).toEqual(before);
  const tables = await till.ask('tables:list', null, admin);
  expect(tables).toHaveLength(24);
  expect(tables.filter((one) => one.status !== 'available' || one.mergedInto)).toEqual([]);
});

it('does not free a room that has an open cleaning task or a booking', async () => {
  const { admin } = await openShop(till, { businessType: 'hotel', seedDemo: true });
  const rooms = (await till.ask('tables:list', null, admin)).slice(0, 3);
  for (const { id, code } of rooms) {
    const cover = await till.ask('tables:seat', { tableId: id, guests: 1 }, admin);
    if (code !== '103') await till.ask('tables:close', { sessionId: cover.id }, admin);
  }
  sql(`UPDATE housekeeping_tasks SET status = 'completed' WHERE table_id = ?`).run(rooms[1]?.id);
  await till.ask('tables:book', { tableId: String(rooms[1]?.id), name: 'Lena' }, admin);

  await till.ask('setup:resetTransactions', null, admin);

  const after = (await till.ask('tables:list', null, admin)).slice(0, 3);
  expect(after.map(({ status }) => status)).toEqual(['needs_bussing', 'reserved', 'available']);
});
