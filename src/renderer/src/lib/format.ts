// Formats amounts, counts, times and names for display.

import { dayStart, isDay } from '@shared/days';
import { LOCALE } from '@shared/locale';
import { twoDigits } from '@shared/numbers';

const MISSING = '—';

let code = 'USD';
let symbol = '$';

export function configureCurrency(newCode: string, newSymbol: string): void {
  code = newCode || 'USD';
  symbol = newSymbol || '$';
}

export const currencyCode = () => code;
export const currencySymbol = () => symbol;

type Amount = number | null | undefined;
type Timestamp = number | null | undefined;

const CENTS = new Intl.NumberFormat(LOCALE, {
  minimumFractionDigits: 2,
  maximumFractionDigits: 2,
});
const FINE = new Intl.NumberFormat(LOCALE, {
  minimumFractionDigits: 2,
  maximumFractionDigits: 4,
});
const PLAIN = new Intl.NumberFormat(LOCALE, { maximumFractionDigits: 3 });
const CLOCK = new Intl.DateTimeFormat(LOCALE, { hour: '2-digit', minute: '2-digit' });
const CALENDAR = new Intl.DateTimeFormat(LOCALE, {
  day: 'numeric',
  month: 'short',
  year: 'numeric',
});

/** Returns 0 for anything that isn't a finite number, as can come from a field or an old record. */
function toFinite(amount: Amount): number {
  const value = Number(amount ?? 0);
  return Number.isFinite(value) ? value : 0;
}

export function money(amount: Amount, { sign = false }: { sign?: boolean } = {}): string {
  const value = toFinite(amount);
  const digits = CENTS.format(Math.abs(value));
  // An amount that rounds to zero gets no sign, so -0.001 doesn't look like a debt.
  const zero = digits === CENTS.format(0);
  const mark = zero ? '' : value < 0 ? '-' : sign ? '+' : '';
  return mark + symbol + digits;
}

/** What one unit costs: ink that is counted by the milligram costs less than a cent. */
export const unitCost = (amount: Amount) => symbol + FINE.format(toFinite(amount));

export function compactMoney(amount: Amount): string {
  const value = toFinite(amount);
  const size = Math.abs(value);
  if (size < 1000) return money(value);
  const [unit, letter] = size >= 1_000_000 ? [1_000_000, 'M'] : [1000, 'k'];
  return `${value < 0 ? '-' : ''}${symbol}${(size / unit).toFixed(1)}${letter}`;
}

export const num = (value: Amount) => PLAIN.format(toFinite(value));

/** Returns a dash for a missing, zero or out-of-range timestamp. */
function formatTimestamp(format: Intl.DateTimeFormat, timestamp: Timestamp): string {
  return timestamp && Math.abs(timestamp) <= 8.64e15 ? format.format(timestamp) : MISSING;
}

/** Reads a time that a server sent as a number or as a date text. NaN, shown as a dash, if neither. */
export const toTimestamp = (value: number | string | null | undefined): number =>
  typeof value === 'number' ? value : Date.parse(value ?? '');

export const time = (timestamp: Timestamp) => formatTimestamp(CLOCK, timestamp);
export const date = (timestamp: Timestamp) => formatTimestamp(CALENDAR, timestamp);

/** Formats a "YYYY-MM-DD" day like `date`; empty for an empty or invalid string. */
export const formatDay = (day: string) => (isDay(day) ? CALENDAR.format(dayStart(day)) : '');

export function dateTime(timestamp: Timestamp): string {
  const day = date(timestamp);
  return day === MISSING ? day : `${day} · ${time(timestamp)}`;
}

export function elapsed(start: Timestamp, end: number = Date.now()): string {
  if (!start) return MISSING;
  const minutes = Math.max(0, Math.floor((end - start) / 60_000));
  if (minutes < 60) return `${minutes}m`;
  return `${Math.floor(minutes / 60)}h ${twoDigits(minutes % 60)}m`;
}

export function relative(timestamp: Timestamp): string {
  if (!timestamp) return MISSING;
  const minutes = Math.floor((Date.now() - timestamp) / 60_000);
  if (minutes < 1) return 'just now';
  if (minutes < 60) return `${minutes} min ago`;
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return `${hours}h ago`;
  const days = Math.floor(hours / 24);
  return days < 7 ? `${days}d ago` : date(timestamp);
}

export function initials(name: string | null | undefined): string {
  const words = (name ?? '').split(/\s+/).filter(Boolean).slice(0, 2);
  return words.map((word) => [...word][0]?.toUpperCase()).join('');
}

/** Joins the facts that are present. */
export const joinFacts = (...facts: (string | false | null | undefined)[]): string =>
  facts.filter(Boolean).join(' · ');

/** "room_service" becomes "Room service". */
export const roleName = (role: string): string =>
  role.charAt(0).toUpperCase() + role.slice(1).replaceAll('_', ' ');
