/*
 * Pins the results of tax arithmetic, rate formatting and cent rounding.
 */
import { expect, it } from 'vitest';
import { r2 } from './money';
import { ratePct, taxOn } from './tax';

it('computes inclusive and exclusive tax', () => {
  expect(taxOn(100, 18, false)).toBe(18);
  // An inclusive 118 holds 118 - 118 / 1.18 = 18 of tax; `r2` absorbs the floating-point error of
  // the division.
  expect(r2(taxOn(118, 18, true))).toBe(18);
  expect(taxOn(100, 0, false)).toBe(0);
  expect(taxOn(100, -5, true)).toBe(0);
  expect(taxOn(Number.NaN, 18, false)).toBe(0);
});

it('formats a rate without trailing zeros', () => {
  expect([9, 2.5, 4.4375].map(ratePct)).toEqual(['9', '2.5', '4.438']);
});

it('rounds half cents up despite floating-point error', () => {
  expect([1.035, 0.625, -0.125].map(r2)).toEqual([1.04, 0.63, -0.12]);
});
