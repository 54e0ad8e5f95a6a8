// Live sync between a real till and the practice server. The other till's writes are put on the server.
import { CONFLICTS_NEED_REVIEW, type LiveRow } from '@shared/routes/live';
import { afterEach, beforeEach, expect, it } from 'vitest';
import {
  type LinkedTill,
  saveTicket,
  selectAll,
  sell,
  startLinkedTill,
} from '../../../../../test/linked-till';
import { ASHA, holdResponse, OWNER_PIN, openBusiness } from '../../../../../test/online';
import { signIn } from '../../../../../test/shop';
import { getLiveRecord, putLiveRecord } from '../../../../../tools/vendor-server/services/live';
import { RESTORED_KEY } from '../../../database/backup-copy';
import { sql, transaction } from '../../../database/sql';
import { getDb } from '../../../database/store';
import { RESTORED_SHOP_KEY, writeStored } from '../../core/settings';
import type { Change, LiveSyncRequest } from './wire';

let shop: LinkedTill;
beforeEach(async () => {
  shop = await startLinkedTill();
});
afterEach(() => shop.stop());

const PATH = '/v1/sync/live';
const sync = () => shop.till.ask('live:sync', null, shop.token);
const status = () => shop.till.ask('live:status', null, shop.token);
const getOrder = (id: string) => shop.till.ask('orders:get', { id }, shop.token);
const onServer = (id: string) => getLiveRecord(shop.server.db, shop.shopId, 'orders', id) as Change;
const put = (record: Omit<Change, 'revision'>) =>
  putLiveRecord(shop.server.db, shop.shopId, record);

/** Another till changes the order's own row. */
function editElsewhere(id: string, changes: LiveRow): void {
  const { rows } = onServer(id);
  put({ entity: 'orders', id, rows: { ...rows, orders: [{ ...rows.orders?.[0], ...changes }] } });
}

const orderRecord = (id: string, columns: LiveRow = {}, lines: unknown[] = []) => ({
  entity: 'orders' as const,
  id,
  revision: 50,
  rows: {
    orders: [
      {
        id,
        order_no: id,
        business_type: 'retail',
        mode: 'retail',
        user_id: 'u',
        status: 'paid',
        created_at: 1,
        ...columns,
      },
    ],
    order_items: lines as LiveRow[],
    payments: [],
    kitchen_tickets: [],
  },
});

function addCustomers(count: number, name = 'Ann'): void {
  const insert = sql('INSERT INTO customers (id, name, created_at) VALUES (?, ?, 1)');
  transaction(() => {
    for (let n = 0; n < count; n++) insert.run(crypto.randomUUID(), name);
  });
}

function recordRequests(): LiveSyncRequest[] {
  const requests: LiveSyncRequest[] = [];
  shop.server.intercept = ({ body }) => void requests.push(body as never);
  return requests;
}

it('sends a backlog in batches, parents first, and clears the receipts that it carried', async () => {
  const order = await sell(shop.till, shop.token);
  addCustomers(520);
  const requests = recordRequests();
  expect(await Promise.all([sync(), sync()])).toEqual(Array(2).fill({ sent: 500, failed: 0 }));
  expect(selectAll('sync_outbox')).toHaveLength(1);
  expect(await sync()).toEqual({ sent: 21, failed: 0 });
  expect(requests.map(({ changes }) => changes.length)).toEqual([100, 100, 100, 100, 100, 21]);
  expect(requests[5]?.changes.at(-1)?.id).toBe(order.id);
  expect(selectAll('sync_outbox')).toEqual([]);
  expect(await getOrder(order.id)).toMatchObject({ syncState: 'synced', revision: order.revision });
});

it('limits a batch by size and stops at a record that is too large', async () => {
  addCustomers(2, 'x'.repeat(5 * 1024 * 1024));
  expect([await sync(), await sync()]).toEqual(Array(2).fill({ sent: 1, failed: 0 }));
  addCustomers(1, 'x'.repeat(13 * 1024 * 1024));
  expect(await sync()).toEqual({ sent: 0, failed: 1 });
  expect((await status()).lastError).toContain('A live record exceeds 12 MB.');
});

it('repeats an unanswered batch unchanged, then sends what changed meanwhile', async () => {
  const { id } = await saveTicket(shop.till, shop.token);
  shop.server.intercept = async ({ body }) => {
    shop.server.intercept = null;
    await shop.post(PATH, body);
    return { status: 502, body: 'Bad gateway' };
  };
  expect(await sync()).toEqual({ sent: 0, failed: 1 });
  expect(await status()).toMatchObject({
    lastError: 'Live sync HTTP 502: Bad gateway',
    lastSuccess: null,
  });

  await shop.till.ask('orders:hold', { id }, shop.token);
  await sync();
  expect(await status()).toMatchObject({ pending: 1, conflicts: 0, lastError: null });
  expect(onServer(id).rows.orders).toMatchObject([{ status: 'open' }]);
  await sync();
  expect(onServer(id)).toMatchObject({ revision: 2, rows: { orders: [{ status: 'held' }] } });
});

it('knows how a discount was given after another till has lowered it or dropped its line', async () => {
  const { id } = await saveTicket(shop.till, shop.token);
  const line = { lineId: 'n', productId: 'stay:nights', name: 'Room', qty: 5, unitPrice: 10 };
  const save = (discount: number) =>
    shop.till.ask(
      'orders:save',
      { id, businessType: 'retail', mode: 'retail', lines: [{ ...line, discount }] },
      shop.token,
    );
  await save(10);
  await sync();
  const { rows } = onServer(id);
  const linesElsewhere = async (...lines: LiveRow[]) => {
    const order_items = lines.map((changes) => ({ ...rows.order_items?.[0], ...changes }));
    put({ entity: 'orders', id, rows: { ...rows, order_items } });
    await sync();
    return (await getOrder(id))?.items[0];
  };
  const lowered = { qty: 2, discount: 4, line_total: 16 };
  const asGiven = { discount: 4, discountGiven: 10, discountOn: 50 };
  expect(await linesElsewhere(lowered)).toMatchObject(asGiven);
  expect(await linesElsewhere()).toBeUndefined();
  expect(await linesElsewhere(lowered)).toMatchObject(asGiven);
  const changed = await linesElsewhere({ qty: 2, discount: 5, line_total: 15 });
  expect(changed).toMatchObject({ discount: 5, discountGiven: 5, discountOn: 20 });
});

it("keeps a line's warranty when another till changes the bill, and doesn't echo the change", async () => {
  const warranty = { kind: 'warranty', qty: 2, unit: 'year' } as const;
  const product = await shop.till.ask(
    'catalog:saveProduct',
    { name: 'Kettle', price: 10, warranty },
    shop.token,
  );
  const { id } = await sell(shop.till, shop.token, { productId: product.id });
  await sync();
  editElsewhere(id, { note: 'Gift' });
  await sync();
  expect(await getOrder(id)).toMatchObject({ note: 'Gift', items: [{ warranty }] });
  expect((await status()).pending).toBe(0);
});

it("stores another till's bill of the same number without changing the number for anyone else", async () => {
  const { orderNo } = await sell(shop.till, shop.token);
  put(orderRecord('theirs', { order_no: orderNo, total: 5, paid: 5 }));
  await sync();
  expect((await getOrder('theirs'))?.orderNo).toBe(`${orderNo}-theirs`);
  expect((await shop.till.ask('orders:list', { search: orderNo }, shop.token)).total).toBe(2);
  const reprint = await shop.till.ask('print:preview', { orderId: 'theirs' }, shop.token);
  expect([reprint.includes(orderNo), reprint.includes('theirs')]).toEqual([true, false]);

  await shop.till.ask(
    'orders:refund',
    { orderId: 'theirs', amount: 5, reason: 'Cold' },
    shop.token,
  );
  await sync();
  expect(onServer('theirs').rows.orders).toMatchObject([{ order_no: orderNo, status: 'refunded' }]);
  expect(await status()).toMatchObject({ pending: 0, conflicts: 0 });
});

it('leaves a block of receipt numbers that another till had chosen before', async () => {
  writeStored(RESTORED_SHOP_KEY, shop.shopId);
  const next = async () => (await saveTicket(shop.till, shop.token)).orderNo;
  const first = await next();
  const block = first.slice(0, -3);
  const arrive = async (id: string, created_at: number) => {
    put(orderRecord(id, { order_no: `${block}500`, created_at }));
    await sync();
  };
  await arrive('later', Date.now() + 60_000);
  expect(await next()).toBe(`${block}501`);
  await arrive('earlier', Date.now() - 60_000);
  expect(await next()).not.toContain(block);
});

it('takes records whose parents are missing, and removes an order with its queued invoice', async () => {
  const session = { id: 'cover', table_id: 'later', opened_at: 1, server_id: 'stranger' };
  put({ entity: 'table_sessions', id: 'cover', rows: { table_sessions: [session] } });
  const order = orderRecord('bill', { customer_id: 'later' }, [
    { id: 'line', order_id: 'bill', name: 'Tea' },
  ]);
  put(order);
  await sync();
  expect(selectAll('table_sessions')).toMatchObject([{ table_id: 'later', server_id: null }]);
  expect(getDb().pragma('foreign_keys', { simple: true })).toBe(1);

  sql(
    `INSERT INTO invoice_outbox (order_id, recipient, status, created_at) VALUES ('bill', 'a@b.c', 'sent', 1)`,
  ).run();
  put({ ...order, rows: { ...order.rows, orders: [], order_items: [] } });
  await sync();
  expect(['orders', 'order_items', 'invoice_outbox'].flatMap(selectAll)).toEqual([]);
});

async function checkIn() {
  const { till, token } = shop;
  await till.ask('tables:save', { id: 'room', code: '101', name: 'Room', rate: 100 }, token);
  const { session, orderId } = await till.ask(
    'stay:checkIn',
    { tableId: 'room', guests: 1 },
    token,
  );
  const billAgain = async () =>
    (await till.ask('stay:sync', { sessionId: session.id }, token)).orderId ?? '';
  return { billId: orderId ?? '', billAgain };
}

it('sends a stay that is billed again after a void, under the id that any till would give it', async () => {
  const { billId, billAgain } = await checkIn();
  await shop.till.ask('orders:void', { id: billId, reason: 'Mistake' }, shop.token);
  const second = await billAgain();
  expect(await sync()).toMatchObject({ failed: 0 });
  expect(onServer(second).rows.order_items).toHaveLength(1);

  sql('DELETE FROM orders WHERE id = ?').run(second);
  expect(await billAgain()).toBe(second);
});

it("takes a bill on which another till put the same stay's charges, without an echo", async () => {
  const { billId } = await checkIn();
  await sync();
  const line: LiveRow = { ...onServer(billId).rows.order_items?.[0], order_id: 'other' };
  put(orderRecord('other', { status: 'open' }, [line]));
  expect(await sync()).toEqual({ sent: 0, failed: 0 });
  expect(selectAll('order_items')).toHaveLength(2);

  await shop.till.ask('orders:void', { id: 'other', reason: 'Billed twice' }, shop.token);
  expect(await sync()).toEqual({ sent: 1, failed: 0 });
  expect(onServer('other').rows.order_items).toMatchObject([{ id: line.id }]);
});

it('brings the server up to date before it mails an invoice', async () => {
  const { id } = await sell(shop.till, shop.token);
  await shop.till.ask('orders:emailInvoice', { orderId: id, to: 'ann@example.com' }, shop.token);
  expect(onServer(id)?.rows.payments).toHaveLength(1);
});

it('frees a table whose guests were moved here and left elsewhere, and keeps one taken that has guests', async () => {
  const { till, token } = shop;
  for (const id of ['one', 'two', 'three']) await till.ask('tables:save', { id, code: id }, token);
  const { id: coverId } = await till.ask('tables:seat', { tableId: 'one', guests: 2 }, token);
  await sync();

  const change = (entity: 'tables' | 'table_sessions', id: string, columns: LiveRow) => {
    const { rows } = getLiveRecord(shop.server.db, shop.shopId, entity, id) as Change;
    put({ entity, id, rows: { [entity]: [{ ...rows[entity]?.[0], ...columns }] } });
  };
  change('table_sessions', coverId, { status: 'closed', closed_at: 5 });
  change('tables', 'one', { status: 'needs_bussing' });
  change('tables', 'three', { status: 'reserved', booking_name: 'Lena' });
  await till.ask('tables:transfer', { sessionId: coverId, toTableId: 'two' }, token);
  const { id: laterId } = await till.ask('tables:seat', { tableId: 'three', guests: 2 }, token);
  await sync();
  await sync();
  expect(await status()).toMatchObject({ pending: 0, conflicts: 0 });
  const tables = (await till.ask('tables:list', null, token)).map((table) => [
    table.id,
    table.status,
    table.booking?.name,
  ]);
  expect(tables).toEqual([
    ['one', 'needs_bussing', undefined],
    ['three', 'occupied', 'Lena'],
    ['two', 'needs_bussing', undefined],
  ]);
  const onFloor = (id: string) =>
    getLiveRecord(shop.server.db, shop.shopId, 'tables', id)?.rows.tables;
  expect(onFloor('two')).toMatchObject([{ status: 'needs_bussing' }]);

  // Another till cleared the table before it heard of the new guests.
  change('tables', 'three', { status: 'available' });
  await sync();
  await sync();
  expect(onFloor('three')).toMatchObject([{ status: 'occupied' }]);

  // It had moved them before, and has heard of the table's new status since.
  change('table_sessions', laterId, { table_id: 'one' });
  await sync();
  await sync();
  expect(onFloor('three')).toMatchObject([{ status: 'needs_bussing' }]);
});

it('keeps a room dirty that was cleaned here after its next guests had left elsewhere', async () => {
  await shop.till.ask('tables:save', { id: 'room', code: '101' }, shop.token);
  sql(`UPDATE tables SET status = 'needs_bussing', cleaning_cycle = 'first'`).run();
  await sync();
  const { rows } = getLiveRecord(shop.server.db, shop.shopId, 'tables', 'room') as Change;
  const tables = [{ ...rows.tables?.[0], cleaning_cycle: 'next' }];
  put({ entity: 'tables', id: 'room', rows: { tables } });
  sql(`UPDATE tables SET status = 'available', cleaning_cycle = NULL`).run();
  // Its task can come later than the room.
  await sync();
  const task = { id: 'hk-next', table_id: 'room', status: 'pending', kind: 'turnover', version: 1 };
  const housekeeping_tasks = [
    {
      ...task,
      branch_id: 'primary',
      priority: 'normal',
      note: '',
      checklist: '{}',
      created_at: 1,
      updated_at: 1,
    },
  ];
  put({
    entity: 'housekeeping_tasks',
    id: task.id,
    rows: { housekeeping_tasks, housekeeping_events: [] },
  });
  await sync();
  expect(selectAll('tables')).toMatchObject([{ status: 'needs_bussing', cleaning_cycle: 'next' }]);
});

/** The open conflict as a manager sees it. */
async function seenConflict() {
  const [conflict] = await shop.till.ask('live:conflicts', null, shop.token);
  const { entity = '', id = '', generation = 0, remote } = conflict ?? {};
  return { entity, id, generation, revision: remote?.revision ?? 0 };
}
const takeShared = async (seen?: Awaited<ReturnType<typeof seenConflict>>) =>
  shop.till.ask('live:useShared', seen ?? (await seenConflict()), shop.token);

it('pauses uploads during a conflict, until a manager takes the shared copy that they saw', async () => {
  const { id } = await saveTicket(shop.till, shop.token);
  await sync();
  editElsewhere(id, { note: 'First' });
  sql(`UPDATE orders SET note = 'Ours'`).run();
  await shop.till.ask('orders:tender', { orderId: id, method: 'cash', amount: 4 }, shop.token);
  await sync();
  expect((await status()).lastError).toBe('Conflicting edits need review in Shared activity.');
  let seen = await seenConflict();
  addCustomers(1);
  editElsewhere(id, { note: 'Second' });
  expect(await sync()).toEqual({ sent: 0, failed: 0 });
  await expect(takeShared(seen)).rejects.toThrow(
    'This conflict has changed. Refresh before reviewing it.',
  );
  seen = await seenConflict();
  await shop.till.ask('orders:hold', { id }, shop.token);
  await expect(takeShared(seen)).rejects.toThrow('This conflict has changed.');
  expect(await shop.till.ask('sync:status')).toMatchObject({ pending: 2, failed: 1 });

  await takeShared();
  expect(await getOrder(id)).toMatchObject({ note: 'Second', paid: 4, payments: [{ amount: 4 }] });
  const [archive] = await shop.till.ask('live:archives', null, shop.token);
  expect(JSON.parse(archive?.snapshot ?? '').remote.rows.payments).toEqual([]);
  expect(await sync()).toEqual({ sent: 2, failed: 0 });
  expect(onServer(id).rows).toMatchObject({
    orders: [{ note: 'Second', paid: 4 }],
    payments: [{}],
  });
});

it('queues the receipt of a bill voided elsewhere with the payment that only this till took', async () => {
  const { id } = await saveTicket(shop.till, shop.token);
  await sync();
  editElsewhere(id, { status: 'void', closed_at: 5 });
  await shop.till.ask('orders:tender', { orderId: id, method: 'cash', amount: 4 }, shop.token);
  await sync();
  await takeShared();
  const receipts = selectAll('sync_outbox').map(({ payload }) => JSON.parse(String(payload)));
  expect(receipts).toMatchObject([{ id, status: 'void', payments: [{ amount: 4 }] }]);
});

it('closes a bill that another till has emptied while this one took money for it', async () => {
  const { id } = await saveTicket(shop.till, shop.token);
  await sync();
  const { rows } = onServer(id);
  const orders = [{ ...rows.orders?.[0], subtotal: 0, tax: 0, total: 0 }];
  const order_items = rows.order_items?.map((line) => ({ ...line, voided: 1 }));
  put({ entity: 'orders', id, rows: { ...rows, orders, order_items } });
  await shop.till.ask('orders:tender', { orderId: id, method: 'cash', amount: 4 }, shop.token);
  await sync();
  await takeShared();
  expect(await getOrder(id)).toMatchObject({ status: 'paid', total: 0, payments: [{ amount: 4 }] });
});

it('closes a bill of which two tills each took half, with all that a closing books', async () => {
  const { till, token } = shop;
  const product = { name: 'Soup', price: 10, stockQty: 5, trackStock: true };
  const { id: productId } = await till.ask('catalog:saveProduct', product, token);
  const { id: customerId } = await till.ask('customers:create', { name: 'Ann' }, token);
  const { id: tableId } = await till.ask('tables:save', { code: 'T1' }, token);
  const { id: cover } = await till.ask('tables:seat', { tableId, guests: 2 }, token);
  const { id } = await saveTicket(till, token, { productId });
  sql('UPDATE orders SET customer_id = ?, table_session_id = ?').run(customerId, cover);
  await sync();

  const { rows } = onServer(id);
  const half = { amount: 5, tip: 0, status: 'captured', created_at: 5, meta: '{}' };
  const payments = [{ ...half, id: 'theirs', order_id: id, method: 'card' }];
  const orders = [{ ...rows.orders?.[0], status: 'tendering', paid: 5 }];
  put({ entity: 'orders', id, rows: { ...rows, orders, payments } });
  await till.ask('orders:tender', { orderId: id, method: 'cash', amount: 5 }, token);
  await sync();
  await takeShared();
  expect(await getOrder(id)).toMatchObject({ status: 'paid', paid: 10, payments: [{}, {}] });
  expect(selectAll('products')).toMatchObject([{ stock_qty: 4 }]);
  expect(selectAll('customers')).toMatchObject([{ points: 10 }]);
  expect(selectAll('sync_outbox')).toMatchObject([{ entity_id: id }]);
  expect(selectAll('tables')).toMatchObject([{ status: 'needs_bussing' }]);
  await sync();
  expect(onServer(id).rows.orders).toMatchObject([{ status: 'paid' }]);
});

it.each([true, false])(
  'knows whether another till had heard of the debt that it settled: %s',
  async (hadHeard) => {
    const { till, token } = shop;
    const { id } = await saveTicket(till, token);
    await sync();
    await till.ask('orders:putOnCredit', { orderId: id, customerName: 'Lena', phone: '1' }, token);
    if (hadHeard) await sync();
    editElsewhere(id, { status: 'paid', credited_at: null, closed_at: 5 });
    await till.ask('orders:tender', { orderId: id, method: 'cash', amount: 4 }, token);
    await sync();
    expect(await till.ask('live:conflicts', null, token)).toMatchObject([
      { isSaleKnown: hadHeard },
    ]);
  },
);

async function saveMembersTicket() {
  const { till, token } = shop;
  const { id: customerId } = await till.ask('customers:create', { name: 'Ann' }, token);
  const ticket = await saveTicket(till, token);
  sql('UPDATE orders SET customer_id = ? WHERE id = ?').run(customerId, ticket.id);
  return { ...ticket, customerId };
}

it.each([
  { tip: 0, ownTip: 0 },
  { tip: 1, ownTip: 0 },
  { tip: 1, ownTip: 2 },
])(
  "books a member's points once for a bill that two tills closed, with tips of $tip and $ownTip",
  async ({ tip, ownTip }) => {
    const { till, token, server, shopId } = shop;
    const { id, total, customerId } = await saveMembersTicket();
    await sync();
    editElsewhere(id, { status: 'paid', closed_at: 5, tip, total: 10 + tip });
    const { rows } = getLiveRecord(server.db, shopId, 'customers', customerId) as Change;
    const customers = [{ ...rows.customers?.[0], points: 10 + tip, total_spend: 10 + tip }];
    put({ entity: 'customers', id: customerId, rows: { customers } });
    const payment = { orderId: id, method: 'cash', amount: total + ownTip, tip: ownTip };
    await till.ask('orders:tender', payment, token);
    await sync();
    await takeShared();
    const spend = 10 + tip + ownTip;
    expect(await getOrder(id)).toMatchObject({ total: spend });
    expect(selectAll('customers')).toMatchObject([{ points: spend, total_spend: spend }]);
  },
);

it("takes a member's points back once when another till has replaced a sale that is refunded here", async () => {
  const { till, token } = shop;
  const { id, customerId } = await saveMembersTicket();
  await till.ask('orders:tender', { orderId: id, method: 'cash', amount: 10 }, token);
  await sync();
  const customers = [{ ...selectAll('customers')[0], points: 4, total_spend: 4 }] as LiveRow[];
  put({ entity: 'customers', id: customerId, rows: { customers } });
  editElsewhere(id, { status: 'refunded', closed_at: 5, total: 4, paid: 4 });
  await till.ask('orders:refund', { orderId: id, amount: 1, reason: 'Cold' }, token);
  await sync();
  await takeShared();
  expect(selectAll('customers')).toMatchObject([{ points: 4, total_spend: 4 }]);
});

it("takes a member's points back once when a sale that another till had voided is paid there, too", async () => {
  const { till, token } = shop;
  const { id } = await saveMembersTicket();
  await sync();
  await till.ask('orders:tender', { orderId: id, method: 'cash', amount: 10 }, token);
  for (const status of ['void', 'paid']) {
    editElsewhere(id, { status, closed_at: 5, total: 10 });
    await sync();
    await takeShared();
  }
  expect(selectAll('customers')).toMatchObject([{ points: 0, total_spend: 0 }]);
});

it("takes a member's points back once when another till changes the sale again that was replaced here", async () => {
  const { till, token } = shop;
  const { id } = await saveMembersTicket();
  await sync();
  await till.ask('orders:tender', { orderId: id, method: 'cash', amount: 10 }, token);
  await till.ask('orders:refund', { orderId: id, amount: 10, reason: 'Cold' }, token);
  for (const note of ['Sold', 'Changed']) {
    editElsewhere(id, { status: 'paid', closed_at: 5, total: 4, paid: 4, note });
    await sync();
    await takeShared();
  }
  // The other till's 4 are on their way in the member's own record.
  expect(selectAll('customers')).toMatchObject([{ points: 6, total_spend: 6 }]);
});

/** The reason why nothing is sent until somebody acts, or false. */
async function pausedBy(): Promise<string | null | false> {
  await sync();
  const { paused, lastError } = await shop.till.ask('sync:status');
  return paused && lastError;
}

it('asks the owner to sign in again once the server has removed this till', async () => {
  const { server, till, shopId } = shop;
  const outage = () => ({ status: 503 });
  const signInAgain = expect.stringContaining('The owner has to sign in');
  server.intercept = outage;
  expect(await pausedBy()).toBe(false);
  server.intercept = null;
  server.db.run('DELETE FROM tills');
  expect(await pausedBy()).toEqual(signInAgain);
  expect(await till.ask('sync:test', null, shop.token)).toMatchObject({ ok: false });
  server.intercept = outage;
  expect(await pausedBy()).toEqual(signInAgain);
  server.intercept = null;

  await till.ask('account:login', ASHA);
  await till.ask('account:connect', { shopId });
  shop.token = await signIn(till, OWNER_PIN);
  expect(await pausedBy()).toBe(false);
});

it('counts the points of two tills that sold the same to a member', async () => {
  const { till, token } = shop;
  const { id } = await till.ask('customers:create', { name: 'Ann' }, token);
  await sync();
  const customers = [{ ...selectAll('customers')[0], points: 4, total_spend: 4 }] as LiveRow[];
  put({ entity: 'customers', id, rows: { customers } });
  sql('UPDATE customers SET points = 4, total_spend = 4').run();
  await sync();
  await sync();
  expect(getLiveRecord(shop.server.db, shop.shopId, 'customers', id)?.rows).toMatchObject({
    customers: [{ points: 8, total_spend: 8 }],
  });
});

/** Returns the function that puts the sync back to where it is now, as restoring a backup does. */
function backUp(): () => void {
  const state = ['live_pending', 'live_records', 'settings'];
  for (const table of state) sql(`CREATE TEMP TABLE old_${table} AS SELECT * FROM ${table}`).run();
  return () => {
    for (const table of state) {
      sql(`DELETE FROM main.${table}`).run();
      sql(`INSERT INTO main.${table} SELECT * FROM old_${table}`).run();
    }
    writeStored(RESTORED_KEY, 1);
  };
}

it.each([
  { qty: 2, conflicts: 0 },
  // Only a person knows whether these are two wines or three.
  { qty: 3, conflicts: 1 },
])('never bills a wine twice that a restored till had sent: $qty', async ({ qty, conflicts }) => {
  const { till, token } = shop;
  const { id } = await saveTicket(till, token);
  await sync();
  sql('UPDATE order_items SET qty = 2').run();
  const restore = backUp();
  await sync();
  const { rows } = onServer(id);
  const orders = [{ ...rows.orders?.[0], status: 'held' }];
  const lines = [{ ...rows.order_items?.[0], qty }];
  put({ entity: 'orders', id, rows: { ...rows, orders, order_items: lines } });
  restore();
  await sync();
  await sync();
  expect((await getOrder(id))?.items).toMatchObject([{ qty: 2 }]);
  expect(onServer(id).rows.order_items).toMatchObject([{ qty }]);
  expect(await status()).toMatchObject({ conflicts });
});

it('counts the points of a sale once that a restored till sends again', async () => {
  const { till, token } = shop;
  const { id } = await till.ask('customers:create', { name: 'Ann' }, token);
  await sync();
  const sellToAnn = async () => {
    const { id: orderId, total } = await saveTicket(till, token);
    sql('UPDATE orders SET customer_id = ? WHERE id = ?').run(id, orderId);
    await till.ask('orders:tender', { orderId, method: 'cash', amount: total }, token);
  };
  await sellToAnn();
  const restore = backUp();
  await sync();
  restore();
  await sellToAnn();
  await sync();
  await sync();
  expect(getLiveRecord(shop.server.db, shop.shopId, 'customers', id)?.rows.customers).toMatchObject(
    [{ points: 20, total_spend: 20 }],
  );
  expect(await status()).toMatchObject({ pending: 0, conflicts: 0 });
});

it('merges records that the tills agreed on before a column was shared', async () => {
  const { till, token } = shop;
  const { id: customerId } = await till.ask('customers:create', { name: 'Ann' }, token);
  const { id } = await saveTicket(till, token);
  await sync();
  sql(`UPDATE live_records SET agreed =
    json_remove(agreed, '$.customers[0].phone', '$.orders[0].emailed_at', '$.order_items[0].seat')`).run();
  const { rows } = getLiveRecord(shop.server.db, shop.shopId, 'customers', customerId) as Change;
  const customers = [{ ...rows.customers?.[0], email: 'ann@home.test' }];
  put({ entity: 'customers', id: customerId, rows: { customers } });
  sql(`UPDATE customers SET phone = '555'`).run();
  editElsewhere(id, { customer_name: 'Ann' });
  sql(`UPDATE orders SET note = 'Gift'`).run();
  await sync();
  expect(await status()).toMatchObject({ conflicts: 0 });
  expect(selectAll('customers')).toMatchObject([{ phone: '555', email: 'ann@home.test' }]);
  expect(await getOrder(id)).toMatchObject({ customerName: 'Ann', note: 'Gift' });
});

it.each([
  ['a new bill', () => sell(shop.till, shop.token)],
  ['a bill that it knows as it was', () => sql(`UPDATE orders SET note = 'Wrapped'`).run()],
])("pauses when %s shows that the server's database went back", async (_, change) => {
  const { db } = shop.server;
  const { id } = await saveTicket(shop.till, shop.token);
  await sync();
  db.run('CREATE TEMP TABLE yesterday AS SELECT * FROM live_records');
  await shop.till.ask('orders:hold', { id }, shop.token);
  addCustomers(2);
  await sync();
  db.run('DELETE FROM live_records');
  db.run('INSERT INTO live_records SELECT * FROM yesterday');
  await change();
  expect(await pausedBy()).toContain('The server database changed.');
});

it('stays paused by a conflict while the network is down', async () => {
  const { id } = await sell(shop.till, shop.token);
  await sync();
  editElsewhere(id, { note: 'Gift' });
  sql(`UPDATE orders SET note = 'Wrapped'`).run();
  expect(await pausedBy()).toBe(CONFLICTS_NEED_REVIEW);
  shop.server.intercept = () => ({ status: 503 });
  expect(await pausedBy()).toBe(CONFLICTS_NEED_REVIEW);
});

it('changes nothing for a malformed or hostile reply', async () => {
  const mine = await sell(shop.till, shop.token);
  await sync();
  addCustomers(1);
  const bad = (columns: object, lines?: unknown[]) => orderRecord('bad', columns as LiveRow, lines);
  const line = { id: 'line', order_id: 'bad', name: 'Tea' };
  const unknown = { entity: 'users; --', id: 'x', revision: 1, rows: {} };
  const cases: [reply: object, change: unknown, error: string][] = [
    [{ protocol: 2 }, bad({}), 'unsupported live-sync response'],
    [{ cursor: 0 }, bad({}), 'unsupported live-sync response'],
    [{ epoch: 'restored' }, bad({}), 'The server database changed.'],
    [
      { accepted: [{ entity: 'orders', id: mine.id, revision: 9 }] },
      bad({}),
      'Unexpected sync acknowledgement.',
    ],
    [{ conflicts: [unknown] }, bad({}), 'Invalid live update.'],
    [{ conflicts: [bad({ total: 'much' })] }, bad({}), 'number'],
    [{}, unknown, 'Invalid live update.'],
    [{}, null, 'Invalid live update.'],
    [{}, { ...bad({}), rows: null }, 'Missing live records.'],
    [{}, { ...bad({}), rows: { orders: [] } }, 'Invalid live record count.'],
    [{}, bad({ id: mine.id }), 'A live record belongs to another entity.'],
    [{}, bad({}, [line, line]), 'Invalid or duplicate live record id.'],
    [{}, bad({ note: {} }), 'Invalid orders.note'],
    [{}, bad({ status: 'stolen' }), 'Invalid order status.'],
    [
      {},
      bad({}, [{ ...line, id: mine.items[0]?.id }]),
      'A synced child belongs to another order or task.',
    ],
    [{}, bad({ total: 'much' }), 'number'],
  ];
  const tables = [
    'orders',
    'order_items',
    'settings',
    'live_clock',
    'live_pending',
    'live_records',
    'live_conflicts',
  ];
  const before = tables.map(selectAll);
  for (const [reply, change, error] of cases) {
    shop.server.intercept = ({ body }) => {
      const changes = [orderRecord('good'), change];
      return {
        body: {
          protocol: 1,
          epoch: body.epoch,
          cursor: 99,
          accepted: [],
          conflicts: [],
          changes,
          ...reply,
        },
      };
    };
    expect(await sync()).toEqual({ sent: 0, failed: 1 });
    expect((await status()).lastError).toContain(error);
    expect(tables.map(selectAll)).toEqual(before);
  }
  shop.server.intercept = null;
  expect(await sync()).toEqual({ sent: 1, failed: 0 });
});

it('applies a reply to the business that asked for it, even after a switch', async () => {
  put(orderRecord('theirs'));
  const firstDb = getDb();
  const held = holdResponse(shop.server, PATH);
  const run = sync();
  await held.reached;
  await openBusiness(shop.till, 'Other Shop');
  held.release();
  await run;
  expect(selectAll('orders')).toEqual([]);
  expect(sql('SELECT id FROM orders', firstDb).all()).toEqual([{ id: 'theirs' }]);
});
