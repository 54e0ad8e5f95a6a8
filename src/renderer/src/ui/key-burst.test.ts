// Which bursts of keys count as a scan.
import { expect, it } from 'vitest';
import { isScan, PLAUSIBLE } from './key-burst';

it.each([
  ['a barcode in an amount', '04252614', 8, PLAUSIBLE.number, true],
  ['a slow wireless scanner', '4006381333931', 40, PLAUSIBLE.number, true],
  ['a short code with a letter in an amount', 'A12', 8, PLAUSIBLE.number, true],
  ['a short code on a button', '123', 8, null, true],
  ['a barcode in a PIN', '4006381333931', 8, PLAUSIBLE.pin, true],
  ["a small pack's barcode in a PIN", '96385074', 8, PLAUSIBLE.pin, true],
  ['a large amount typed quickly by hand', '10000000', 90, PLAUSIBLE.number, false],
  ['a key held down', '000000', 30, PLAUSIBLE.number, false],
  ['two keys rolled together', 'ab', 8, null, false],
  ['an automated amount', '125000.50', 1, PLAUSIBLE.number, false],
  ['an automated PIN', '10019988', 1, PLAUSIBLE.pin, false],
  ['an automated name', 'Ana from room 12', 1, PLAUSIBLE.words, false],
])('classifies %s', (_, text, gapMs, plausible, expected) => {
  const times = [...text].map((_, i) => i * gapMs);
  expect(isScan({ text, times, plausible })).toBe(expected);
});

it('recognises a scan during which the computer stalled', () => {
  const times = [0, 5, 10, 240, 245, 480, 485, 490];
  expect(isScan({ text: '04252614', times, plausible: PLAUSIBLE.number })).toBe(true);
});
