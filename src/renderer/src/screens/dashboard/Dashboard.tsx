// The live view of sales and store performance.
import { hasRole } from '@shared/roles';
import type { ReportRange } from '@shared/routes/reports';
import { useState } from 'react';
import { api } from '../../lib/api';
import { joinFacts } from '../../lib/format';
import { useApp, useLoad } from '../../state';
import {
  Button,
  ErrorBoundary,
  Notice,
  Page,
  Segmented,
  type SegmentedOption,
  Select,
} from '../../ui';
import { BranchCompare } from './BranchCompare';
import { DashboardGst } from './DashboardGst';
import { DashboardReturns } from './DashboardReturns';
import { Headline } from './Headline';
import { Insights } from './insights/Insights';
import { ItemsPerformance, SalesStatistic, ServiceScore } from './panels';
import { RecentTransactions } from './RecentTransactions';
import { useBranchView } from './use-branch-view';

const RANGES: SegmentedOption<ReportRange>[] = [
  { value: 'day', label: 'Day' },
  { value: 'week', label: 'Week' },
  { value: 'month', label: 'Month' },
  { value: 'year', label: 'Year' },
];

const LIVE = { pollMs: 60_000, discardStale: true };

export function Dashboard() {
  const storeName = useApp(({ settings }) => settings?.storeName);
  const isManager = useApp(({ user }) => hasRole(user?.role, 'manager'));
  const [range, setRange] = useState<ReportRange>('day');
  const { isReady, isComparing, branch, name, options, view, setView } = useBranchView();
  const stats = useLoad(() => api.reports.dashboard(range, branch), [range, branch], {
    ...LIVE,
    enabled: isReady && !isComparing,
  });
  const comparison = useLoad(() => api.reports.branchCompare(range), [range], {
    ...LIVE,
    enabled: isComparing,
  });
  const shown = isComparing ? comparison : stats;
  const figures = { stats: stats.data, loading: !isReady || stats.loading };
  // Reports are computed one at a time, so the slower cards wait for the first headline figures.
  const [hasHeadline, setHasHeadline] = useState(false);
  if (!hasHeadline && !figures.loading) setHasHeadline(true);

  return (
    <Page
      eyebrow="Live telemetry"
      title="Sales & store performance"
      subtitle={joinFacts(storeName, name)}
      bodyKey={String(isComparing)}
      actions={
        <>
          {options && (
            <Select
              aria-label="Branch"
              className="w-60"
              options={options}
              value={view}
              onChange={({ target }) => setView(target.value)}
            />
          )}
          <Segmented aria-label="Period" options={RANGES} value={range} onChange={setRange} />
          <Button icon="refresh" loading={shown.loading} onClick={shown.reload}>
            Refresh
          </Button>
        </>
      }
    >
      {isComparing ? (
        <BranchCompare load={comparison} />
      ) : (
        <>
          {stats.error && (
            <Notice tone="danger" title="The figures could not be loaded.">
              {stats.error}
            </Notice>
          )}
          <Headline {...figures} />
          {isManager && (
            <ErrorBoundary>
              <DashboardGst canLoad={hasHeadline} hasBranches={options !== null} />
              <DashboardReturns />
            </ErrorBoundary>
          )}
          <div className="grid grid-cols-1 gap-4 lg:grid-cols-3">
            <SalesStatistic {...figures} />
            <ServiceScore {...figures} />
            <ItemsPerformance {...figures} />
            <RecentTransactions {...figures} />
          </div>
          {isManager && hasHeadline && (
            <ErrorBoundary>
              <Insights />
            </ErrorBoundary>
          )}
        </>
      )}
    </Page>
  );
}
