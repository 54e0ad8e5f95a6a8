// The pure functions behind the controls.
import { expect, it } from 'vitest';
import { crumbsOf } from './Breadcrumbs';
import { monthPage, parse } from './month-grid';
import { typeKey } from './pad-keys';
import { dataUrlBytes } from './picture-size';

it.each([
  ['amount', '', '.', '0.'],
  ['amount', '0', '5', '5'],
  ['amount', '0', ',', '0.'],
  ['amount', '1.5', '.', null],
  ['amount', '1.250', ',', '1250.'],
  ['amount', '12345678.9', '1', null],
  ['integer', '0', '5', '05'],
  ['integer', '1', '.', null],
  ['pin', '', 'Backspace', ''],
  ['pin', '12', 'Escape', ''],
  ['pin', '12', 'F1', null],
] as const)('on the %s pad, turns "%s" and the key %s into %s', (variant, value, key, result) => {
  expect(typeKey(value, key, variant, 10)).toBe(result);
});

it.each([
  // The shortest month that fills whole weeks, and one that touches six.
  [{ year: 2026, month: 1 }, '2026-02-01', '2026-03-14'],
  [{ year: 2023, month: 3 }, '2023-03-26', '2023-05-06'],
])('fills six weeks from the Sunday before %o', (month, first, last) => {
  const days = monthPage(month);
  expect([days.length, days[0], days.at(-1)]).toEqual([42, first, last]);
  expect(new Set(days).size).toBe(42);
});

it('parses only valid days', () => {
  expect(parse('2026-02-28')).toEqual({ year: 2026, month: 1 });
  expect(['', '2026-02-30', 'soon'].map(parse)).toEqual([null, null, null]);
});

it('labels crumbs from the table, the business type or the path itself', () => {
  const labels = (path: string) => crumbsOf(path, 'Rooms').map(({ label }) => label);
  expect(labels('/settings/store')).toEqual(['Settings', 'Store']);
  expect(labels('/floor')).toEqual(['Rooms']);
  expect(labels('/whatsapp-sender')).toEqual(['Whatsapp sender']);
});

it.each([
  ['data:image/png', 0],
  ['data:,AAAA', 3],
  ['data:,AA A=', 2],
  ['data:,AA==', 1],
])('measures %s as %d bytes', (url, bytes) => {
  expect(dataUrlBytes(url)).toBe(bytes);
});
