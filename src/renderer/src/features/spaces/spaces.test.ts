import { DAY_MS, dayStart } from '@shared/days';
import type { Stay } from '@shared/routes/tables';
import { expect, it } from 'vitest';
import { overdueLabel, settledLabel, stayLabel } from './labels';
import { type FeatureDraft, featureSummary, numberOr } from './room';

const extras = ['TV', 'Wi-Fi', 'Kettle'];

it.each<[FeatureDraft, number, string[]]>([
  [{ beds: 0, chairs: 0, ac: null }, 3, []],
  [{ ac: 'non_ac', beds: 2, bedType: 'King', fans: 1 }, 3, ['Non-AC', '2 beds (King)', '1 fan']],
  [{ bedType: 'Twin', extras }, 3, ['Twin bed', ...extras]],
  [{ extras }, 1, ['TV', '+2 more']],
])('summarises %j with at most %i facilities', (features, max, texts) => {
  expect(featureSummary(features, max)).toEqual(texts);
});

it('counts at least one night, and rounds a day that the clock change shortened', () => {
  const from = dayStart('2026-03-03');
  expect(stayLabel({ from, until: from })).toMatch(/ · 1 night$/);
  expect(stayLabel({ from, until: dayStart('2026-03-06') - 3_600_000 })).toMatch(/ · 3 nights$/);
  expect(stayLabel({ from: null, until: from })).toMatch(/^until /);
  expect([20, 65].map((minutes) => overdueLabel(minutes * 60_000))).toEqual(['20m', '1h 5m']);
});

it('tells guests who have paid in advance from those who owe more by now', () => {
  const openedAt = new Date(2026, 2, 3, 15).getTime();
  const paid = { total: 100, openedAt, unsettledOrderId: null, isOnCredit: false };
  const label = (checkOutAt: number | null, days: number, changes = {}) => {
    const terms = { autoLate: true, hourlyRate: 10, rate: 50, nightsOnBills: 2 };
    const stay = { ...terms, checkOutAt } as Stay;
    return settledLabel({ ...paid, stay, ...changes }, openedAt + days * DAY_MS);
  };
  const checkOutAt = openedAt + 3 * DAY_MS;
  expect([label(checkOutAt, 2), label(null, 2)]).toEqual(['Settled', 'Settled']);
  expect(label(checkOutAt, 2, { isOnCredit: true })).toBe('Pay later');
  expect(label(checkOutAt, 2, { unsettledOrderId: 'o' })).toBeNull();
  expect([label(checkOutAt, 3.1), label(null, 3)]).toEqual(['Billed so far', 'Billed so far']);
});

it('falls back for a price that is blank, negative or not a number, but not for 0', () => {
  expect([' ', '-1', '1.2.3', '0', '12.5'].map((text) => numberOr(text, 9))).toEqual([
    9, 9, 9, 0, 12.5,
  ]);
});
