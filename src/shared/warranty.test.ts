/*
 * Runs raw input through validation and a storage round trip, then checks end dates and the
 * printed line. The sale times name no zone, so they are read as local time, like the dates
 * expected of them.
 */
import { expect, it } from 'vitest';
import {
  cleanWarranty,
  packWarranty,
  unpackWarranty,
  type WarrantyTerm,
  warrantyEnds,
  warrantyLine,
} from './warranty';

const term = (qty: number, unit: WarrantyTerm['unit']): WarrantyTerm => ({
  kind: 'warranty',
  qty,
  unit,
});

// Fractions are dropped, and a quantity above its unit's limit is cut rather than refused: 5000
// years become 100.
it.each([
  ['Guarantee', '12.9', 'Months', { kind: 'guarantee', qty: 12, unit: 'month' }],
  ['warranty', 5000, 'years', term(100, 'year')],
  ['warranty', 40_000, 'day', term(36_500, 'day')],
  ['warranty', 0, 'day', null],
  ['warranty', 'abc', 'year', null],
  ['warranty', 2, 'week', null],
  ['extended', 2, 'year', null],
  [null, null, null, null],
])('validates, packs and unpacks the term %s, %s, %s', (kind, qty, unit, expected) => {
  const cleaned = cleanWarranty(kind, qty, unit);
  expect(cleaned).toEqual(expected);
  // An invalid term packs to null and unpacks to null again, so one expectation serves both
  // directions.
  expect(unpackWarranty(packWarranty(cleaned))).toEqual(expected);
});

// Where the final month is too short, the term ends on its last day: 31 January plus one month
// gives 28 February.
it.each([
  ['2026-01-15', term(30, 'day'), '2026-02-14'],
  ['2026-12-31', term(1, 'day'), '2027-01-01'],
  ['2026-01-31', term(1, 'month'), '2026-02-28'],
  ['2026-03-31', term(13, 'month'), '2027-04-30'],
  ['2026-12-31', term(2, 'month'), '2027-02-28'],
  ['2024-02-29', term(1, 'year'), '2025-02-28'],
])('ends a warranty sold on %s for %o on %s', (sold, sale, ends) => {
  // Late evening, when the UTC date may differ from the local one.
  expect(warrantyEnds(sale, new Date(`${sold}T23:30:00`).getTime())).toBe(ends);
});

it('formats the warranty line for a bill', () => {
  const sold = new Date('2026-03-05T10:00:00').getTime();
  expect(warrantyLine(term(1, 'year'), sold)).toBe('1 year warranty · valid until 5 Mar 2027');
  expect(warrantyLine(term(6, 'month'), sold)).toBe('6 months warranty · valid until 5 Sep 2026');
});
