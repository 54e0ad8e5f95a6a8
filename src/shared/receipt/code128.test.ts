import { expect, it } from 'vitest';
import { CODE128, code128Svg, code128Symbols } from './code128';

it('encodes a text with its check symbol', () => {
  // Start, "A", check symbol ((104 + 33) % 103), stop.
  expect(code128Symbols('A')).toEqual([104, 33, 34, 106]);
  // What the code set can't express is left out: this is "123".
  expect(code128Symbols('1é2\n3')).toEqual([104, 17, 18, 19, 8, 106]);
  expect(code128Symbols('x'.repeat(41))).toEqual(code128Symbols('x'.repeat(40)));
});

it('has a unique pattern for every symbol, 11 modules wide', () => {
  const widths = CODE128.map((pattern) => [...pattern].reduce((sum, digit) => sum + +digit, 0));
  expect(widths).toEqual([...Array(106).fill(11), 13]);
  expect(new Set(CODE128).size).toBe(107);
});

it('draws the bars to scale', () => {
  const picture = code128Svg('#260305-0042', 40, 1.05);
  expect(picture).toContain('width="175" height="40" viewBox="0 0 175.35 40"');
  // The start symbol is 211214: bars of 2, 1 and 1 modules, with spaces of 1 and 2 between them.
  const bars = [...picture.matchAll(/x="([\d.]+)" y="0" width="([\d.]+)"/g)];
  expect(bars.slice(0, 3).map(([, x, width]) => [x, width])).toEqual([
    ['0.00', '2.10'],
    ['3.15', '1.05'],
    ['6.30', '1.05'],
  ]);
  expect(code128Svg('żółć')).toBe('');
});
