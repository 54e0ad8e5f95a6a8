// Reads each branch's figures for the branch comparison.
import { r2 } from '@shared/money';
import { sumOf } from '@shared/numbers';
import { formatAmount } from '@shared/receipt/format';
import type { BranchComparison } from '@shared/routes/insights';
import type { Period, ReportRange } from '@shared/routes/reports';
import { sql } from '../../database/sql';
import { listBranches } from '../accounts/branches';
import { getSetting } from '../core/settings';
import { BRANCH_OF_BILL } from '../sales/orders';
import {
  branchClause,
  CREATED_IN_PERIOD,
  countBills,
  JOIN_LINES,
  quarterHour,
  SOLD,
  scopeOf,
  VOIDED_IN_PERIOD,
} from './bills';
import { type BranchFigures, compareBranches } from './branch-comparison';
import { hourOf, previousPeriod, rangeBounds } from './periods';

type BillGroup = { branch: string } & Record<
  'at' | 'bills' | 'total' | 'discount' | 'memberTotal' | 'refunds',
  number
>;

const billGroups = (period: Period): BillGroup[] =>
  sql<BillGroup>(
    `SELECT ${quarterHour('o.created_at')} AS at, ${BRANCH_OF_BILL} AS branch, count(*) AS bills,
       total(o.total) AS total, total(o.discount) AS discount,
       total(iif(o.customer_id <> '', o.total, 0)) AS memberTotal,
       total(o.status = 'refunded') AS refunds
     FROM orders o WHERE ${CREATED_IN_PERIOD} AND ${SOLD} GROUP BY 1, 2`,
  ).all(period);

const itemSales = (period: Period) =>
  sql<{ branch: string; name: string; qty: number; revenue: number }>(
    `SELECT ${BRANCH_OF_BILL} AS branch, i.name, total(i.qty) AS qty, total(i.line_total) AS revenue
     FROM orders o ${JOIN_LINES} WHERE ${CREATED_IN_PERIOD} AND ${SOLD}
     GROUP BY i.name, 1 ORDER BY revenue DESC`,
  ).all(period);

function readFigures(period: Period): BranchFigures[] {
  const allGroups = billGroups(period);
  const allEarlier = billGroups(previousPeriod(period));
  const allItems = itemSales(period);
  return listBranches().map(({ id, name }) => {
    const isHere = ({ branch }: { branch: string }) => branch === id;
    const groups = allGroups.filter(isHere);
    const items = allItems.filter(isHere);
    const hourly = Array<number>(24).fill(0);
    for (const { at, total } of groups) {
      const hour = hourOf(at);
      hourly[hour] = (hourly[hour] ?? 0) + total;
    }
    return {
      id,
      name,
      revenue: r2(sumOf(groups, ({ total }) => total)),
      prevRevenue: r2(sumOf(allEarlier.filter(isHere), ({ total }) => total)),
      bills: sumOf(groups, ({ bills }) => bills),
      items: sumOf(items, ({ qty }) => qty),
      discount: r2(sumOf(groups, ({ discount }) => discount)),
      memberRevenue: r2(sumOf(groups, ({ memberTotal }) => memberTotal)),
      refunds: sumOf(groups, ({ refunds }) => refunds),
      voids: countBills(`${VOIDED_IN_PERIOD} AND ${branchClause}`, scopeOf(period, id)),
      hourly,
      topItems: items.slice(0, 5).map(({ name, revenue }) => ({ name, revenue: r2(revenue) })),
    };
  });
}

export function branchComparison(range: ReportRange, now: number): BranchComparison {
  const symbol = getSetting('currencySymbol') || '$';
  const money = (amount: number) => formatAmount(amount, symbol);
  return compareBranches(readFigures(rangeBounds(range, now)), money);
}
