// The periods that the reports page offers.
import { dayEnd, dayStart, isoDay } from '@shared/days';
import type { Period } from '@shared/routes/reports';

/** `first` and `last` are days from today. */
const PRESETS = {
  today: { label: 'Today', first: 0, last: 0 },
  yesterday: { label: 'Yesterday', first: -1, last: -1 },
  week: { label: 'Last 7 days', first: -6, last: 0 },
  month: { label: 'Last 30 days', first: -29, last: 0 },
};

export type PeriodChoice = keyof typeof PRESETS | 'custom';

export interface ReportPeriod extends Period {
  label: string;
}

/** Custom dates with a day missing fall back to today. */
export function bounds(choice: PeriodChoice, fromDay: string, toDay: string): ReportPeriod {
  if (choice === 'custom' && fromDay && toDay) {
    const label = fromDay === toDay ? fromDay : `${fromDay} to ${toDay}`;
    return { from: dayStart(fromDay), to: dayEnd(toDay), label };
  }
  const { label, first, last } = PRESETS[choice === 'custom' ? 'today' : choice];
  return { from: dayStart(isoDay(first)), to: dayEnd(isoDay(last)), label };
}
