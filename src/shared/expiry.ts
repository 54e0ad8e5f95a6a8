// Expiry dates: local calendar days written as YYYY-MM-DD.
import { trimmed } from './values';

/** A product counts as expiring from this many days before its date. */
export const EXPIRY_WARN_DAYS = 30;

const DAY_MS = 86_400_000;

/** The day that a text begins with, or null when that is no real calendar day. */
export function cleanExpiry(value: unknown): string | null {
  const day = trimmed(value).slice(0, 10);
  if (!/^\d{4}-\d{2}-\d{2}$/.test(day)) return null;
  const date = new Date(`${day}T00:00:00Z`);
  // The date parser rolls 30 February over into March.
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(day) ? day : null;
}

/** The calendar day `days` days after the one of `from`. */
export function isoDay(days = 0, from = Date.now()): string {
  const date = new Date(from);
  return dayText(new Date(date.getFullYear(), date.getMonth(), date.getDate() + days));
}

/** Whole days from the day of `from` until `day`; negative when it is past. */
export function daysUntil(day: string, from = Date.now()): number {
  const midnight = new Date(from).setHours(0, 0, 0, 0);
  // Rounded, as a day on which the clock changes has 23 or 25 hours.
  return Math.round((new Date(`${day}T00:00:00`).getTime() - midnight) / DAY_MS);
}

/** The local calendar day of a moment. */
export function dayText(date: Date): string {
  const month = String(date.getMonth() + 1).padStart(2, '0');
  const day = String(date.getDate()).padStart(2, '0');
  return `${String(date.getFullYear()).padStart(4, '0')}-${month}-${day}`;
}
