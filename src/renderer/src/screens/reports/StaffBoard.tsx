// The staff, ranked by the work they did in the period.

import type { StaffReport, StaffRow } from '@shared/routes/reports';
import { plural } from '@shared/words';
import { joinFacts, money, num, relative, roleName } from '../../lib/format';
import { Card, type Column, DataTable, EmptyState, Icon, Meter, TitleCell } from '../../ui';

/**
 * The columns are built for each report because the work meter needs the top score to measure
 * against.
 */
const columnsFor = (topScore: number): Column<StaffRow>[] => [
  {
    header: 'Staff member',
    className: 'min-w-52!',
    // The rank is the row's place in the list, counted from one, so it is right only if
    // report.staff comes sorted by score. An empty role reads as "staff", and a null lastAt leaves
    // out the last activity.
    cell: ({ name, role, lastAt }, index) => (
      <TitleCell
        title={`${index + 1}. ${name}`}
        detail={joinFacts(
          roleName(role || 'staff'),
          lastAt !== null && `last active ${relative(lastAt)}`,
        )}
      />
    ),
  },
  { header: 'Bills', numeric: true, cell: ({ bills }) => num(bills) },
  { header: 'Sales', numeric: true, className: 'font-semibold', cell: ({ sales }) => money(sales) },
  { header: 'Items', numeric: true, cell: ({ items }) => num(items) },
  { header: 'Avg bill', numeric: true, cell: ({ avgBill }) => money(avgBill) },
  { header: 'Stock updates', numeric: true, cell: ({ stockChanges }) => num(stockChanges) },
  { header: 'Other actions', numeric: true, cell: ({ otherActions }) => num(otherActions) },
  {
    header: 'Voids / refunds',
    numeric: true,
    // Either one is enough for the warning colour: no voids and two refunds show as a highlighted
    // "0 / 2".
    cell: ({ voids, refunds }) => (
      <span className={voids + refunds > 0 ? 'font-semibold text-warn' : 'text-muted'}>
        {num(voids)} / {num(refunds)}
      </span>
    ),
  },
  {
    header: 'Work',
    hideBelow: 'lg',
    // With a top score of 80, a score of 20 fills a quarter. A score of 2 would give 0.025 and is
    // raised to 0.04, so that the bar can still be seen.
    cell: ({ score }) => <Meter fraction={Math.max(0.04, score / topScore)} className="w-32" />,
  },
];

/**
 * A null report and an empty one are told apart: the first means that this user gets no staff
 * figures, the second that nobody did anything in the period.
 */
export function StaffBoard({ report }: { report: StaffReport | null }) {
  if (!report) {
    return (
      <EmptyState
        icon="users"
        title="Staff report not available"
        detail="Only managers and owners can see it."
      />
    );
  }
  // Takes the first row as the leader without comparing scores, so it relies on the same order as
  // the rank numbers. It is undefined for an empty list.
  const [top] = report.staff;
  if (!top) {
    return (
      <EmptyState
        icon="users"
        title="No staff activity in these dates"
        detail="Bills, stock updates and other actions appear here with who did them."
      />
    );
  }
  // The top score is raised to at least 1 for the meters, since a leader with a score of 0 would
  // make them divide zero by zero.
  return (
    <>
      <Card className="flex items-center gap-4">
        <span className="grid size-12 shrink-0 place-items-center rounded-full bg-brand-soft text-brand-ink">
          <Icon name="star" size={22} />
        </span>
        <div className="min-w-0">
          <p className="caption text-muted">Most work in these dates</p>
          <p className="truncate text-lg font-bold">{top.name}</p>
          <p className="text-muted">
            {plural(top.bills, 'bill')} · {money(top.sales)} sold · {plural(top.items, 'item')} ·{' '}
            {plural(top.stockChanges, 'stock update')} · {plural(top.otherActions, 'other action')}
          </p>
        </div>
      </Card>
      <DataTable
        label="Staff"
        columns={columnsFor(Math.max(1, top.score))}
        rows={report.staff}
        rowKey={({ userId }) => userId}
      />
      <p className="text-xs text-muted">
        Ranked by work done: each bill counts most, then items sold, stock updates (deliveries,
        counts, edits, uploads) and other recorded actions. Every bill shows who took it on the Sale
        page. Refunds, stock updates and other actions are counted on this till only.
      </p>
    </>
  );
}
