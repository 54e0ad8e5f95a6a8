/*
 * Checks the display formatters with the clock frozen at NOW, so that ages and elapsed times come
 * out exact. The currency is state inside `./format` that outlives a test, so it is put back to
 * its defaults after each one.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import * as format from './format';

const { compactMoney, configureCurrency, elapsed, initials, money, relative, unitCost } = format;
const MINUTE = 60_000;
const NOW = new Date(2026, 1, 11, 14, 5).getTime();

/** Formats in the machine's locale, so the tests pass in any locale. */
const local = (value: number) => value.toLocaleString(undefined, { minimumFractionDigits: 2 });

beforeEach(() => vi.useFakeTimers({ now: NOW }));
afterEach(() => {
  vi.useRealTimers();
  configureCurrency('', '');
});

it('puts the sign before the currency symbol, and none on zero', () => {
  expect(money(null)).toBe(`$${local(0)}`);
  expect(money(-0.5)).toBe(`-$${local(0.5)}`);
  expect(money(5, { sign: true })).toBe(`+$${local(5)}`);
  expect(money(0, { sign: true })).toBe(`$${local(0)}`);
  expect(money(-0.001)).toBe(`$${local(0)}`);
  configureCurrency('LKR', 'Rs ');
  expect(money(1234.5)).toBe(`Rs ${local(1234.5)}`);
  // Unit costs keep up to four decimals, so 0.004 stays visible where `money` would round it to
  // 0.00.
  expect([unitCost(0.004), unitCost(1.5)]).toEqual([`Rs ${local(0.004)}`, `Rs ${local(1.5)}`]);
  configureCurrency('', '');
  expect([format.currencyCode(), format.currencySymbol()]).toEqual(['USD', '$']);
});

it.each([
  [-1500, '-$1.5k'],
  [2_345_678, '$2.3M'],
  [999_950, '$1000.0k'],
  [-999, `-$${local(999)}`],
])('formats %d compactly as %s', (amount, text) => {
  // The unit is chosen before rounding: 999,950 is under a million, so it is divided by 1000, and
  // 999.95 rounds up to 1000.0k.
  expect(compactMoney(amount)).toBe(text);
});

it.each([
  [undefined, '—'],
  [-5, '0m'],
  [59, '59m'],
  [65, '1h 05m'],
  [26 * 60 + 30, '26h 30m'],
])('formats %s elapsed minutes as %s', (minutes, text) => {
  // `minutes &&` hands undefined on as a missing start. With -5 the start lies five minutes ahead,
  // and the negative difference is clamped to 0m.
  expect(elapsed(minutes && NOW - minutes * MINUTE)).toBe(text);
});

it.each([
  [-10, 'just now'],
  [59 / 60, 'just now'],
  [5, '5 min ago'],
  [60, '1h ago'],
  [6 * 24 * 60, '6d ago'],
  [7 * 24 * 60, format.date(NOW - 7 * 24 * 60 * MINUTE)],
])('formats %d minutes ago as %s', (minutes, text) => {
  // Minutes are rounded down, so 59 seconds is still "just now". At seven full days the calendar
  // date takes over.
  expect(relative(NOW - minutes * MINUTE)).toBe(text);
});

it('shows a dash for a missing or invalid time', () => {
  for (const write of [format.time, format.date, format.dateTime, relative]) {
    expect([write(0), write(null), write(Number.NaN)]).toEqual(['—', '—', '—']);
  }
  expect(format.dateTime(NOW)).toBe(`${format.date(NOW)} · ${format.time(NOW)}`);
});

it('takes initials from the first two words', () => {
  expect(['  front desk  team ', 'mira', ' ', null].map(initials)).toEqual(['FD', 'M', '', '']);
});
