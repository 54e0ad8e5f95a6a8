// The Z report and the staff report.
import type { ReportQuery } from '@shared/routes/reports';
import { expect, it } from 'vitest';
import { addBill, at, days, setUpShop } from './bills.fixture';

const shop = setUpShop();
const TODAY = days('03-08');
const z = (query: ReportQuery = TODAY) => shop.till.ask('reports:z', query, shop.manager);

/** Sam rings up teas at 10 each plus 10% tax, and takes these payments. */
async function sell(qty: number, ...payments: [method: string, amount: number, tip?: number][]) {
  const { till, cashier } = shop;
  const lines = [{ productId: 'Tea', name: 'Tea', qty, unitPrice: 10 }];
  const { id } = await till.ask(
    'orders:save',
    { businessType: 'retail', mode: 'retail', lines },
    cashier,
  );
  for (const [method, amount, tip] of payments) {
    await till.ask('orders:tender', { orderId: id, method, amount, tip }, cashier);
  }
  return id;
}

it('expects the cash that a day of trade leaves in the drawer, and ranks who did the work', async () => {
  const { till, cashier, manager } = shop;
  await sell(2, ['cash', 50]); // 22 stays
  await sell(3, ['card', 13], ['cash', 50]); // 20 stays
  await sell(1, ['cash', 20, 2]); // 13 stays, tip included
  await till.ask(
    'orders:refund',
    { orderId: await sell(4, ['cash', 100]), amount: 10, reason: 'Cold' },
    manager,
  ); // 34
  await till.ask('orders:void', { id: await sell(9), reason: 'Left' }, manager);
  await till.ask(
    'orders:putOnCredit',
    { orderId: await sell(5, ['cash', 5]), customerName: 'Ana' },
    cashier,
  ); // 5
  await sell(7);

  expect(await z()).toMatchObject({
    cashExpected: 94,
    grossSales: 167,
    refunds: 10,
    netSales: 157,
    tax: 15,
    tips: 2,
    orderCount: 5,
    avgTicket: 33.4,
    voids: 1,
    byMethod: [
      { method: 'cash', count: 6, amount: 94 },
      { method: 'card', count: 1, amount: 13 },
    ],
    byUser: [{ name: 'Sam', orders: 5, amount: 167 }],
    byCategory: [{ category: 'Drinks', qty: 15, amount: 150 }],
    byHour: [{ hour: '12:00', orders: 5, amount: 167 }],
    branches: [],
  });

  const product = { name: 'Jam', price: 3, trackStock: true };
  const { id: productId } = await till.ask('catalog:saveProduct', product, manager);
  await till.ask('stock:adjust', { productId, delta: 6, reason: 'delivery' }, manager);
  const [sam, noor, ...others] = (await till.ask('reports:staff', TODAY, manager)).staff;
  expect(sam).toMatchObject({ name: 'Sam', bills: 5, sales: 167, items: 15, voids: 1, refunds: 0 });
  expect(sam?.score).toBe(50 + 15 + 2 * (sam?.otherActions ?? 0));
  expect(noor).toMatchObject({
    name: 'Noor',
    voids: 0,
    refunds: 1,
    stockChanges: 1,
    otherActions: 1,
    score: 5,
  });
  expect(others).toEqual([]);
});

it('takes no more change off a bill than its own cash', async () => {
  addBill({
    total: 10,
    payments: [
      ['cash', 2],
      ['gift', 25],
    ],
  });
  addBill({ total: 10, payments: [['cash', 10]] });
  expect(await z()).toMatchObject({ cashExpected: 10 });
});

it('dates a website order by its settling and its payments, and any other by its creation', async () => {
  const [yesterday, today] = [at('03-07 23:59:59.999'), at('03-08 00:00')];
  addBill({
    total: 7,
    createdAt: yesterday,
    closedAt: today,
    status: 'refunded',
    payments: [
      ['cash', 7],
      ['cash', -3, today],
    ],
  });
  addBill({
    id: 'api-1',
    total: 30,
    createdAt: yesterday,
    closedAt: today,
    lines: [['Gone', 1, 30]],
    payments: [
      ['card', 10],
      ['cash', 50, today],
    ],
  });
  expect(await z(days('03-07'))).toMatchObject({ grossSales: 7, refunds: 3, cashExpected: 4 });
  expect(await z()).toMatchObject({
    grossSales: 30,
    refunds: 0,
    byMethod: [{ method: 'cash', amount: 20 }],
    byUser: [{ name: 'Unknown' }],
    byCategory: [{ category: 'Uncategorised' }],
    byHour: [{ hour: '00:00' }],
    branches: [{ id: 'primary' }],
  });
  const { staff } = await shop.till.ask('reports:staff', TODAY, shop.manager);
  expect(staff).toMatchObject([
    { name: 'Former staff member', role: '', sales: 30, firstAt: today },
  ]);
});

it.each([
  [undefined, 7],
  ['north', 4],
  ['primary', 3],
  ["x' OR 1=1 --", 3],
])('counts and lists the same bills for the branch %s', async (branch, total) => {
  addBill({ total: 1, payments: [['cash', 1]] });
  addBill({ total: 2, payments: [['cash', 2]], branch: 'primary' });
  addBill({ total: 4, payments: [['cash', 4]], branch: 'north' });
  expect(await z({ ...TODAY, branch })).toMatchObject({ grossSales: total, cashExpected: total });
  const { items } = await shop.till.ask('orders:list', { ...TODAY, branch }, shop.manager);
  expect(items.reduce((sum, bill) => sum + bill.total, 0)).toBe(total);
});

it('reads its bounds as numbers, and refuses others', async () => {
  addBill({ total: 5 });
  const asText = { from: String(TODAY.from), to: String(TODAY.to) };
  expect(await z(asText as never)).toMatchObject({ ...TODAY, grossSales: 5 });
  await expect(z({ from: 'soon' } as never)).rejects.toThrow('not valid');
});
