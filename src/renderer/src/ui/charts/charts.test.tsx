import { renderToStaticMarkup } from 'react-dom/server';
import { expect, it } from 'vitest';
import { clampFraction, smoothPath } from './drawing';
import { LineChart } from './LineChart';

it('curves through every point, guided by its neighbours but not past them', () => {
  expect(smoothPath([[0, 0]])).toBe('');
  expect(
    smoothPath([
      [0, 0],
      [6, 12],
      [12, 0],
    ]),
  ).toBe('M 0 0 C 1 2, 4 12, 6 12 C 8 12, 11 2, 12 0');
  expect(
    smoothPath([
      [0, 0],
      [6, 0],
      [12, 12],
    ]),
  ).toBe('M 0 0 C 1 0, 4 0, 6 0 C 8 2, 11 10, 12 12');
});

it('draws no bar for a negative or undefined share, and never more than a full one', () => {
  expect([-0.4, Number.NaN, 0.25, 1.5].map(clampFraction)).toEqual([0, 0, 0.25, 1]);
});

it('scales a line to its highest point, and says so when there is nothing to draw', () => {
  const draw = (points: number[]) =>
    renderToStaticMarkup(
      <LineChart
        labels={['a', 'b']}
        height={270}
        series={[{ name: 'Tea', color: 'green', points }]}
      />,
    );
  expect(draw([0, 1000])).toMatch(/d="M 26 250 C [^"]* 774 50"/);
  expect(draw([0, 0])).toContain('No sales recorded in this period yet.');
  expect(draw([0, 0])).not.toContain('stroke="green"');
});
