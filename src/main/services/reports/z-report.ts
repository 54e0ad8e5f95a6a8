// The Z report: what was sold in a period, and how much money each method should hold.
import { r2 } from '@shared/money';
import { sumOf } from '@shared/numbers';
import type { ReportQuery, ZReport } from '@shared/routes/reports';
import { sql } from '../../database/sql';
import { listBranches } from '../accounts/branches';
import { cleanBranch } from '../core/active-branch';
import { hasOnlineOrders } from '../sales/orders';
import {
  branchClause,
  countBills,
  DATED_BILLS,
  JOIN_CATEGORY,
  JOIN_LINES,
  quarterHour,
  type Scope,
  VOIDED_IN_PERIOD,
} from './bills';
import { readPayments } from './drawer';
import { clockHour, hourOf } from './periods';
import { ratio, Tally } from './sums';

/** Sorts by amount, largest first, and rounds it. */
const ranked = <Row extends { amount: number }>(rows: Row[]): Row[] =>
  rows.sort((a, b) => b.amount - a.amount).map((row) => ({ ...row, amount: r2(row.amount) }));

/**
 * One user's bills in one slot of time, already added up by the database.
 */
type BillGroup = { userId: string; at: number } & Record<
  'orders' | 'amount' | 'discount' | 'tax' | 'tip' | 'serviceCharge',
  number
>;

/**
 * total() gives 0 where sum() would give null, so the figures can be added without a check.
 */
const billsByUserAndTime = (scope: Scope): BillGroup[] =>
  sql<BillGroup>(
    `SELECT ${quarterHour('o.at')} AS at, o.user_id AS userId, count(*) AS orders,
       total(o.total) AS amount, total(o.discount) AS discount, total(o.tax) AS tax,
       total(o.tip) AS tip, total(o.service_charge) AS serviceCharge
     FROM ${DATED_BILLS} GROUP BY 1, 2`,
  ).all(scope);

const userName = (userId: string): string =>
  sql<{ name: string }>('SELECT name FROM users WHERE id = ?').get(userId)?.name ?? 'Unknown';

/**
 * Adds up the lines, not the bills, so tax and tips charged on top are left out and the categories
 * need not add up to grossSales.
 */
const salesByCategory = (scope: Scope) =>
  sql<ZReport['byCategory'][number]>(
    `SELECT coalesce(c.name, 'Uncategorised') AS category, total(i.qty) AS qty,
       total(i.line_total) AS amount
     FROM ${DATED_BILLS} ${JOIN_LINES} ${JOIN_CATEGORY} GROUP BY 1`,
  ).all(scope);

/**
 * Groups the bills once and builds the totals, users and hours from those same rows, so these
 * agree with each other. Payments, categories and voids are read separately for the same scope.
 */
export function zReport({ from, to, branch }: ReportQuery): ZReport {
  // Without a branch, null stands for the whole shop.
  const scope = { from, to, branch: branch ? cleanBranch(branch) : null };
  const groups = billsByUserAndTime(scope);
  // The tally creates a row once per user, so each name is looked up a single time.
  const users = new Tally((userId: string) => ({
    userId,
    name: userName(userId),
    orders: 0,
    amount: 0,
  }));
  const hours = new Tally((hour: string) => ({ hour, amount: 0, orders: 0 }));
  for (const { userId, at, orders, amount } of groups) {
    // Every group goes into both tallies. The hour is worked out here and not in the query, so
    // that it follows the till's time zone.
    for (const row of [users.of(userId), hours.of(clockHour(hourOf(at)))]) {
      row.orders += orders;
      row.amount += amount;
    }
  }
  // Rounded after adding up, so that cents are not lost group by group.
  const grossSales = r2(sumOf(groups, ({ amount }) => amount));
  const orderCount = sumOf(groups, ({ orders }) => orders);
  // Refunds are dated by when the money moved, so a day can refund bills from an earlier one and
  // netSales can fall below zero: 0 sold and 30 refunded give -30.
  const { refunds, refundedTips, methods } = readPayments(scope);
  // Kept in a variable because cashExpected reads its rounded cash row. Without a cash row it is
  // 0.
  const byMethod = ranked(methods);
  return {
    from,
    to,
    grossSales,
    discounts: r2(sumOf(groups, ({ discount }) => discount)),
    refunds: r2(refunds),
    netSales: r2(grossSales - refunds),
    tax: r2(sumOf(groups, ({ tax }) => tax)),
    tips: r2(sumOf(groups, ({ tip }) => tip) - refundedTips),
    serviceCharge: r2(sumOf(groups, ({ serviceCharge }) => serviceCharge)),
    orderCount,
    avgTicket: r2(ratio(grossSales, orderCount)),
    byMethod,
    byUser: ranked(users.rows()),
    byCategory: ranked(salesByCategory(scope)),
    byHour: ranked(hours.rows()).sort((a, b) => a.hour.localeCompare(b.hour)),
    voids: countBills(`${VOIDED_IN_PERIOD} AND ${branchClause}`, scope),
    branches: hasOnlineOrders() ? listBranches().map(({ id, name }) => ({ id, name })) : [],
    cashExpected: byMethod.find(({ method }) => method === 'cash')?.amount ?? 0,
  };
}
