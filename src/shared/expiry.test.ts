import { expect, it } from 'vitest';
import { cleanExpiry } from './expiry';

it.each([
  [' 2025-03-01T10:00', '2025-03-01'],
  ['2024-02-29', '2024-02-29'],
  ['2024-02-30', null],
  ['2024-13-01', null],
  ['01/03/2025', null],
  [null, null],
])('cleans the expiry date %s to %s', (value, day) => {
  expect(cleanExpiry(value)).toBe(day);
});
