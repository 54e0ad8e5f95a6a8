// The Z report and the staff report.
import type { ReportQuery } from '@shared/routes/reports';
import { expect, it, vi } from 'vitest';
import { sql } from '../../database/sql';
import { addBill, at, days, setUpShop } from './bills.fixture';

/**
 * The tests share this shop, its till and its users.
 */
const shop = setUpShop();
const TODAY = days('03-08');
/**
 * Asks through the route, so the query also passes through the clean-up and the reader job.
 */
const z = (query: ReportQuery = TODAY) => shop.till.ask('reports:z', query, shop.manager);

/** Sam rings up teas at 10 each plus 10% tax, and takes these payments. */
async function sell(qty: number, ...payments: [method: string, amount: number, tip?: number][]) {
  // A tea costs 11 with its tax. Payments are taken in the order given, and a bill whose payments
  // fall short stays open. The id is returned so that a test can go on to refund, void or change
  // the bill.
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

// The five bills that count hold 15 teas: 150 plus 15 tax and a tip of 2 make 167, or 33.40 on
// average. The cash is 22 + 20 + 13 + 34 + 5 = 94.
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
  // The manager voids Sam's bill, and the staff report below counts that void for Sam.
  await till.ask('orders:void', { id: await sell(9), reason: 'Left' }, manager);
  await till.ask(
    'orders:putOnCredit',
    { orderId: await sell(5, ['cash', 5]), customerName: 'Ana' },
    cashier,
  ); // 5
  // Never paid, so its seven teas must not show up in any figure.
  await sell(7);

  // Cash counts six movements: five payments and the refund. Categories add up the lines before
  // tax and tip, hence 150 and not 167.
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

  // Gives the manager work besides the refund: one logged action for the new product and one stock
  // change for the delivery.
  const product = { name: 'Jam', price: 3, trackStock: true };
  const { id: productId } = await till.ask('catalog:saveProduct', product, manager);
  await till.ask('stock:adjust', { productId, delta: 6, reason: 'delivery' }, manager);
  const [sam, noor, ...others] = (await till.ask('reports:staff', TODAY, manager)).staff;
  expect(sam).toMatchObject({ name: 'Sam', bills: 5, sales: 167, items: 15, voids: 1, refunds: 0 });
  // Five bills and fifteen items are fixed by the sales above. The number of logged actions is
  // read from the report, so this checks the formula and not how much the till logs.
  expect(sam?.score).toBe(50 + 15 + 2 * (sam?.otherActions ?? 0));
  // One stock change at 3 and one other action at 2 make 5. The refund adds nothing to the score.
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

// The bill is 11 for the tea plus a tip of 5. The first refund of 11 uses up the tea, and only
// what is refunded after that comes out of the tip.
it('takes a tip back last, and on the day of the refund', async () => {
  const { till, manager } = shop;
  const orderId = await sell(1, ['cash', 16, 5]);
  const refund = (amount: number) =>
    till.ask('orders:refund', { orderId, amount, reason: 'Wrong table' }, manager);
  // After 11, 2 and 1 are refunded, 3 of the tip has gone back and 2 is left.
  for (const [amount, tips] of [
    [11, 5],
    [2, 3],
    [1, 2],
  ] as const) {
    await refund(amount);
    expect(await z()).toMatchObject({ tips });
  }
  // The last 2 of the tip go back a day later, so they lower that day's tips: 5 from the new bill
  // less 2 gives 3.
  vi.setSystemTime(at('03-09 09:00'));
  await refund(2);
  await sell(1, ['card', 16, 5]);
  // Goes back to the first day, whose figure must not have moved.
  vi.setSystemTime(at('03-08 12:00'));
  // Today's tips have been paid out by tomorrow.
  expect(await z()).toMatchObject({ tips: 2 });
  expect(await z(days('03-09'))).toMatchObject({ tips: 3 });

  // Another till gave the same refunds before it heard of these.
  sql(
    `INSERT INTO payments (id, order_id, method, amount, status, created_at)
     SELECT 'again ' || id, order_id, method, amount, status, created_at FROM payments WHERE amount < 0`,
  ).run();
  // With the copies, the first day refunds 28 on a bill of 16. The whole tip of 5 is now used up
  // that day and no more than that is taken, so nothing is left to come off the next day's 5.
  expect(await z()).toMatchObject({ tips: 0, refunds: 28 });
  expect(await z(days('03-09'))).toMatchObject({ tips: 5 });
});

// The first bill is overpaid by 17 but took just 2 in cash, so its cash falls to 0 and no further.
// Taking off the full 17 would eat into the 10 from the second bill.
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

it('takes what closed bills gave back off the methods that paid it, but not off sales', async () => {
  const { till, cashier, manager } = shop;
  /** The bill shrinks to one tea, 11.00 with its tax, after these payments. */
  const shrink = async (...payments: [string, number][]) => {
    // Thirty teas come to 330, more than the payments used here, so the bill stays open and can be
    // saved again under the same id with fewer lines.
    const id = await sell(30, ...payments);
    const lines = [{ productId: 'Tea', name: 'Tea', qty: 1, unitPrice: 10 }];
    const cart = { id, businessType: 'retail', mode: 'retail', lines } as const;
    await till.ask('orders:save', cart, cashier);
    return id;
  };
  // A payment of nothing closes a bill that is already overpaid. It is not counted as a payment in
  // the report.
  const close = (orderId: string) =>
    till.ask('orders:tender', { orderId, method: 'cash', amount: 0 }, manager);

  // Paid 300 for 11, so closing gives 289 back and the card keeps 11.
  const deposit = await shrink(['card', 300]);
  await close(deposit);
  await close(await shrink(['upi', 60], ['cash', 5], ['card', 9])); // 5 by cash, 9 by card, 49 by UPI
  // The refund leaves the cash drawer although the bill was paid by card: cash is 70 - 4 = 66 and
  // the card stays at 11.
  await till.ask('orders:refund', { orderId: deposit, amount: 4, reason: 'Cold' }, manager);
  // The 40 goes back to the card when the bill is voided, so the payment adds to the count but not
  // to the amount.
  await till.ask('orders:void', { id: await sell(9, ['card', 40]), reason: 'Left' }, manager);
  await shrink(['cash', 70]); // Still open, so nothing has been given back yet.

  const report = await z();
  // Sales are the two closed bills of 11. The open bill adds its 70 to the cash but nothing to the
  // sales.
  expect(report).toMatchObject({ grossSales: 22, refunds: 4, netSales: 18, cashExpected: 66 });
  expect(report.byMethod).toEqual([
    { method: 'cash', count: 3, amount: 66 },
    { method: 'card', count: 3, amount: 11 },
    { method: 'upi', count: 1, amount: 11 },
  ]);
});

it('dates payments, refunds and what a bill gave back by the day the money moved', async () => {
  const opened = at('03-05 15:00');
  const closed = at('03-07 11:00');
  // Paid 300 on a bill of 250, so 50 in change leaves the cash on the day it closed: 200 - 50 =
  // 150.
  addBill({
    total: 250,
    createdAt: opened,
    closedAt: closed,
    status: 'refunded',
    payments: [
      ['card', 100, opened],
      ['cash', 200, closed],
      ['cash', -30, at('03-08 09:00')],
    ],
  });
  // The void gives the 90 back on the day it closed, not on the day it was paid.
  addBill({
    total: 90,
    createdAt: opened,
    closedAt: closed,
    status: 'void',
    payments: [['upi', 90, opened]],
  });
  // Flattens a day's report to its three totals, followed by a pair for each method.
  const day = async (name: string) => {
    const { grossSales, refunds, netSales, byMethod } = await z(days(name));
    return [grossSales, refunds, netSales, ...byMethod.map((row) => [row.method, row.amount])];
  };
  // The sale belongs to the day the bill was opened, though most of its money came in two days
  // later.
  expect(await day('03-05')).toEqual([250, 0, 250, ['card', 100], ['upi', 90]]);
  expect(await day('03-06')).toEqual([0, 0, 0]);
  expect(await day('03-07')).toEqual([0, 0, 0, ['cash', 150], ['upi', -90]]);
  expect(await day('03-08')).toEqual([0, 30, -30, ['cash', -30]]);
});

it('dates a website sale by its settling, and any other by its creation', async () => {
  // The two times lie one millisecond apart, on either side of midnight.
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
  // The "api-" id makes this a website sale, so it counts for today although it was created
  // yesterday. Cash is 50 less 30 in change, less the 3 refunded on the other bill: 17.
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
  expect(await z(days('03-07'))).toMatchObject({ grossSales: 7, refunds: 0, cashExpected: 7 });
  expect(await z()).toMatchObject({
    grossSales: 30,
    refunds: 3,
    byMethod: [{ method: 'cash', amount: 17 }],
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

// The totals are powers of two, so a sum shows which bills were counted. Bills with no branch or
// an empty one belong to "primary", giving 1 + 2 + 8 = 11, and so does a request for a branch that
// does not exist.
it.each([
  [undefined, 15],
  ['north', 4],
  ['primary', 11],
  ["x' OR 1=1 --", 11],
])('counts and lists the same bills for the branch %s', async (branch, total) => {
  addBill({ total: 1, payments: [['cash', 1]] });
  addBill({ total: 2, payments: [['cash', 2]], branch: 'primary' });
  addBill({ total: 4, payments: [['cash', 4]], branch: 'north' });
  addBill({ total: 8, payments: [['cash', 8]], branch: '' });
  expect(await z({ ...TODAY, branch })).toMatchObject({ grossSales: total, cashExpected: total });
  const { items } = await shop.till.ask('orders:list', { ...TODAY, branch }, shop.manager);
  expect(items.reduce((sum, bill) => sum + bill.total, 0)).toBe(total);
});

// The report must return the bounds as numbers even when they came in as text.
it('reads its bounds as numbers, and refuses others', async () => {
  addBill({ total: 5 });
  const asText = { from: String(TODAY.from), to: String(TODAY.to) };
  expect(await z(asText as never)).toMatchObject({ ...TODAY, grossSales: 5 });
  await expect(z({ from: 'soon' } as never)).rejects.toThrow('not valid');
});
