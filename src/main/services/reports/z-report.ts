// The Z report: a period's trade, and the cash that should be in the drawer.
import { r2 } from '@shared/money';
import { sumOf } from '@shared/numbers';
import type { ReportQuery, ZReport } from '@shared/routes/reports';
import { sql } from '../../database/sql';
import { listBranches } from '../accounts/branches';
import { cleanBranch, PRIMARY } from '../core/active-branch';
import { hasOnlineOrders, IS_ONLINE } from '../sales/orders';
import {
  CREATED_IN_PERIOD,
  countBills,
  datedBills,
  JOIN_CATEGORY,
  JOIN_LINES,
  quarterHour,
  type Scope,
  VOIDED_IN_PERIOD,
} from './bills';
import { clockHour, hourOf } from './periods';
import { ratio, Tally } from './sums';

/** The same bills as the branch filter of "orders:list", which supplies the printed report's list. */
const IN_DRAWER = `(@branch IS NULL OR coalesce(o.branch_id, '${PRIMARY}') = @branch)`;
const BILLS = datedBills(IN_DRAWER);

/**
 * A payment is dated by its bill, but a website order's payment by itself. `owed` is what the bill
 * still cost when the period began.
 */
const PAYMENTS = `(
  SELECT o.rowid AS bill, o.total AS owed, p.method, p.amount, p.status
  FROM orders o CROSS JOIN payments p ON p.order_id = o.id
  WHERE ${CREATED_IN_PERIOD} AND NOT ${IS_ONLINE} AND ${IN_DRAWER}
  UNION ALL
  SELECT o.rowid,
    max(0, o.total - (SELECT total(amount) FROM payments
      WHERE order_id = o.id AND status = 'captured' AND created_at < @from)),
    p.method, p.amount, p.status
  FROM payments p CROSS JOIN orders o ON o.id = p.order_id
  WHERE p.created_at BETWEEN @from AND @to AND p.order_id GLOB 'api-*' AND ${IN_DRAWER}
)`;

/** Sorts by amount, largest first, and rounds it. */
const ranked = <Row extends { amount: number }>(rows: Row[]): Row[] =>
  rows.sort((a, b) => b.amount - a.amount).map((row) => ({ ...row, amount: r2(row.amount) }));

function readPayments(scope: Scope): { refunds: number; byMethod: ZReport['byMethod'] } {
  type Row = { bill: number; owed: number; method: string; amount: number; status: string };
  const methods = new Tally((method: string) => ({ method, count: 0, amount: 0 }));
  const bills = new Tally((_bill: number) => ({ owed: 0, captured: 0, cash: 0 }));
  let refunds = 0;
  for (const { bill, owed, method, amount, status } of sql<Row>(`SELECT * FROM ${PAYMENTS}`).all(
    scope,
  )) {
    if (amount < 0) refunds -= amount;
    if (status !== 'captured' && status !== 'refunded') continue;
    const row = methods.of(method);
    row.count++;
    row.amount += amount;
    if (status !== 'captured') continue;
    const taken = bills.of(bill);
    taken.owed = owed;
    taken.captured += amount;
    if (method === 'cash') taken.cash += amount;
  }
  // A cash payment is stored as handed over, so the change given back is taken off here.
  const change = sumOf(bills.rows(), ({ owed, captured, cash }) =>
    Math.max(0, Math.min(captured - owed, cash)),
  );
  if (change > 0) methods.of('cash').amount -= change;
  return { refunds, byMethod: ranked(methods.rows()) };
}

type BillGroup = { userId: string; at: number } & Record<
  'orders' | 'amount' | 'discount' | 'tax' | 'tip' | 'serviceCharge',
  number
>;

const billsByUserAndTime = (scope: Scope): BillGroup[] =>
  sql<BillGroup>(
    `SELECT ${quarterHour('o.at')} AS at, o.user_id AS userId, count(*) AS orders,
       total(o.total) AS amount, total(o.discount) AS discount, total(o.tax) AS tax,
       total(o.tip) AS tip, total(o.service_charge) AS serviceCharge
     FROM ${BILLS} GROUP BY 1, 2`,
  ).all(scope);

const userName = (userId: string): string =>
  sql<{ name: string }>('SELECT name FROM users WHERE id = ?').get(userId)?.name ?? 'Unknown';

const salesByCategory = (scope: Scope) =>
  sql<ZReport['byCategory'][number]>(
    `SELECT coalesce(c.name, 'Uncategorised') AS category, total(i.qty) AS qty,
       total(i.line_total) AS amount
     FROM ${BILLS} ${JOIN_LINES} ${JOIN_CATEGORY} GROUP BY 1`,
  ).all(scope);

export function zReport({ from, to, branch }: ReportQuery): ZReport {
  const scope = { from, to, branch: branch ? cleanBranch(branch) : null };
  const groups = billsByUserAndTime(scope);
  const users = new Tally((userId: string) => ({
    userId,
    name: userName(userId),
    orders: 0,
    amount: 0,
  }));
  const hours = new Tally((hour: string) => ({ hour, amount: 0, orders: 0 }));
  for (const { userId, at, orders, amount } of groups) {
    for (const row of [users.of(userId), hours.of(clockHour(hourOf(at)))]) {
      row.orders += orders;
      row.amount += amount;
    }
  }
  const grossSales = r2(sumOf(groups, ({ amount }) => amount));
  const orderCount = sumOf(groups, ({ orders }) => orders);
  const { refunds, byMethod } = readPayments(scope);
  return {
    from,
    to,
    grossSales,
    discounts: r2(sumOf(groups, ({ discount }) => discount)),
    refunds: r2(refunds),
    netSales: r2(grossSales - refunds),
    tax: r2(sumOf(groups, ({ tax }) => tax)),
    tips: r2(sumOf(groups, ({ tip }) => tip)),
    serviceCharge: r2(sumOf(groups, ({ serviceCharge }) => serviceCharge)),
    orderCount,
    avgTicket: r2(ratio(grossSales, orderCount)),
    byMethod,
    byUser: ranked(users.rows()),
    byCategory: ranked(salesByCategory(scope)),
    byHour: ranked(hours.rows()).sort((a, b) => a.hour.localeCompare(b.hour)),
    voids: countBills(`${VOIDED_IN_PERIOD} AND ${IN_DRAWER}`, scope),
    branches: hasOnlineOrders() ? listBranches().map(({ id, name }) => ({ id, name })) : [],
    cashExpected: byMethod.find(({ method }) => method === 'cash')?.amount ?? 0,
  };
}
