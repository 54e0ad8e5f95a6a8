import { afterEach, describe, expect, it } from 'vitest';
import { dayEnd, dayStart, dayString, daysUntil, guestTime, isoDay, localDate } from './days';

const zone = process.env.TZ;
afterEach(() => {
  if (zone === undefined) delete process.env.TZ;
  else process.env.TZ = zone;
});

describe.each(['Pacific/Auckland', 'Asia/Kolkata', 'America/Los_Angeles'])('in %s', (name) => {
  it('uses the local day, not the UTC day', () => {
    process.env.TZ = name;
    const early = new Date(2026, 1, 11, 0, 30).getTime();
    const late = new Date(2026, 1, 11, 23, 45).getTime();
    expect([early, late].map(dayString)).toEqual(['2026-02-11', '2026-02-11']);
    expect(localDate(late)).toBe('2026-02-11T23:45');
    expect(dayString(dayStart('2026-02-11') - 1)).toBe('2026-02-10');
    expect(dayEnd('2026-02-11') + 1).toBe(dayStart('2026-02-12'));
  });
});

it.each([
  ['America/Los_Angeles', '2026-03-08', 23],
  // Clocks go from 24:00 back to 23:00, or from 00:00 forward to 01:00.
  ['Africa/Cairo', '2026-10-29', 25],
  ['Africa/Cairo', '2026-04-24', 23],
  ['America/Santiago', '2026-04-04', 25],
])('in %s, %s has %i hours', (name, day, hours) => {
  process.env.TZ = name;
  expect(dayEnd(day) + 1 - dayStart(day)).toBe(hours * 3_600_000);
  expect([dayStart(day), dayEnd(day)].map(dayString)).toEqual([day, day]);
});

it('counts calendar days regardless of the hour and of daylight saving', () => {
  process.env.TZ = 'America/Los_Angeles';
  const late = new Date('2024-01-15T23:59:00').getTime();
  expect(isoDay(30, late)).toBe('2024-02-14');
  expect(daysUntil('2024-01-15', late)).toBe(0);
  expect(daysUntil('2024-01-14', late)).toBe(-1);
  expect(daysUntil('2024-07-15', late)).toBe(182);
});

it("ends the guests' day at 2:00, also when the clocks go back and 1:30 comes twice", () => {
  process.env.TZ = 'Europe/London';
  const days = ['00:30', '01:30', '02:00'].map((time) =>
    dayString(guestTime(Date.parse(`2026-10-25T${time}Z`))),
  );
  expect(days).toEqual(['2026-10-24', '2026-10-24', '2026-10-25']);
});
