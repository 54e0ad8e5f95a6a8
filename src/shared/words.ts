// Wording that both processes use.
import { LOCALE } from './locale';

/** "1 night", "3 nights". */
export const plural = (count: number, one: string, many = `${one}s`) =>
  `${count.toLocaleString(LOCALE)} ${count === 1 ? one : many}`;

/** A fraction as a whole percentage. */
export const pct = (fraction: number) => `${Math.round(fraction * 100)}%`;

const HOUR = new Intl.DateTimeFormat(LOCALE, { hour: 'numeric', timeZone: 'UTC' });

/** "9 AM" or "09", depending on the locale. */
export const hourName = (hour: number) => HOUR.format(Date.UTC(2000, 0, 1, hour));
