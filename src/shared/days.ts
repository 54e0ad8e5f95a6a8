// Calendar days in the computer's time zone, as "YYYY-MM-DD" strings that sort and compare correctly.
import { twoDigits } from './numbers';

export const DAY_MS = 86_400_000;

/** Bills use English month names in every locale. */
export const MONTH_NAMES = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
] as const;

/** Builds a day string. `month` is zero-based; out-of-range values roll over as in `Date`. */
export function iso(year: number, month: number, day: number): string {
  return dayString(new Date(year, month, day).getTime());
}

/** The local day of a timestamp: "2026-02-11". Empty for NaN, which a cleared field produces. */
export function dayString(time: number): string {
  if (Number.isNaN(time)) return '';
  const date = new Date(time);
  return `${String(date.getFullYear()).padStart(4, '0')}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}

export const todayIso = (): string => dayString(Date.now());

/**
 * Shifts a time so that its date is the day as guests count it, which ends at 2:00: shortly after
 * midnight they still spend the evening, or come to sleep through that night.
 */
export function guestTime(time = Date.now()): number {
  const date = new Date(time);
  return date.setHours(date.getHours() - 2);
}

/** The day that is `days` calendar days after the timestamp `from`. */
export function isoDay(days = 0, from = Date.now()): string {
  const date = new Date(from);
  return iso(date.getFullYear(), date.getMonth(), date.getDate() + days);
}

/** The value of a datetime-local field: "2026-02-11T23:45". Empty for NaN. */
export function localDate(time: number): string {
  if (Number.isNaN(time)) return '';
  const date = new Date(time);
  return `${dayString(time)}T${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
}

function startAfter(day: string, days: number): number {
  const [year = 0, month = 1, date = 1] = day.split('-').map(Number);
  return new Date(year, month - 1, date + days).getTime();
}

/** The first millisecond of a day. */
export const dayStart = (day: string): number => startAfter(day, 0);

/** The last millisecond of a day. Where clocks go back at midnight, 23:59 comes twice. */
export const dayEnd = (day: string): number => startAfter(day, 1) - 1;

/** Whether the string is a real day; `Date` alone would roll 30 February over into March. */
export const isDay = (text: string): boolean =>
  /^\d{4}-\d\d-\d\d$/.test(text) && dayString(dayStart(text)) === text;

/** Whole days from the day of `from` until `day`; negative for a past day. */
export function daysUntil(day: string, from = Date.now()): number {
  // Rounded because a daylight-saving change makes a day 23 or 25 hours long.
  return Math.round((dayStart(day) - dayStart(dayString(from))) / DAY_MS);
}
