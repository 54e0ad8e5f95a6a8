// The dashboard, its periods, the insights and the branch comparison.
import type { ReportRange } from '@shared/routes/reports';
import { hourName } from '@shared/words';
import { expect, it, vi } from 'vitest';
import { addBill, at, days, setUpShop } from './bills.fixture';
import { rangeBounds } from './periods';

const shop = setUpShop();

it.each<[ReportRange, string, number]>([
  ['day', '03-08', at('03-08 00:00')],
  ['week', '03-09', at('03-03 00:00')],
  ['month', '03-31', at('03-02 00:00')],
  ['year', '03-31', new Date(2025, 4, 1).getTime()],
  ['all', '03-08', 0],
])('starts the range "%s" on %s at local midnight', (range, day, from) => {
  expect(rangeBounds(range, at(`${day} 00:30`))).toEqual({ from, to: days(day).to });
});

it('sums the day, by category and hour, against the day before', async () => {
  const { till, cashier } = shop;
  expect(await till.ask('reports:dashboard', null, cashier)).toMatchObject({
    revenueDelta: 0,
    avgTicket: 0,
    score: 100,
    series: [{ name: 'Sales', points: [0, 0, 0, 0, 0, 0, 0] }],
  });
  addBill({ total: 40, createdAt: at('03-07 23:59:59.999'), customerName: 'Ana' });
  addBill({ total: 5, createdAt: at('03-08 07:59') });
  addBill({
    total: 30,
    createdAt: at('03-08 10:00'),
    status: 'refunded',
    lines: [
      ['Tea', 2, 10],
      ['Gone', 1, 20],
    ],
  });
  addBill({ total: 15, createdAt: at('03-08 23:30'), status: 'credit' });
  addBill({ total: 99, status: 'void' });
  addBill({ total: 99, status: 'held', createdAt: at('01-01 12:00') });

  expect(await till.ask('reports:dashboard', null, cashier)).toMatchObject({
    revenue: 50,
    revenueDelta: 25,
    ordersToday: 3,
    ordersActive: 1,
    avgTicket: 16.67,
    score: 67,
    complaints: 1,
    series: [
      { name: 'Drinks', points: [0, 10, 0, 0, 0, 0, 15] },
      { name: 'Other', points: [0, 20, 0, 0, 0, 0, 0] },
    ],
    topItems: [{ name: 'Tea', qty: 4, revenue: 30 }, { name: 'Gone' }],
    recent: [
      { value: 15 },
      { items: 'Tea, Gone', customer: 'Walk-in' },
      { value: 5 },
      { customer: 'Ana' },
    ],
  });
  expect(await till.ask('reports:series', { range: 'day' }, cashier)).toMatchObject([
    { label: '07:00', total: 5, orders: 1 },
    { label: '10:00' },
    { label: '23:00' },
  ]);
  expect(await till.ask('reports:series', { range: 'week' }, cashier)).toMatchObject([
    { total: 40 },
    { total: 50, orders: 3 },
  ]);
});

it('lets only an owner choose a branch, and explains the gap between two', async () => {
  const { till, owner, manager } = shop;
  const { id: branch } = await till.ask('branches:create', { name: 'North' }, owner);
  await till.ask('branches:create', { name: 'South' }, owner);
  for (const main of [undefined, '', 'primary']) {
    addBill({ total: 20, branch: main, createdAt: at('03-08 22:30'), lines: [['Tea', 2, 20]] });
  }
  addBill({ total: 5, branch, status: 'refunded', discount: 1, lines: [['Bun', 1, 6]] });
  addBill({ total: 9, branch, status: 'void' });
  addBill({ total: 10, branch, createdAt: at('03-07 12:00') });

  const revenue = async (branch: string, token: string) =>
    (await till.ask('reports:dashboard', { branch }, token)).revenue;
  expect(await Promise.all([branch, 'primary', 'all'].map((id) => revenue(id, owner)))).toEqual([
    5, 60, 65,
  ]);
  expect(await revenue(branch, manager)).toBe(65);

  const { summary, branches } = await till.ask('reports:branchCompare', { range: 'day' }, owner);
  expect(summary).toBe('Main Branch leads with $60.00, 92% of all sales.');
  expect(branches).toMatchObject([
    {
      status: 'leading',
      change: null,
      busiest: '21:00–23:00',
      strengths: [
        'More customers: 3 bills, against 1 on average at the other branches.',
        'Higher spend per visit: $20.00, against $5.00 elsewhere.',
        'Tea is its best seller, at 100% of its sales.',
      ],
      reasons: [],
    },
    {
      status: 'behind',
      reasons: [
        'Fewer customers: 1 bills, against 3 at Main Branch.',
        'Customers spend less per visit: $5.00, against $20.00 at Main Branch.',
        'Fewer items per bill: 1.0, against 2.0 at Main Branch.',
        "Tea makes 100% of Main Branch's sales but only 0% here.",
        'Little trade after 3 pm: 0% of sales, against 100% at Main Branch.',
        'Sales are down 50% on the previous period.',
        '1 refunded bill: 100% of all bills.',
        'Discounts take 17% of sales.',
        '1 voided ticket.',
      ],
    },
    { name: 'South', rank: 3, status: 'no-sales', busiest: null },
  ]);

  addBill({ total: 19, branch, createdAt: at('03-01 12:00') });
  addBill({ total: 20, createdAt: at('03-01 12:00') });
  vi.setSystemTime(at('03-01 13:00'));
  const close = await till.ask('reports:branchCompare', { range: 'day' }, owner);
  vi.setSystemTime(at('03-08 12:00'));
  expect(close.branches[1]?.reasons).toEqual([
    'North takes $1.00 less than Main Branch, with similar customers and spend per visit.',
  ]);
});

it('tells what sells, to whom and when, without refunded bills', async () => {
  const { till, manager } = shop;
  const insights = (range: ReportRange) => till.ask('reports:insights', { range }, manager);
  expect(await insights('all')).toMatchObject({
    bills: 0,
    peak: { day: null, window: null },
    tips: [],
  });

  const { id: customerId } = await till.ask('customers:create', { name: 'Ana' }, manager);
  const stay: [string, number, number][] = [
    ['Room 4 · 2 nights', 2, 80],
    ['Sea view · 1 night, 2 billed before (1 Mar – 4 Mar)', 1, 10],
    ['Late check-out · 2 hours', 1, 6],
    ['Extra guest · 1 × 2 nights', 1, 2],
    ['Extra guests · 2 guest nights, 4 billed before', 2, 2],
  ];
  addBill({ total: 100, customerId, createdAt: at('03-06 23:10'), lines: stay });
  addBill({
    total: 20,
    customerName: 'Bo',
    createdAt: at('03-07 00:59'),
    payments: [['member', 20]],
  });
  addBill({ total: 5, status: 'credit', lines: [['Tea', 1, 5]] });
  addBill({ total: 999, status: 'refunded' });

  const month = await insights('month');
  expect(month).toMatchObject({
    bills: 3,
    revenue: 125,
    products: [
      { name: 'Room nights', category: 'Room charges', qty: 3, bills: 1, share: 72 },
      { name: 'Extra guest', category: 'Room charges', qty: 3, bills: 1 },
      { name: 'Tea', category: 'Drinks', qty: 2, bills: 2 },
      { name: 'Late check-out' },
    ],
    categories: [
      { name: 'Room charges', topProduct: 'Room nights', share: 80 },
      { name: 'Drinks' },
    ],
    customers: {
      members: { bills: 2, people: 2, avgTicket: 60, share: 96, topProduct: 'Room 4 · 2 nights' },
      walkIns: { bills: 1, topProduct: 'Tea' },
      topMembers: [{ name: 'Ana', revenue: 100 }],
    },
    peak: { day: 'Friday', window: { from: 23, to: 1, share: 96 } },
    tips: [
      expect.stringMatching(/^Friday is your strongest day — on average \$25.00/),
      'Monday sells 100% less than Friday. A Monday-only offer could fill it.',
      expect.stringContaining(`${hourName(23)}–${hourName(1)} brings 96% of sales.`),
      expect.stringContaining('Room nights (Room charges) is your best seller — 3 sold.'),
      expect.stringContaining('Members spend 12.0× more'),
    ],
  });
  expect(month.heat[4]?.[23]).toBe(100);
  expect(month.activity[1]).toMatchObject({
    date: '2026-03-07',
    time: '00:59',
    customerType: 'Member',
  });
  // These 30 days have five Saturdays and Sundays; all time begins on the Friday of the first sale.
  expect(month.weekdays.map(({ avgRevenue }) => avgRevenue)).toEqual([0, 0, 0, 0, 25, 4, 1]);
  expect((await insights('all')).tips[1]).toContain('Sunday sells 95% less than Friday.');
});
