// The periods that reports cover, in the till's time zone.
import { dayEnd, dayStart, dayString, iso, isoDay } from '@shared/days';
import { twoDigits } from '@shared/numbers';
import type { Period, ReportRange } from '@shared/routes/reports';

/** An unknown range covers today. */
export function rangeBounds(range: ReportRange, now: number): Period {
  const to = dayEnd(dayString(now));
  if (range === 'all') return { from: 0, to };
  if (range === 'year') {
    const today = new Date(now);
    return { from: dayStart(iso(today.getFullYear(), today.getMonth() - 11, today.getDate())), to };
  }
  const daysBack = range === 'week' ? 6 : range === 'month' ? 29 : 0;
  return { from: dayStart(isoDay(-daysBack, now)), to };
}

/** The span of the same length that ends just before `from`. */
export const previousPeriod = ({ from, to }: Period): Period => ({
  from: from - (to - from) - 1,
  to: from - 1,
});

export const hourOf = (time: number): number => new Date(time).getHours();

/** "08:00". */
export const clockHour = (hour: number): string => `${twoDigits(hour)}:00`;
