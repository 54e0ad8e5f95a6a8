import { expect, it } from 'vitest';
import { cleanExpiry, daysUntil, isoDay } from './expiry';

it.each([
  [' 2025-03-01T10:00', '2025-03-01'],
  ['2024-02-29', '2024-02-29'],
  ['2024-02-30', null],
  ['2024-13-01', null],
  ['01/03/2025', null],
  [null, null],
])('cleans %s', (value, day) => {
  expect(cleanExpiry(value)).toBe(day);
});

it('counts calendar days, whatever the hour and across a change of the clocks', () => {
  const late = new Date('2024-01-15T23:59:00').getTime();
  expect(isoDay(30, late)).toBe('2024-02-14');
  expect(daysUntil('2024-01-15', late)).toBe(0);
  expect(daysUntil('2024-01-14', late)).toBe(-1);
  expect(daysUntil('2024-07-15', late)).toBe(182);
});
