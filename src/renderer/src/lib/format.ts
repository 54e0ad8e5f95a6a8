// Amounts, counts, times and names as the short texts that every screen shows.
import { dayStart, isDay } from '@shared/days';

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
type Moment = number | null | undefined;

const CENTS = new Intl.NumberFormat(undefined, {
  minimumFractionDigits: 2,
  maximumFractionDigits: 2,
});
const PLAIN = new Intl.NumberFormat(undefined, { maximumFractionDigits: 3 });
const CLOCK = new Intl.DateTimeFormat(undefined, { hour: '2-digit', minute: '2-digit' });
const HOUR = new Intl.DateTimeFormat(undefined, { hour: 'numeric' });
const CALENDAR = new Intl.DateTimeFormat(undefined, {
  day: 'numeric',
  month: 'short',
  year: 'numeric',
});

/** Amounts may come straight from a field or an old record. */
function read(amount: Amount): number {
  const value = Number(amount ?? 0);
  return Number.isFinite(value) ? value : 0;
}

export function money(amount: Amount, { sign = false }: { sign?: boolean } = {}): string {
  const value = read(amount);
  const digits = CENTS.format(Math.abs(value));
  // What rounds to zero carries no sign: a leftover of -0.001 is no debt.
  const zero = digits === CENTS.format(0);
  const mark = zero ? '' : value < 0 ? '-' : sign ? '+' : '';
  return mark + symbol + digits;
}

export function compactMoney(amount: Amount): string {
  const value = read(amount);
  const size = Math.abs(value);
  if (size < 1000) return money(value);
  const [unit, letter] = size >= 1_000_000 ? [1_000_000, 'M'] : [1000, 'k'];
  return `${value < 0 ? '-' : ''}${symbol}${(size / unit).toFixed(1)}${letter}`;
}

export const num = (value: Amount) => PLAIN.format(read(value));

/** A fraction as a whole percentage. */
export const pct = (fraction: number) => `${Math.round(fraction * 100)}%`;

/** Nothing for a missing, zero or impossible time. */
function write(format: Intl.DateTimeFormat, moment: Moment): string {
  return moment && Math.abs(moment) <= 8.64e15 ? format.format(moment) : MISSING;
}

export const time = (moment: Moment) => write(CLOCK, moment);
export const date = (moment: Moment) => write(CALENDAR, moment);

/** Formats a "YYYY-MM-DD" day like `date`; empty for an empty or invalid string. */
export const formatDay = (day: string) => (isDay(day) ? CALENDAR.format(dayStart(day)) : '');

/** "9 AM" or "09", depending on the locale. */
export const hourName = (hour: number) => HOUR.format(new Date(2000, 0, 1, hour % 24));

export function dateTime(moment: Moment): string {
  const day = date(moment);
  return day === MISSING ? day : `${day} · ${time(moment)}`;
}

export function elapsed(start: Moment, end: number = Date.now()): string {
  if (!start) return MISSING;
  const minutes = Math.max(0, Math.floor((end - start) / 60_000));
  if (minutes < 60) return `${minutes}m`;
  return `${Math.floor(minutes / 60)}h ${String(minutes % 60).padStart(2, '0')}m`;
}

export function relative(moment: Moment): string {
  if (!moment) return MISSING;
  const minutes = Math.floor((Date.now() - moment) / 60_000);
  if (minutes < 1) return 'just now';
  if (minutes < 60) return `${minutes} min ago`;
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return `${hours}h ago`;
  const days = Math.floor(hours / 24);
  return days < 7 ? `${days}d ago` : date(moment);
}

export function initials(name: string | null | undefined): string {
  const words = (name ?? '').split(/\s+/).filter(Boolean).slice(0, 2);
  return words.map((word) => [...word][0]?.toUpperCase()).join('');
}
