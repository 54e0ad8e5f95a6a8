// What the controls reckon before they show anything.
import { expect, test } from 'vitest';
import { crumbsOf } from './Breadcrumbs';
import { monthPage, parse } from './month-grid';
import { typeKey } from './pad-keys';
import { dataUrlBytes } from './picture-size';

test.each([
  ['amount', '', '.', '0.'],
  ['amount', '0', '5', '5'],
  ['amount', '0', ',', '0.'],
  ['amount', '1.5', '.', null],
  ['amount', '12345678.9', '1', null],
  ['integer', '0', '5', '05'],
  ['integer', '1', '.', null],
  ['pin', '', 'Backspace', ''],
  ['pin', '12', 'Escape', ''],
  ['pin', '12', 'F1', null],
] as const)('%s pad: "%s" and %s give %s', (variant, value, key, result) => {
  expect(typeKey(value, key, variant, 10)).toBe(result);
});

test.each([
  // A February of 28 days that begins on a Sunday; a month of 30 that begins on a Saturday.
  [{ year: 2026, month: 1 }, '2026-02-01', '2026-03-14'],
  [{ year: 2023, month: 3 }, '2023-03-26', '2023-05-06'],
])('a month fills six weeks from its first Sunday: %o', (month, first, last) => {
  const days = monthPage(month);
  expect([days.length, days[0], days.at(-1)]).toEqual([42, first, last]);
  expect(new Set(days).size).toBe(42);
});

test('only a real day is read', () => {
  expect(parse('2026-02-28')).toEqual({ year: 2026, month: 1 });
  expect(['', '2026-02-30', 'soon'].map(parse)).toEqual([null, null, null]);
});

test('crumbs are named by path, by the business, or by their own words', () => {
  const labels = (path: string) => crumbsOf(path, 'Rooms').map(({ label }) => label);
  expect(labels('/settings/store')).toEqual(['Settings', 'Store']);
  expect(labels('/floor')).toEqual(['Rooms']);
  expect(labels('/whatsapp-sender')).toEqual(['Whatsapp sender']);
});

test.each([
  ['data:image/png', 0],
  ['data:,AAAA', 3],
  ['data:,AA A=', 2],
  ['data:,AA==', 1],
])('%s decodes to %d bytes', (url, bytes) => {
  expect(dataUrlBytes(url)).toBe(bytes);
});
