/*
 * Checks that day strings and day bounds follow the local zone, which each test sets through
 * `process.env.TZ` before it makes any date.
 */
import { afterEach, describe, expect, test } from 'vitest';
import { dayEnd, dayStart, dayString, localDate } from './days';

const zone = process.env.TZ;
afterEach(() => {
  // Assigning undefined would store the text "undefined", so an unset zone is deleted instead.
  if (zone === undefined) delete process.env.TZ;
  else process.env.TZ = zone;
});

describe.each(['Pacific/Auckland', 'Asia/Kolkata', 'America/Los_Angeles'])('in %s', (name) => {
  test('a day is the one on the wall', () => {
    process.env.TZ = name;
    const early = new Date(2026, 1, 11, 0, 30).getTime();
    const late = new Date(2026, 1, 11, 23, 45).getTime();
    expect([early, late].map(dayString)).toEqual(['2026-02-11', '2026-02-11']);
    expect(localDate(late)).toBe('2026-02-11T23:45');
    expect(dayString(dayStart('2026-02-11') - 1)).toBe('2026-02-10');
    expect(dayEnd('2026-02-11') + 1).toBe(dayStart('2026-02-12'));
  });
});

test('the day on which the clocks change is as long as it is', () => {
  process.env.TZ = 'America/Los_Angeles';
  // The clocks skip an hour on this day, so its bounds lie 23 hours apart, not 24.
  expect(dayEnd('2026-03-08') + 1 - dayStart('2026-03-08')).toBe(23 * 3_600_000);
});
