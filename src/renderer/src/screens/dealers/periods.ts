// The periods of the dealer report.
import { dayStart, isoDay } from '@shared/days';

/** Each value is a number of days, today included. */
export const PERIODS = [
  { value: 1, label: 'Today' },
  { value: 7, label: '7 days' },
  { value: 30, label: '30 days' },
  { value: 90, label: '90 days' },
  { value: 365, label: '1 year' },
];

export const range = (days: number): [from: number, to: number] => [
  dayStart(isoDay(1 - days)),
  Date.now(),
];
