// The dashboard's last section: what sells, who buys it and when, over its own period.

import type { InsightsReport } from '@shared/routes/insights';
import type { ReportRange } from '@shared/routes/reports';
import { plural } from '@shared/words';
import { useState } from 'react';
import { api } from '../../../lib/api';
import { money } from '../../../lib/format';
import { useLoad } from '../../../state';
import {
  Card,
  CardGrid,
  EmptyState,
  Icon,
  Loaded,
  Segmented,
  type SegmentedOption,
  SettingsCard,
  Skeleton,
} from '../../../ui';
import { Customers } from './Customers';
import { Activity, BestSellers, Categories } from './item-cards';
import { BusiestDays, BusiestTimes, WeekHeat } from './time-cards';

/**
 * The values go to the report request unchanged, so they must stay valid `ReportRange` names. The
 * labels are free to change.
 */
const RANGES: SegmentedOption<ReportRange>[] = [
  { value: 'week', label: 'Last 7 days' },
  { value: 'month', label: 'Last 30 days' },
  { value: 'year', label: 'Last 12 months' },
  { value: 'all', label: 'All time' },
];

/**
 * The header stands outside `Loaded`, so the period control stays usable while the cards load and
 * when the period has no sales. The empty message depends on that, as it suggests trying a longer
 * period. The cards themselves take the whole report as their one prop and make no requests of
 * their own.
 */
export function Insights() {
  // This period belongs to the insights alone and is not tied to any other on the page. It must
  // start as one of the values in RANGES for the control to show a choice.
  const [range, setRange] = useState<ReportRange>('month');
  // The range is both the argument of the request and its dependency. Without it in the list,
  // choosing another period would move the control but leave the old figures in place.
  const insights = useLoad(() => api.reports.insights(range), [range], { discardStale: true });
  // Read here as well because the header sentence needs it before `Loaded` hands a report to the
  // cards. It can be undefined there, and with no data or 0 bills the sentence simply ends after
  // "when"; with 12 bills it goes on "from 12 bills worth" and the revenue.
  const { data } = insights;
  return (
    <>
      <header className="mt-5 flex flex-wrap items-end justify-between gap-3">
        <div>
          <p className="mb-1 flex items-center gap-1.5 caption text-brand-ink">
            <Icon name="sparkle" size={14} /> Grow the business
          </p>
          <h2 className="text-xl font-bold tracking-tight">Business insights</h2>
          <p className="text-muted">
            What sells, who buys it and when
            {data &&
              data.bills > 0 &&
              ` — from ${plural(data.bills, 'bill')} worth ${money(data.revenue)}`}
            .
          </p>
        </div>
        <Segmented
          aria-label="Insights period"
          options={RANGES}
          value={range}
          onChange={setRange}
        />
      </header>
      <Loaded
        load={insights}
        placeholder={
          <CardGrid>
            {[1, 2, 3, 4].map((block) => (
              <Skeleton key={block} className="h-80" />
            ))}
          </CardGrid>
        }
        isEmpty={({ bills }) => bills === 0}
        empty={
          <Card>
            <EmptyState
              icon="chart"
              title="No sales in this period"
              detail="Insights appear as soon as a few bills are paid. Try a longer period."
            />
          </Card>
        }
      >
        {(report) => (
          <>
            <Activity report={report} />
            {report.tips.length > 0 && <Suggestions report={report} />}
            <div className="grid grid-cols-1 gap-4 xl:grid-cols-[minmax(0,1.4fr)_minmax(0,1fr)]">
              <BestSellers report={report} />
              <Categories report={report} />
            </div>
            <Customers report={report} />
            <div className="grid grid-cols-1 gap-4 xl:grid-cols-2">
              <BusiestDays report={report} />
              <BusiestTimes report={report} />
            </div>
            <WeekHeat report={report} />
          </>
        )}
      </Loaded>
    </>
  );
}

/**
 * The caller renders this only when there is at least one tip, since the card has no empty state
 * and would show a bare title. The text of a tip is its key, so the tips of one report must differ
 * from each other.
 */
function Suggestions({ report }: { report: InsightsReport }) {
  return (
    <SettingsCard icon="sparkle" title="What the numbers suggest">
      <ul className="grid gap-2.5 lg:grid-cols-2">
        {report.tips.map((tip) => (
          <li key={tip} className="flex gap-2.5 rounded-field bg-brand-soft/60 px-3.5 py-3">
            <Icon name="check" size={17} className="mt-0.5 text-brand-ink" />
            {tip}
          </li>
        ))}
      </ul>
    </SettingsCard>
  );
}
