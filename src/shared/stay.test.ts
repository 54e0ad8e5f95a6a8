import { expect, test } from 'vitest';
import { staysAfterPaying } from './stay';

const at = (day: number, hour: number, minute = 0) =>
  new Date(2026, 2, day, hour, minute).getTime();

test.each([
  ['pay on arrival', at(1, 15), at(3, 12), at(1, 15, 5), true],
  ['pay on arrival for a few hours', at(1, 9), at(1, 17), at(1, 9, 5), true],
  ['arrive before midnight and pay after it', at(1, 23, 50), at(2, 12), at(2, 0, 10), true],
  ['pay the day before they leave', at(1, 15), at(3, 12), at(2, 9), true],
  ['pay for a drink at midnight before they leave', at(1, 15), at(3, 12), at(3, 0, 4), true],
  ['pay on the morning they leave', at(1, 15), at(3, 12), at(3, 7), false],
  ['pay after their check-out', at(1, 15), at(3, 12), at(3, 12), false],
  ['have no agreed check-out', at(1, 15), null, at(3, 9), true],
])('guests who %s: stay on or not', (_case, checkedInAt, checkOutAt, now, staysOn) => {
  expect(staysAfterPaying(checkedInAt, checkOutAt, now)).toBe(staysOn);
});
