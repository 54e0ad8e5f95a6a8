// Lists over a year of orders, against minimal SQL that returns the same rows.
import { getDb } from '../../src/main/database/store';
import { compare, report } from './harness';
import { startYearTill } from './year';

const { till, manager } = await startYearTill();
const db = getDb();

const allCount = db.prepare('SELECT count(*) FROM orders');
const firstPage = db.prepare<[], { id: string }>(
  `SELECT o.*, u.name FROM orders o LEFT JOIN users u ON u.id = o.user_id
   ORDER BY o.created_at DESC LIMIT 25`,
);
const owed = db.prepare(`SELECT count(*), sum(total - paid) FROM orders WHERE status = 'credit'`);
const bills = db.prepare<[], { id: string }>(
  `SELECT * FROM orders WHERE status = 'credit'
   ORDER BY coalesce(credit_due_at, credited_at, created_at) LIMIT 300`,
);
const OF_BILLS = 'order_id IN (SELECT value FROM json_each(?))';
const billItems = db.prepare(
  `SELECT i.*, p.tax_inclusive FROM order_items i LEFT JOIN products p ON p.id = i.product_id
   WHERE ${OF_BILLS}`,
);
const billPayments = db.prepare(`SELECT * FROM payments WHERE ${OF_BILLS}`);
const paidCount = db.prepare(`SELECT count(*) FROM orders WHERE status = 'paid'`);
const paidPage = db.prepare<[], { id: string }>(
  `SELECT * FROM orders WHERE status = 'paid' ORDER BY created_at DESC LIMIT 50`,
);
const floor = db.prepare<[], { id: string }>(
  `SELECT s.*, t.*, (SELECT sum(total) FROM orders WHERE table_session_id = s.id)
   FROM tables t LEFT JOIN table_sessions s ON s.table_id = t.id AND s.status = 'open'
   ORDER BY t.sort`,
);
const moves = db.prepare<[], { id: string }>(
  `SELECT * FROM inventory_moves WHERE branch_id IS NULL AND product_id IN (SELECT id FROM products
     WHERE name LIKE '%duct 1234%' OR sku LIKE '%duct 1234%' OR barcode LIKE '%duct 1234%')
   ORDER BY created_at DESC, rowid DESC LIMIT 500`,
);

const LISTS = [
  {
    what: 'the first page of receipts',
    viaTill: async () => (await till.ask('orders:list', { limit: 25 }, manager)).items,
    baseline: () => {
      allCount.get();
      return firstPage.all();
    },
  },
  {
    what: 'the pay-later list',
    viaTill: async () => (await till.ask('orders:credit', null, manager)).items,
    baseline: () => {
      owed.get();
      const rows = bills.all();
      const ids = JSON.stringify(rows.map(({ id }) => id));
      billItems.all(ids);
      billPayments.all(ids);
      return rows;
    },
  },
  {
    what: 'the first page of paid receipts',
    viaTill: async () => (await till.ask('orders:list', { status: 'paid' }, manager)).items,
    baseline: () => {
      paidCount.get();
      return paidPage.all();
    },
  },
  {
    what: 'the floor with its open covers',
    viaTill: () => till.ask('tables:list', null, manager),
    baseline: () => floor.all(),
  },
  {
    what: 'a search in the stock log',
    viaTill: () => till.ask('stock:log', { search: 'duct 1234' }, manager),
    baseline: () => moves.all(),
  },
];

const idsOf = (rows: { id: string }[]) => rows.map(({ id }) => id).join();

for (const { what, viaTill, baseline } of LISTS) {
  const ids = idsOf(await viaTill());
  if (!ids || ids !== idsOf(baseline())) {
    throw new Error(`Both sides must return the same rows: ${what}.`);
  }
  report({
    what: `${what}, after 200,000 orders`,
    ...(await compare(viaTill, baseline, { rounds: 100 })),
    unit: 'ms',
    against: 'minimal SQL',
    target: 1.5,
  });
}
await till.stop();
