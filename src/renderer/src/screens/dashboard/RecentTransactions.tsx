// The latest receipts, whatever the dashboard's period.
import type { DashboardReport } from '@shared/routes/reports';
import { money, num, relative } from '../../lib/format';
import { useApp } from '../../state';
import {
  Avatar,
  Badge,
  type Column,
  DataTable,
  Dot,
  EmptyState,
  SettingsCard,
  SkeletonRows,
  TitleCell,
} from '../../ui';
import type { Figures } from './figures';

/**
 * Items and When drop out below the `sm` width, which leaves the customer and the value on a
 * narrow screen.
 */
const COLUMNS: Column<DashboardReport['recent'][number]>[] = [
  {
    header: 'Customer',
    grow: true,
    className: 'min-w-44!',
    // The order number sits under the name, so two sales to the same customer can still be told
    // apart.
    cell: ({ customer, orderNo }) => (
      <TitleCell title={customer} detail={orderNo} lead={<Avatar name={customer} size={32} />} />
    ),
  },
  {
    header: 'Items',
    grow: true,
    hideBelow: 'sm',
    className: 'w-1/2 text-muted',
    // An empty list of items shows a dash. The title attribute keeps the whole text within reach
    // on hover.
    cell: ({ items }) => <span title={items}>{items || '—'}</span>,
  },
  { header: 'When', hideBelow: 'sm', className: 'text-muted', cell: ({ at }) => relative(at) },
  { header: 'Value', numeric: true, className: 'font-semibold', cell: ({ value }) => money(value) },
];

/**
 * The rows ignore the period, so the wording depends on whether they could all belong to it. With
 * 8 rows and 40 receipts it reads "the 8 most recent of 40"; with 8 rows and 3 receipts some rows
 * must be older, so it says "of any date".
 */
function caption({ recent, ordersToday }: DashboardReport): string {
  return recent.length <= ordersToday
    ? `Showing the ${recent.length} most recent of ${num(ordersToday)} receipts in this period.`
    : `Showing the most recent receipts of any date; ${num(ordersToday)} in this period.`;
}

/**
 * Loading wins over the data, and a missing report is treated like an empty list. The line at the
 * bottom stands outside that choice and adds its caption as soon as there is a report.
 */
export function RecentTransactions({ stats, loading }: Figures) {
  const userName = useApp(({ user }) => user?.name);
  return (
    <SettingsCard
      icon="receipt"
      title="Recent transactions"
      className="lg:col-span-2"
      aside={
        <Badge tone="muted">
          <Dot pulse /> live
        </Badge>
      }
    >
      {loading ? (
        <SkeletonRows count={5} />
      ) : stats?.recent.length ? (
        <DataTable
          label="Recent transactions"
          columns={COLUMNS}
          rows={stats.recent}
          rowKey={({ id }) => id}
        />
      ) : (
        <EmptyState
          icon="receipt"
          title="No receipts yet today"
          detail="Completed sales appear here as they happen."
        />
      )}
      <p className="mt-auto text-xs text-muted">
        {stats && caption(stats)} Signed in as {userName}.
      </p>
    </SettingsCard>
  );
}
