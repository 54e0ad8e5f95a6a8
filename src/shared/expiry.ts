// Expiry dates of products and stock batches.
import { isDay } from './days';
import { trimmed } from './values';

/** A product counts as expiring this many days before its expiry date. */
export const EXPIRY_WARN_DAYS = 30;

/** Returns the "YYYY-MM-DD" day that the value starts with, or null if it isn't a real day. */
export function cleanExpiry(value: unknown): string | null {
  const day = trimmed(value).slice(0, 10);
  return isDay(day) ? day : null;
}
