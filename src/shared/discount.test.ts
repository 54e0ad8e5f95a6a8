import { expect, test } from 'vitest';
import { discountAt, givenDiscount } from './discount';

test.each([
  ['falls with the amount', 10, 50, 10, 2],
  ['is rounded to cents', 10, 30, 20, 6.67],
  ['is what was given when the amount rises', 10, 50, 60, 10],
  ['is capped at the line', 60, 10, 10, 10],
  ['goes with a line that costs nothing', 5, 10, 0, 0],
  ['is none on a line priced below zero', 5, 10, -2, 0],
])('a line discount %s', (_case, discount, on, amount, kept) => {
  expect(discountAt(amount, givenDiscount({ discount }, on))).toBe(kept);
});

test('what was given is known as long as it explains the discount', () => {
  const given = { discountGiven: 10, discountOn: 30 };
  expect(givenDiscount({ discount: 3.33, ...given }, 10)).toEqual(given);
  const changed = { discountGiven: 3, discountOn: 10 };
  expect(givenDiscount({ discount: 3, ...given }, 10)).toEqual(changed);
});
