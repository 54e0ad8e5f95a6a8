// A restaurant's busy service on three tills: a waitress, the kitchen and the cashier work on the same
// orders, each from what their own till shows. Nobody contradicts anybody, so nothing may conflict.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { KitchenTicketState } from '@shared/routes/kitchen';
import type { Order } from '@shared/routes/orders';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { ASHA, OWNER_PIN, openBusiness } from '../../../../test/online';
import { signIn } from '../../../../test/shop';
import { askOn, type StaffedTill, startTillProcess } from '../../../../test/till-process';
import { startVendorServer, type VendorServer } from '../../../../tools/vendor-server';

const TIMEOUT_MS = 180_000;
const COVERS = 40;
const TAKEAWAYS = 16;

const folder = mkdtempSync(join(tmpdir(), 'service-'));
let server: VendorServer;
let floor: StaffedTill;
let kitchen: StaffedTill;
let desk: StaffedTill;
const tills = () => [floor, kitchen, desk];

let seed = Number(process.env.BUSY_SERVICE_SEED ?? 1);
function pick<Item>(items: readonly Item[]): Item | undefined {
  seed = (seed * 48_271) % 2_147_483_647;
  return items[seed % items.length];
}

async function syncAll(): Promise<void> {
  for (const till of [...tills(), ...tills()]) await askOn(till)('live:sync');
}

beforeAll(async () => {
  server = await startVendorServer();
  const launch = async (name: string): Promise<StaffedTill> => ({
    ...(await startTillProcess(join(folder, name), server.url, { syncsByItself: false })),
    token: '',
  });
  [floor, kitchen, desk] = await Promise.all([launch('floor'), launch('kitchen'), launch('desk')]);
  await floor.ask('account:signup', ASHA);
  const { shop, token } = await openBusiness(floor, 'Harbour Cafe', 'restaurant');
  floor.token = token;
  await askOn(floor)('tables:seedSample');
  await askOn(floor)('sync:now');
  await askOn(floor)('catalog:syncNow');
  for (const till of [kitchen, desk]) {
    await till.ask('account:login', ASHA);
    await till.ask('account:connect', { shopId: shop.id });
    till.token = await signIn(till, OWNER_PIN);
  }
  await syncAll();
}, TIMEOUT_MS);

afterAll(async () => {
  await Promise.all(tills().map((till) => till.kill()));
  await server.stop();
  rmSync(folder, { recursive: true, force: true });
});

const dish = (name: string) => ({ name, qty: 1, unitPrice: 10 });
/** The names of the dishes that were sent to the kitchen, by order. */
const sent = new Map<string, string[]>();
/** The amount that was taken, by order. */
const taken = new Map<string, number>();
let covers = 0;
let takeaways = 0;

const lineOf = ({ id, name, qty, unitPrice }: Order['items'][number]) => ({
  lineId: id,
  name,
  qty,
  unitPrice,
});

async function send(till: StaffedTill, order: Order | null, names: string[], cover?: string) {
  const lines = [...(order?.items ?? []).map(lineOf), ...names.map(dish)];
  const saved = await askOn(till)('orders:save', {
    id: order?.id,
    expectedRevision: order?.revision,
    businessType: 'restaurant',
    mode: cover ? 'dine_in' : 'takeaway',
    tableSessionId: cover,
    lines,
  });
  await askOn(till)('kitchen:send', { orderId: saved.id });
  sent.set(saved.id, lines.map(({ name }) => name).sort());
  return saved;
}

/** Saves the unchanged bill, as the payment screen does, and takes the whole amount. */
async function pay(till: StaffedTill, { id, mode, tableSessionId, items }: Order): Promise<void> {
  const { total } = await askOn(till)('orders:save', {
    id,
    businessType: 'restaurant',
    mode,
    tableSessionId,
    lines: items.map(lineOf),
    status: 'tendering',
  });
  await askOn(till)('orders:tender', { orderId: id, method: 'card', amount: total });
  taken.set(id, total);
}

async function moveTicket(till: StaffedTill, from: KitchenTicketState, to: KitchenTicketState) {
  const tickets = (await askOn(till)('kitchen:list')).filter(({ state }) => state === from);
  const ticket = pick(tickets);
  if (ticket) await askOn(till)('kitchen:state', { orderId: ticket.orderId, state: to });
  return ticket;
}

const tablesOf = async (till: StaffedTill, status: string) =>
  (await askOn(till)('tables:list')).filter((table) => table.status === status);

const JOBS: (() => Promise<unknown>)[] = [
  async function seatAndOrder() {
    const table = pick(await tablesOf(floor, 'available'));
    if (!table || covers === COVERS) return;
    const cover = await askOn(floor)('tables:seat', { tableId: table.id, guests: 2 });
    await send(floor, null, [`Soup ${++covers}`, `Fish ${covers}`], cover.id);
  },
  async function serveDessertOrBill() {
    const { orderId } = (await moveTicket(floor, 'ready', 'served')) ?? {};
    const order = orderId ? await askOn(floor)('orders:get', { id: orderId }) : null;
    if (!order?.tableSessionId) return;
    if (order.items.length === 2 && pick([true, false])) {
      await send(floor, order, [`Cake for ${order.items[0]?.name}`], order.tableSessionId);
    } else {
      await askOn(floor)('kitchen:state', { orderId: order.id, state: 'bill_requested' });
    }
  },
  async function clean() {
    const table = pick(await tablesOf(floor, 'needs_bussing'));
    if (table) await askOn(floor)('tables:status', { id: table.id, status: 'available' });
  },
  () => moveTicket(kitchen, 'queued', 'preparing'),
  () => moveTicket(kitchen, 'queued', 'preparing'),
  () => moveTicket(kitchen, 'preparing', 'ready'),
  () => moveTicket(kitchen, 'preparing', 'ready'),
  async function sellTakeaway() {
    if (takeaways < TAKEAWAYS) await send(desk, null, [`Takeaway ${++takeaways}`]);
  },
  async function collectTakeaway() {
    const order = pick((await askOn(desk)('orders:list', { status: 'open' })).items);
    if (order?.mode !== 'takeaway') return;
    await pay(desk, (await askOn(desk)('orders:get', { id: order.id })) as Order);
  },
  async function collectBill() {
    const table = pick(await tablesOf(desk, 'bill_requested'));
    const id = table?.session?.unsettledOrderId;
    const ticket = (await askOn(desk)('kitchen:list')).find(({ orderId }) => orderId === id);
    if (!table?.session || !id || ticket?.state !== 'bill_requested') return;
    await pay(desk, (await askOn(desk)('orders:get', { id })) as Order);
    await askOn(desk)('tables:close', { sessionId: table.session.id });
  },
];

it(
  'ends with every payment and dish on every till, and without a conflict',
  async () => {
    const isOver = () => taken.size === COVERS + TAKEAWAYS;
    for (let step = 0; !isOver(); step++) {
      expect(step, 'steps until all bills are paid').toBeLessThan(5000);
      await pick(JOBS)?.();
      const till = pick([...tills(), undefined, undefined]);
      if (till) await askOn(till)('live:sync');
    }
    await syncAll();
    for (const till of tills()) {
      expect(await askOn(till)('live:status')).toMatchObject({ pending: 0, conflicts: 0 });
      const orders = await till.query<
        Record<'id' | 'number' | 'status' | 'names', string> & { paid: number }
      >(
        `SELECT id, order_no AS number, status, paid, (SELECT json_group_array(name) FROM order_items
           WHERE order_id = orders.id) AS names FROM orders`,
      );
      expect(new Set(orders.map(({ status }) => status))).toEqual(new Set(['paid']));
      // A number that was given out twice gets a suffix.
      expect(orders.filter(({ number }) => !/^\d{6}-\d{4,6}$/.test(number))).toEqual([]);
      expect(new Map(orders.map(({ id, paid }) => [id, paid]))).toEqual(taken);
      expect(new Map(orders.map(({ id, names }) => [id, JSON.parse(names).sort()]))).toEqual(sent);
      const payments = await till.query<{ id: string; amount: number }>(
        'SELECT order_id AS id, amount FROM payments',
      );
      expect(payments).toHaveLength(taken.size);
      expect(new Map(payments.map(({ id, amount }) => [id, amount]))).toEqual(taken);
      expect([
        ...(await tablesOf(till, 'occupied')),
        ...(await tablesOf(till, 'bill_requested')),
      ]).toEqual([]);
    }
  },
  TIMEOUT_MS,
);
