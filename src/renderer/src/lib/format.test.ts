import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import * as format from './format';

const { compactMoney, configureCurrency, elapsed, initials, money, relative } = format;
const MINUTE = 60_000;
const NOW = new Date(2026, 1, 11, 14, 5).getTime();

/** Digits as the computer's own language writes them, whichever that is. */
const local = (value: number) => value.toLocaleString(undefined, { minimumFractionDigits: 2 });

beforeEach(() => vi.useFakeTimers({ now: NOW }));
afterEach(() => {
  vi.useRealTimers();
  configureCurrency('', '');
});

test('money takes its sign before the symbol, and zero has none', () => {
  expect(money(null)).toBe(`$${local(0)}`);
  expect(money(-0.5)).toBe(`-$${local(0.5)}`);
  expect(money(5, { sign: true })).toBe(`+$${local(5)}`);
  expect(money(0, { sign: true })).toBe(`$${local(0)}`);
  expect(money(-0.001)).toBe(`$${local(0)}`);
  configureCurrency('LKR', 'Rs ');
  expect(money(1234.5)).toBe(`Rs ${local(1234.5)}`);
  configureCurrency('', '');
  expect([format.currencyCode(), format.currencySymbol()]).toEqual(['USD', '$']);
});

test.each([
  [-1500, '-$1.5k'],
  [2_345_678, '$2.3M'],
  [999_950, '$1000.0k'],
  [-999, `-$${local(999)}`],
])('compact money of %d is %s', (amount, text) => {
  expect(compactMoney(amount)).toBe(text);
});

test.each([
  [undefined, '—'],
  [-5, '0m'],
  [59, '59m'],
  [65, '1h 05m'],
  [26 * 60 + 30, '26h 30m'],
])('%s minutes last %s', (minutes, text) => {
  expect(elapsed(minutes && NOW - minutes * MINUTE)).toBe(text);
});

test.each([
  [-10, 'just now'],
  [59 / 60, 'just now'],
  [5, '5 min ago'],
  [60, '1h ago'],
  [6 * 24 * 60, '6d ago'],
  [7 * 24 * 60, format.date(NOW - 7 * 24 * 60 * MINUTE)],
])('%d minutes back is %s', (minutes, text) => {
  expect(relative(NOW - minutes * MINUTE)).toBe(text);
});

test('a missing or impossible time is a dash', () => {
  for (const write of [format.time, format.date, format.dateTime, relative]) {
    expect([write(0), write(null), write(Number.NaN)]).toEqual(['—', '—', '—']);
  }
  expect(format.dateTime(NOW)).toBe(`${format.date(NOW)} · ${format.time(NOW)}`);
});

test('initials are those of the first two words', () => {
  expect(['  front desk  team ', 'mira', ' ', null].map(initials)).toEqual(['FD', 'M', '', '']);
});
