import { afterEach, beforeEach, expect, it, vi } from 'vitest';

beforeEach(() => vi.resetModules());
afterEach(() => vi.restoreAllMocks());

it.each([
  ['fa-IR', '27 دسامبر 2026'],
  ['ar-EG', '27 ديسمبر 2026'],
  ['th-TH', '27 ธ.ค. 2026'],
  ['de-DE', '27. Dez. 2026'],
])('writes Gregorian dates and plain digits on a computer in %s', async (locale, day) => {
  const options = new Intl.DateTimeFormat(locale).resolvedOptions();
  vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockReturnValue(options);
  const { date } = await import('../renderer/src/lib/format');
  const { plural } = await import('./words');
  expect(date(new Date(2026, 11, 27).getTime())).toBe(day);
  expect(plural(3, 'night')).toBe('3 nights');
});
