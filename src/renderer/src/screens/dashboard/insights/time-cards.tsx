// The insight cards about when customers shop.

import type { InsightsReport } from '@shared/routes/insights';
import { hourName, plural } from '@shared/words';
import { Badge, SettingsCard } from '../../../ui';
import { ColumnChart, Heatmap } from '../../../ui/charts';

/**
 * The peak is matched on the full day name, before the label is cut to three letters: "Saturday"
 * is compared and "Sat" is shown. Without a peak day there is no badge.
 */
export function BusiestDays({ report: { weekdays, peak } }: { report: InsightsReport }) {
  return (
    <SettingsCard
      icon="calendar"
      title="Busiest days"
      description="Average sales on each day of the week"
      aside={peak.day && <Badge>Best: {peak.day}</Badge>}
    >
      <ColumnChart
        columns={weekdays.map(({ label, avgRevenue, bills }) => ({
          label: label.slice(0, 3),
          value: avgRevenue,
          note: plural(bills, 'bill'),
          isStressed: label === peak.day,
        }))}
      />
    </SettingsCard>
  );
}

/**
 * The peak window covers two hours, so its first hour and the next one are stressed. The remainder
 * by 24 carries it over midnight: a window from 23 stresses 23 and 0.
 */
export function BusiestTimes({ report: { hours, peak } }: { report: InsightsReport }) {
  const { window: best } = peak;
  // The chart keeps one idle hour on either side of the trading hours. With first sales at
  // position 8 and last at 20, the slice runs from 7 up to but not including 22. If no hour has
  // bills both searches give -1, and `Math.max` stops the start from turning negative, which
  // `slice` would count from the end.
  const first = hours.findIndex(({ bills }) => bills > 0);
  const last = hours.findLastIndex(({ bills }) => bills > 0);
  return (
    <SettingsCard
      icon="clock"
      title="Busiest times"
      description="Sales by hour of the day"
      aside={
        best && (
          <Badge>
            Peak {hourName(best.from)}–{hourName(best.to)} · {best.share}%
          </Badge>
        )
      }
    >
      <ColumnChart
        columns={hours.slice(Math.max(0, first - 1), last + 2).map(({ hour, revenue, bills }) => ({
          label: hourName(hour),
          value: revenue,
          note: plural(bills, 'bill'),
          isStressed: best !== null && (hour === best.from || hour === (best.from + 1) % 24),
        }))}
      />
    </SettingsCard>
  );
}

/**
 * The row names come from the same report as the heat values, in the order given there.
 */
export function WeekHeat({ report }: { report: InsightsReport }) {
  return (
    <SettingsCard
      icon="grid"
      title="When customers shop"
      description="Each square is one hour on one day of the week — darker means more sales"
    >
      <Heatmap heat={report.heat} weekdays={report.weekdays.map(({ label }) => label)} />
    </SettingsCard>
  );
}
