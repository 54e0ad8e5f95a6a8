// Ranks the staff by the work they did in a period.
import { r2 } from '@shared/money';
import type { ReportQuery, StaffReport, StaffRow } from '@shared/routes/reports';
import { sql } from '../../database/sql';
import { branchClause, DATED_BILLS, type Scope, scopeOf, VOIDED_IN_PERIOD } from './bills';
import { ratio, Tally } from './sums';

/**
 * What can be counted straight from the tables. rankStaff works out the average bill and the score
 * once the counts are complete.
 */
type Work = Omit<StaffRow, 'avgBill' | 'score'>;
type Seen = { userId: string; firstAt: number; lastAt: number };
type Count = { userId: string; count: number };

/**
 * The row a person starts with. Someone whose user record is gone still gets a row, so their work
 * stays in the report. The times stay null until a bill or an action dates them.
 */
function noWork(userId: string): Work {
  const user = sql<{ name: string; role: string }>('SELECT name, role FROM users WHERE id = ?').get(
    userId,
  );
  return {
    userId,
    ...(user ?? { name: 'Former staff member', role: '' }),
    bills: 0,
    sales: 0,
    items: 0,
    discounts: 0,
    voids: 0,
    refunds: 0,
    stockChanges: 0,
    otherActions: 0,
    firstAt: null,
    lastAt: null,
  };
}

/**
 * The items come from a subquery for each bill, because joining the lines would add a bill's total
 * once per line.
 */
const billsByUser = (scope: Scope) =>
  sql<Seen & Pick<Work, 'bills' | 'sales' | 'items' | 'discounts'>>(
    `SELECT o.user_id AS userId, count(*) AS bills, total(o.total) AS sales,
       total((SELECT total(qty) FROM order_items WHERE order_id = o.id AND voided = 0)) AS items,
       total(o.discount) AS discounts, min(o.at) AS firstAt, max(o.at) AS lastAt
     FROM ${DATED_BILLS} GROUP BY 1`,
  ).all(scope);

/**
 * A void counts against the user on the bill, not the one who voided it.
 */
const voidsByUser = (scope: Scope) =>
  sql<Count>(
    `SELECT o.user_id AS userId, count(*) AS count FROM orders o
     WHERE ${VOIDED_IN_PERIOD} AND ${branchClause} GROUP BY 1`,
  ).all(scope);

/** Stock work is counted from the stock moves instead. */
const actionsByUser = (scope: Scope) =>
  sql<Seen & Count & { action: string }>(
    `SELECT user_id AS userId, action, count(*) AS count, min(created_at) AS firstAt,
       max(created_at) AS lastAt
     FROM audit_log WHERE created_at BETWEEN @from AND @to AND action NOT GLOB 'stock.*' GROUP BY 1, 2`,
  ).all(scope);

/** Leaves out the moves that sales and refunds make by themselves. */
const stockChangesByUser = (scope: Scope) =>
  sql<Count>(
    `SELECT user_id AS userId, count(*) AS count FROM inventory_moves
     WHERE created_at BETWEEN @from AND @to AND reason NOT IN ('sale', 'used', 'refund') GROUP BY 1`,
  ).all(scope);

/**
 * Drops work without a user and people with nothing counted, such as someone who only signed in.
 * Voids and refunds keep a person listed but add nothing to the score: 5 bills with 15 items give
 * 50 + 15, plus 2 for each other action. Equal scores are ordered by sales.
 */
function rankStaff(rows: readonly Work[]): StaffRow[] {
  return rows
    .filter(
      (row) =>
        row.userId && row.bills + row.stockChanges + row.otherActions + row.voids + row.refunds > 0,
    )
    .map((row) => ({
      ...row,
      sales: r2(row.sales),
      discounts: r2(row.discounts),
      avgBill: r2(ratio(row.sales, row.bills)),
      score: Math.round(row.bills * 10 + row.items + row.stockChanges * 3 + row.otherActions * 2),
    }))
    .sort((a, b) => b.score - a.score || b.sales - a.sales);
}

/** The branch narrows only bills and voids; other work is counted from every branch. */
export function staffReport(query: ReportQuery): StaffReport {
  const scope = scopeOf(query, query.branch);
  const staff = new Tally(noWork);
  // This must run before the actions are read: it overwrites firstAt and lastAt, which the actions
  // then widen.
  for (const row of billsByUser(scope)) Object.assign(staff.of(row.userId), row);
  for (const { userId, count } of voidsByUser(scope)) staff.of(userId).voids = count;
  for (const { userId, action, count, firstAt, lastAt } of actionsByUser(scope)) {
    const work = staff.of(userId);
    // Without the fallback, Math.min would read a null as 0 and date the first work to 1970.
    work.firstAt = Math.min(work.firstAt ?? firstAt, firstAt);
    work.lastAt = Math.max(work.lastAt ?? lastAt, lastAt);
    // A user has one row per action, so these counts are added up. Sign-ins and voids are not
    // counted as other actions, though they have already widened the times above.
    if (action.includes('refund')) work.refunds += count;
    else if (!/^auth\.|void/.test(action)) work.otherActions += count;
  }
  // Stock moves carry no times here, so they leave firstAt and lastAt alone.
  for (const { userId, count } of stockChangesByUser(scope)) staff.of(userId).stockChanges = count;
  return { from: query.from, to: query.to, staff: rankStaff(staff.rows()) };
}
