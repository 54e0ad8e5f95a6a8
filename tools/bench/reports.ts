// Today's reports in a shop with a year of orders, and a sale while the year's reports run.
import { DAY_MS } from '@shared/days';
import { getDb } from '../../src/main/database/store';
import { previousPeriod, rangeBounds } from '../../src/main/services/reports/periods';
import { compare, report } from './harness';
import { reportSaleDuring } from './sale-under-load';
import { startYearTill } from './year';

/**
 * Times two reports for one full day, each against hand-written SQL over the same orders, then
 * times sales while three year-long reports are running. The SQL fragments below are built once
 * from the day's bounds and shared by both comparisons. The Z report is given its range, whereas
 * the dashboard is asked without one, so the clock is replaced around that step and restored
 * before the year's range is computed. The steps share one shop and run one after another.
 */
const shop = await startYearTill();
const { till, manager } = shop;

// The bench may run before the shop opens, so the clock is set to the last full day of trade.
const lastFullDay = Date.now() - DAY_MS;
const realNow = Date.now;
const today = rangeBounds('day', lastFullDay);

const IN_DAY = `o.created_at BETWEEN ${today.from} AND ${today.to}`;
/**
 * The unary plus stops SQLite from using an index on `status`, which leaves the date range to
 * narrow the orders.
 */
const PAID = `+o.status IN ('paid', 'refunded', 'credit')`;
const BILLS = `FROM orders o WHERE ${IN_DAY} AND ${PAID}`;
/**
 * In SQLite, CROSS JOIN fixes the join order: orders are narrowed to the day first, then their
 * lines are looked up.
 */
const LINES = 'FROM orders o CROSS JOIN order_items i ON i.order_id = o.id AND i.voided = 0';
const CATEGORY_LINES = `${LINES} LEFT JOIN products p ON p.id = i.product_id WHERE ${IN_DAY} AND ${PAID}`;
const PAYMENTS = `FROM orders o CROSS JOIN payments p ON p.order_id = o.id WHERE ${IN_DAY}`;
const yesterday = previousPeriod(today);

/**
 * Statements are prepared once, outside the timed function, so the baseline pays for running them
 * and fetching their rows but not for parsing.
 */
async function compareWithSql(what: string, request: () => unknown, queries: string[]) {
  const statements = queries.map((query) => getDb().prepare(query));
  const baseline = () => statements.map((statement) => statement.all());
  const times = await compare(request, baseline, { rounds: 100 });
  report({ what, ...times, unit: 'ms', against: 'its leanest SQL', target: 1.5 });
}

// Integer division groups by hour: 7,200,000 and 10,799,999 both give 2. The two-argument `min`
// keeps negative amounts apart, so payments of 20 and -5 total 15 and -5.
await compareWithSql("a day's Z report", () => till.ask('reports:z', today, manager), [
  `SELECT user_id, count(*), total(total), total(discount), total(tax), total(tip),
     total(service_charge) ${BILLS} GROUP BY 1`,
  `SELECT created_at / 3600000, count(*), total(total) ${BILLS} GROUP BY 1`,
  `SELECT p.category_id, total(i.qty), total(i.line_total) ${CATEGORY_LINES} GROUP BY 1`,
  `SELECT p.method, count(*), total(p.amount), total(min(p.amount, 0)) ${PAYMENTS} GROUP BY 1`,
  `SELECT total(change) FROM (SELECT total(p.amount) - o.total AS change ${PAYMENTS}
     AND p.status = 'captured' GROUP BY +o.rowid)`,
  `SELECT count(*) FROM orders o WHERE o.status = 'void' AND ${IN_DAY}`,
]);

Date.now = () => lastFullDay;
await compareWithSql("a day's dashboard", () => till.ask('reports:dashboard', null, manager), [
  `SELECT count(*), total(total), total(status = 'refunded') ${BILLS}`,
  `SELECT total(total) FROM orders o
   WHERE created_at BETWEEN ${yesterday.from} AND ${yesterday.to} AND ${PAID}`,
  `SELECT count(*) FROM orders WHERE status IN ('open', 'held', 'tendering')`,
  `SELECT p.category_id, o.created_at / 7200000, total(i.line_total) ${CATEGORY_LINES} GROUP BY 1, 2`,
  `SELECT i.name, total(i.qty), total(i.line_total) ${LINES} WHERE ${IN_DAY} AND ${PAID}
   GROUP BY 1 ORDER BY 3 DESC LIMIT 8`,
  `SELECT id, order_no, total, (SELECT group_concat(name) FROM order_items WHERE order_id = o.id)
   FROM orders o WHERE ${PAID} ORDER BY created_at DESC LIMIT 10`,
  `SELECT id, name, stock_qty FROM products
   WHERE active AND track_stock AND stock_qty <= low_stock ORDER BY stock_qty LIMIT 8`,
]);
Date.now = realNow;

// Passed as a function because the reports must not start until the idle baseline has been
// measured.
await reportSaleDuring("a sale while a year's dashboard, insights and GST run", shop, () =>
  Promise.all([
    till.ask('reports:dashboard', { range: 'year' }, manager),
    till.ask('reports:insights', { range: 'year' }, manager),
    till.ask('reports:gst', rangeBounds('year', Date.now()), manager),
  ]),
);
await till.stop();
