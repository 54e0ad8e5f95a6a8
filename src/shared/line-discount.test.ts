import { expect, test } from 'vitest';
import { discountAfterChange } from './line-discount';

test.each([
  ['falls with the amount', 10, 50, 10, 2],
  ['is rounded to cents', 10, 30, 20, 6.67],
  ['stays when the amount rises', 10, 50, 60, 10],
  ['is capped at the line', 60, 10, 10, 10],
  ['goes with a line that costs nothing', 5, 10, 0, 0],
  ['is none on a line priced below zero', 5, 10, -2, 0],
])('a line discount %s', (_case, discount, before, after, kept) => {
  expect(discountAfterChange(discount, before, after)).toBe(kept);
});
