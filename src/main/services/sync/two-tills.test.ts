// Two tills in two processes trade at random over a bad network, and must agree afterwards.
// TWO_TILLS_STEPS makes the run longer; TWO_TILLS_SEED changes it.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { printedOrderNo } from '@shared/order-number';
import type { LiveConflict } from '@shared/routes/live';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { type Fault, type FlakyNetwork, startFlakyNetwork } from '../../../../test/flaky-network';
import { saveTicket, sell } from '../../../../test/linked-till';
import { ASHA, OWNER_PIN, openBusiness } from '../../../../test/online';
import { signIn } from '../../../../test/shop';
import { startTillProcess, type TillProcess } from '../../../../test/till-process';
import { startVendorServer, type VendorServer } from '../../../../tools/vendor-server';
import { LIVE_TABLES } from '../../database/migrations/shared-tables';

const STEPS = Number(process.env.TWO_TILLS_STEPS ?? 240);
const TIMEOUT_MS = 180_000 + STEPS * 200;
const FAULTS: Fault[] = [
  'lose request',
  'lose response',
  'lose response',
  'delay',
  'repeat',
  'none',
  'none',
];

let seed = Number(process.env.TWO_TILLS_SEED ?? 1);
function pick<Item>(items: readonly Item[]): Item {
  seed = (seed * 48_271) % 2_147_483_647;
  return items[seed % items.length] as Item;
}

type Till = TillProcess & { name: string; token: string };

const folder = mkdtempSync(join(tmpdir(), 'two-tills-'));
const dataFile = join(folder, 'vendor.db');
let server: VendorServer;
let network: FlakyNetwork;
let tills: [Till, Till];

const launch = async (name: string): Promise<Till> => ({
  ...(await startTillProcess(join(folder, name), network.url)),
  name,
  token: '',
});

beforeAll(async () => {
  server = await startVendorServer({ dataFile });
  network = await startFlakyNetwork(server.url);
  tills = await Promise.all([launch('first'), launch('second')]);
}, TIMEOUT_MS);

afterAll(async () => {
  await Promise.all(tills.map((till) => till.kill()));
  network.stop();
  await server.stop();
  rmSync(folder, { recursive: true, force: true });
});

const SHARED_ROWS = [
  ...Object.entries(LIVE_TABLES).map(([table, columns]) => `${columns} FROM ${table}`),
  'id, sku, name, price, stock_qty, category_id, active FROM products',
  'id, name FROM categories',
  'id, name, role, pin_hash, active FROM users',
];

async function sharedData(till: Till) {
  const tables = await Promise.all(
    SHARED_ROWS.map((rows) => till.query(`SELECT ${rows} ORDER BY 1`)),
  );
  // A cover names its waiter only on tills that already knew the waiter.
  return tables.flat().map(({ order_no, server_id: _, ...row }) => ({
    ...row,
    number: order_no && printedOrderNo(String(order_no), String(row.id)),
  }));
}

const conflicts: LiveConflict[] = [];

async function settleConflicts(till: Till): Promise<void> {
  for (const conflict of await till.ask('live:conflicts', null, till.token)) {
    const { entity, id, generation, remote } = conflict;
    conflicts.push(conflict);
    await attempt(
      till.ask('live:useShared', { entity, id, generation, revision: remote.revision }, till.token),
    );
  }
}

const syncBoth = () =>
  vi.waitFor(
    async () => {
      for (const till of tills) {
        await till.ask('live:sync', null, till.token);
        await till.ask('catalog:syncNow', null, till.token);
        await settleConflicts(till);
      }
      for (const till of tills)
        expect(await till.ask('sync:status')).toMatchObject({
          pending: 0,
          failed: 0,
          lastError: null,
        });
      expect(await sharedData(tills[1])).toEqual(await sharedData(tills[0]));
    },
    { timeout: 60_000 },
  );

/** What a request answers when the other till's change has arrived first. */
const TOO_LATE = new RegExp(
  [
    'conflict has changed',
    'Clean this space',
    'Approve the cleaning',
    'in it',
    'Only a(n unpaid bill| paid receipt)',
    'already (fully paid|closed|on pay later)',
    'was voided',
    'must be refunded',
    'have already left the shop',
    'Nothing is owed',
  ].join('|'),
);

async function attempt<Result>(request: Promise<Result>): Promise<Result | undefined> {
  return request.catch((error: Error) => {
    if (!TOO_LATE.test(error.message)) throw error;
    return undefined;
  });
}

it(
  'sets a second till up with the staff, settings, catalogue and design of the first',
  async () => {
    const [first, second] = tills;
    await first.ask('account:signup', ASHA);
    const { shop, token } = await openBusiness(first, 'Harbour Cafe', 'restaurant');
    first.token = token;
    await first.ask(
      'settings:set',
      {
        taxRate: 12,
        taxNumber: 'GST 7',
        currencySymbol: 'Rs',
        whatsappAutoSend: 0,
        terminalName: 'Bar',
      },
      token,
    );
    await first.ask('print:saveTemplate', { template: { paper: 'thermal58' } }, token);
    await first.ask('staff:create', { name: 'Sam', pin: '2222', role: 'cashier' }, token);
    await first.ask('tables:seedSample', null, token);
    const { id: categoryId } = await first.ask('catalog:saveCategory', { name: 'Drinks' }, token);
    await first.ask(
      'catalog:saveProduct',
      { name: 'Tea', price: 4, stockQty: 50, categoryId },
      token,
    );
    await second.ask('account:login', ASHA);
    await vi.waitFor(
      async () => {
        await first.ask('sync:now', null, token);
        await first.ask('catalog:syncNow', null, token);
        expect(
          server.db.all(
            `SELECT 1 FROM shop_documents WHERE json LIKE '%"Rs"%' OR json LIKE '%"thermal58"%'`,
          ),
        ).toHaveLength(2);
      },
      { timeout: 60_000 },
    );

    await second.ask('account:connect', { shopId: shop.id });
    await signIn(second, '2222');
    second.token = await signIn(second, OWNER_PIN);
    expect(await second.ask('settings:get')).toMatchObject({
      businessType: 'restaurant',
      taxRate: 12,
      taxNumber: 'GST 7',
      currencySymbol: 'Rs',
      whatsappAutoSend: 0,
      terminalName: 'Terminal 01',
      receiptTemplate: { paper: 'thermal58' },
    });
    await syncBoth();
    const { items } = await second.ask('catalog:products', null, second.token);
    expect(items).toMatchObject([{ name: 'Tea', stockQty: 50, categoryId }]);
  },
  TIMEOUT_MS,
);

const paymentIds = new Set<string>();
const orderIds = new Set<string>();
/** The tills that changed each order. */
const editors = new Map<string, Set<string>>();

function noteOrder(
  till: Till,
  order: { id: string; payments: { id: string }[] } | undefined,
): void {
  if (!order) return;
  orderIds.add(order.id);
  editors.set(order.id, (editors.get(order.id) ?? new Set<string>()).add(till.name));
  for (const { id } of order.payments) paymentIds.add(id);
}

const pickId = async (till: Till, source: string): Promise<string | undefined> =>
  pick([...(await till.query<{ id: string }>(`SELECT id FROM ${source}`)), undefined])?.id;

/** Recent products are the likeliest to be unknown to the server. */
const pickProduct = (till: Till) => pickId(till, 'products ORDER BY created_at DESC LIMIT 4');

async function sellProduct(till: Till): Promise<void> {
  noteOrder(
    till,
    await sell(till, till.token, { productId: await pickProduct(till), qty: pick([1, 2, 3]) }),
  );
}

const IS_UNPAID = `status IN ('open', 'tendering')`;

/** The oldest tickets, so that both tills often work on the same one. */
async function payTicket(till: Till): Promise<void> {
  const source = `orders WHERE status = 'credit' OR ${IS_UNPAID} ORDER BY created_at LIMIT 2`;
  const orderId = await pickId(till, source);
  const payment = { method: pick(['cash', 'card']), amount: pick([5, 20]), tip: pick([0, 1]) };
  if (orderId) {
    const paid = await attempt(till.ask('orders:tender', { orderId, ...payment }, till.token));
    noteOrder(till, paid?.order);
  }
}

const ACTIONS: ((till: Till, step: number) => Promise<unknown>)[] = [
  sellProduct,
  sellProduct,
  sellProduct,
  async (till) =>
    noteOrder(till, await saveTicket(till, till.token, { unitPrice: pick([10, 25]) })),
  payTicket,
  payTicket,
  async (till) => {
    const id = await pickId(till, `orders WHERE ${IS_UNPAID} ORDER BY created_at LIMIT 2`);
    const change = pick(['orders:void', 'orders:putOnCredit'] as const);
    const input = { id, orderId: id, reason: 'Left', customerName: 'Lena' } as never;
    if (id) noteOrder(till, await attempt(till.ask(change, input, till.token)));
  },
  async (till) => {
    const orderId = await pickId(till, `orders WHERE status = 'paid' ORDER BY created_at LIMIT 2`);
    if (!orderId) return;
    const refund = { orderId, amount: 5, reason: 'Cold', restock: true };
    noteOrder(till, await attempt(till.ask('orders:refund', refund, till.token)));
  },
  async (till) => {
    const table = pick((await till.ask('tables:list', null, till.token)).slice(0, 3));
    const sessionId = await pickId(
      till,
      `table_sessions WHERE status = 'open' AND table_id = '${table.id}'`,
    );
    if (sessionId) return till.ask('tables:close', { sessionId }, till.token);
    return attempt(
      table.status === 'needs_bussing'
        ? till.ask('tables:status', { id: table.id, status: 'available' }, till.token)
        : (till.ask(
            'tables:seat',
            { tableId: table.id, guests: 2 },
            till.token,
          ) as Promise<unknown>),
    );
  },
  async (till) => {
    const productId = await pickProduct(till);
    if (productId)
      await till.ask(
        'stock:adjust',
        { productId, delta: pick([-2, 7]), reason: 'count' },
        till.token,
      );
  },
  async (till, step) => {
    const id = pick([undefined, await pickProduct(till)]);
    const product = { id, name: `Dish ${step}`, price: step, stockQty: id ? undefined : 20 };
    await till.ask('catalog:saveProduct', product, till.token);
  },
  async (till, step) => {
    const id = await pickId(till, `users WHERE role = 'cashier' LIMIT 3`);
    const name = `Cashier ${step}`;
    if (id) await till.ask('staff:update', { id, patch: { name } }, till.token);
    else
      await till.ask(
        'staff:create',
        { name, pin: String(10_000 + step), role: 'cashier' },
        till.token,
      );
  },
  settleConflicts,
];

/** Not awaited by the run, so that trading goes on while requests travel. */
const startSync = (till: Till): Promise<unknown> =>
  Promise.allSettled([
    till.ask('live:sync', null, till.token),
    till.ask('catalog:syncNow', null, till.token),
  ]);

it(
  'loses and doubles nothing while the network fails, the server restarts and a till is killed',
  async () => {
    network.nextFault = () => pick(FAULTS);
    for (let step = 0; step < STEPS; step++) {
      const till = pick(tills);
      await pick(ACTIONS)(till, step);
      if (step % 2 === 0) void startSync(pick(tills));
      if (step % 240 === 60) await server.stop();
      if (step % 240 === 100) {
        server = await startVendorServer({ dataFile });
        network.target = server.url;
      }
      if (step % 240 === 160) {
        await till.kill();
        Object.assign(till, await launch(till.name));
        till.token = await signIn(till, OWNER_PIN);
      }
    }
    network.nextFault = () => 'none';
    await syncBoth();

    const fromBoth = async <Row>(query: string) =>
      (await Promise.all(tills.map((till) => till.query<Row>(query)))).flat();
    const idsOf = async (table: string) =>
      (await tills[0].query<{ id: string }>(`SELECT id FROM ${table}`)).map(({ id }) => id);
    expect(new Set(await idsOf('orders'))).toEqual(orderIds);

    expect(new Set(await idsOf('payments'))).toEqual(paymentIds);
    expect(
      await fromBoth(
        // A bill can stay open, or be voided, with more than its total: if a card came on top of earlier
        // cash, only a manager gives that back.
        `SELECT id, status, paid, total, captured FROM (
           SELECT o.id, o.status, o.paid, o.total, (SELECT COALESCE(SUM(amount), 0) FROM payments
             WHERE order_id = o.id AND status = 'captured') AS captured FROM orders o)
         WHERE abs(paid - min(captured, total)) > 0.004
           AND NOT ((${IS_UNPAID} OR status = 'void') AND abs(paid - captured) < 0.004)`,
      ),
    ).toEqual([]);
    for (const { entity, id } of conflicts)
      if (entity === 'orders') expect(editors.get(id)?.size).toBe(2);

    // Each till logs only its own stock moves, opening stock included.
    const moves = await fromBoth<{ id: string; delta: number }>(
      'SELECT product_id AS id, delta FROM inventory_moves',
    );
    const expected: Record<string, number> = {};
    for (const { id, delta } of moves) expected[id] = (expected[id] ?? 0) + delta;
    const products = await tills[0].query<{ id: string; qty: number }>(
      'SELECT id, stock_qty AS qty FROM products',
    );
    expect(Object.fromEntries(products.map(({ id, qty }) => [id, qty]))).toEqual(expected);
    console.log(
      `${orderIds.size} orders, ${products.length} products, ${conflicts.length} conflicts`,
    );
  },
  TIMEOUT_MS,
);
