import { expect, test } from 'vitest';
import type { Order } from './routes/orders';
import { staysAfterPaying } from './stay';

const at = (day: number, hour: number, minute = 0) =>
  new Date(2026, 2, day, hour, minute).getTime();

const BREAKFAST = 'breakfast';
const ROOM = 'stay:nights';

test.each([
  ['pay on arrival', at(1, 15), at(3, 12), at(1, 15, 5), ROOM, true],
  ['pay on arrival for a few hours', at(1, 9), at(1, 17), at(1, 9, 5), ROOM, true],
  ['arrive before midnight and pay after it', at(1, 23, 50), at(2, 12), at(2, 0, 10), ROOM, true],
  ['arrive shortly before two and pay after it', at(2, 1, 55), at(2, 12), at(2, 2, 5), ROOM, true],
  ['arrive after midnight and pay in the morning', at(2, 0, 20), at(2, 12), at(2, 7), ROOM, false],
  ['pay the day before they leave', at(1, 15), at(3, 12), at(2, 9), ROOM, true],
  ['pay their room at midnight before they leave', at(1, 15), at(3, 12), at(3, 0, 4), ROOM, true],
  ['pay their room on the morning they leave', at(1, 15), at(3, 12), at(3, 7), ROOM, false],
  ['pay a breakfast on the morning they leave', at(1, 15), at(3, 12), at(3, 7), BREAKFAST, true],
  ['pay a breakfast after their check-out', at(1, 15), at(3, 12), at(3, 12), BREAKFAST, false],
  ['have no agreed check-out', at(1, 15), null, at(3, 9), ROOM, true],
])('guests who %s: stay on or not', (_case, openedAt, checkOutAt, now, productId, staysOn) => {
  const bill = { items: [{ productId }] } as Order;
  expect(staysAfterPaying({ openedAt, checkOutAt }, bill, now)).toBe(staysOn);
});
