// The days on one page of the calendar.

import { dayStart, isDay, iso } from '@shared/days';
import { LOCALE } from '@shared/locale';

export interface Month {
  year: number;
  /** Zero-based, as in `Date`. */
  month: number;
}

/** Returns the month of a "YYYY-MM-DD" day, or null for an empty or invalid string. */
export function parse(day: string): Month | null {
  if (!isDay(day)) return null;
  const date = new Date(dayStart(day));
  return { year: date.getFullYear(), month: date.getMonth() };
}

const WEEKDAY = new Intl.DateTimeFormat(LOCALE, { weekday: 'short' });

/** Weekday labels, Sunday first (2 January 2000 was a Sunday). */
export const WEEK = Array.from({ length: 7 }, (_, i) => WEEKDAY.format(new Date(2000, 0, 2 + i)));

/** 42 days from a Sunday, so that every month fits and the calendar never changes its height. */
export function monthPage({ year, month }: Month): string[] {
  const leadingDays = new Date(year, month, 1).getDay();
  return Array.from({ length: 42 }, (_, i) => iso(year, month, 1 - leadingDays + i));
}
