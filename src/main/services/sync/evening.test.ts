// A restaurant's evening on two tills, with the network cut halfway, against a hand calculation.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Order, TenderInput } from '@shared/routes/orders';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { type FlakyNetwork, startFlakyNetwork } from '../../../../test/flaky-network';
import { ASHA, openBusiness } from '../../../../test/online';
import { signIn } from '../../../../test/shop';
import { askOn, type StaffedTill, startTillProcess } from '../../../../test/till-process';
import { startVendorServer, type VendorServer } from '../../../../tools/vendor-server';

const TIMEOUT_MS = 300_000;
const EVER = { from: 0, to: Date.now() + 86_400_000 };

const folder = mkdtempSync(join(tmpdir(), 'evening-'));
let server: VendorServer;
let network: FlakyNetwork;
let bar: StaffedTill;
let door: StaffedTill;
let wineId: string;

/** Repeats sync rounds until `check` passes on both tills. */
const syncUntil = (check: (till: StaffedTill) => Promise<void>) =>
  vi.waitFor(
    async () => {
      for (const till of [bar, door]) {
        await askOn(till)('live:sync');
        await askOn(till)('catalog:syncNow');
      }
      for (const till of [bar, door]) await check(till);
    },
    { timeout: 60_000 },
  );

const shareOrder = ({ id, status, paid }: Order) =>
  syncUntil(async (till) => {
    expect(await askOn(till)('orders:get', { id })).toMatchObject({ status, paid });
  });

beforeAll(async () => {
  server = await startVendorServer();
  network = await startFlakyNetwork(server.url);
  const launch = async (name: string) => ({
    ...(await startTillProcess(join(folder, name), network.url)),
    token: '',
  });
  [bar, door] = await Promise.all([launch('bar'), launch('door')]);
  await bar.ask('account:signup', ASHA);
  const { shop, token } = await openBusiness(bar, 'Harbour Cafe', 'restaurant');
  bar.token = token;
  await askOn(bar)('tables:seedSample');
  await askOn(bar)('staff:create', { name: 'Noor', pin: '2222', role: 'manager' });
  ({ id: wineId } = await askOn(bar)('catalog:saveProduct', {
    name: 'Wine',
    price: 20,
    stockQty: 30,
    trackStock: true,
  }));
  await door.ask('account:login', ASHA);
  await vi.waitFor(
    async () => {
      await askOn(bar)('sync:now');
      await askOn(bar)('catalog:syncNow');
      await door.ask('account:connect', { shopId: shop.id });
      door.token = await signIn(door, '2222');
    },
    { timeout: 60_000 },
  );
  for (const till of [bar, door]) {
    await askOn(till)('settings:set', { taxRate: 10, taxInclusive: 0 });
  }
  await syncUntil(async (till) => {
    expect(await askOn(till)('tables:list')).toHaveLength(24);
    expect(await till.query('SELECT stock_qty FROM products')).toEqual([{ stock_qty: 30 }]);
  });
}, TIMEOUT_MS);

afterAll(async () => {
  await Promise.all([bar.kill(), door.kill()]);
  network.stop();
  await server.stop();
  rmSync(folder, { recursive: true, force: true });
});

/** Seats a table and sends its order. Wine costs 20 and soup 10, plus 10% tax and 10% service. */
async function serve(till: StaffedTill, table: number, wines: number, soups = 0): Promise<Order> {
  const tableId = String((await askOn(till)('tables:list'))[table]?.id);
  const cover = await askOn(till)('tables:seat', { tableId, guests: 2 });
  const order = await askOn(till)('orders:save', {
    businessType: 'restaurant',
    mode: 'dine_in',
    serviceChargePct: 10,
    tableSessionId: cover.id,
    lines: [
      { productId: wineId, name: 'Wine', qty: wines, unitPrice: 20 },
      { name: 'Soup', qty: soups, unitPrice: 10 },
    ].filter(({ qty }) => qty > 0),
  });
  await askOn(till)('kitchen:send', { orderId: order.id });
  return order;
}

const pay = async (till: StaffedTill, { id }: Order, payment: Omit<TenderInput, 'orderId'>) =>
  (await askOn(till)('orders:tender', { orderId: id, ...payment })).order;

const close = (till: StaffedTill, { tableSessionId }: Order) =>
  askOn(till)('tables:close', { sessionId: String(tableSessionId) });

it(
  'ends with the same money, stock and reports on both tills',
  async () => {
    // 72 and a tip of 4, split over both tills, with 14 in change.
    const split = await serve(bar, 0, 2, 2);
    await shareOrder(await pay(bar, split, { method: 'card', amount: 40, tip: 4 }));
    await shareOrder(await pay(door, split, { method: 'cash', amount: 50 }));
    await close(door, split);
    // 72, of which 52 is paid later.
    const owed = await serve(door, 1, 3);
    await pay(door, owed, { method: 'cash', amount: 20 });
    await close(
      door,
      await askOn(door)('orders:putOnCredit', { orderId: owed.id, customerName: 'Lena' }),
    );
    await shareOrder({ ...owed, status: 'credit', paid: 20 });

    network.nextFault = () => 'lose request';
    await pay(bar, owed, { method: 'cash', amount: 60 });
    await askOn(door)('orders:refund', {
      orderId: split.id,
      amount: 19,
      reason: 'Corked',
      restock: true,
    });
    await askOn(bar)('returns:record', {
      productId: wineId,
      qty: 1,
      reason: 'Unopened',
      restocked: true,
    });
    await close(
      door,
      await askOn(door)('orders:void', { id: (await serve(door, 3, 5)).id, reason: 'Left' }),
    );
    // Both tills seat one table: 36 and 24.
    const [first, second] = [await serve(bar, 2, 1, 1), await serve(door, 2, 1)];

    network.nextFault = () => 'none';
    await syncUntil(async (till) => {
      expect((await askOn(till)('tables:list'))[2]).toMatchObject({
        session: { unsettledOrderId: first.id },
        otherSessions: [{ unsettledOrderId: second.id }],
      });
    });
    await close(bar, await pay(bar, first, { method: 'card', amount: 36 }));
    await close(bar, await pay(bar, second, { method: 'cash', amount: 24 }));

    await syncUntil(async (till) => {
      expect(await askOn(till)('reports:z', EVER)).toMatchObject({
        orderCount: 4,
        voids: 1,
        grossSales: 76 + 72 + 36 + 24,
        refunds: 19,
        netSales: 189,
        tax: 17,
        serviceCharge: 17,
        tips: 4,
        cashExpected: 36 + 72 + 24 - 19,
        byMethod: [{ method: 'cash' }, { method: 'card', amount: 40 + 36 }],
      });
      const stock = 30 - 2 - 3 - 1 - 1 + 2 + 1;
      expect(await till.query('SELECT stock_qty FROM products')).toEqual([{ stock_qty: stock }]);
      const batches = await askOn(till)('stock:batches', { productId: wineId });
      expect(batches.reduce((sum, { qtyLeft }) => sum + qtyLeft, 0)).toBe(stock);
      expect((await askOn(till)('tables:list')).filter(({ session }) => session)).toEqual([]);
    });
    for (const till of [bar, door]) {
      expect(await askOn(till)('reports:dashboard', { range: 'week' })).toMatchObject({
        revenue: 208,
        ordersToday: 4,
        ordersActive: 0,
        complaints: 1,
      });
      // The refund is a quarter of its bill, which had 60 of goods and 6 of tax.
      expect(await askOn(till)('reports:gst', EVER)).toMatchObject({
        taxableSales: 170 - 15,
        tax: 17 - 1.5,
        refundedTax: 1.5,
      });
      const { staff } = await askOn(till)('reports:staff', EVER);
      expect(staff.toSorted((a, b) => b.sales - a.sales)).toMatchObject([
        { name: ASHA.name, bills: 2, sales: 76 + 36, items: 6, voids: 0 },
        // Refunds are counted from the audit log, which each till keeps for itself.
        {
          name: 'Noor',
          bills: 2,
          sales: 72 + 24,
          items: 4,
          voids: 1,
          refunds: till === door ? 1 : 0,
        },
      ]);
      expect(await askOn(till)('live:conflicts')).toEqual([]);
      expect(await askOn(till)('orders:creditSummary')).toEqual({ count: 0, outstanding: 0 });
    }
  },
  TIMEOUT_MS,
);
