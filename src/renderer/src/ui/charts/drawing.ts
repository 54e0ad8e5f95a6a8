// Geometry and motion that the charts share.
import { clamp } from '@shared/numbers';
import { type Transition, useReducedMotionConfig } from 'motion/react';

export type Point = readonly [x: number, y: number];

export const clampFraction = (fraction: number): number => clamp(fraction || 0, 0, 1);

/**
 * A smooth curve through the points, as an SVG path. Empty for fewer than two points. Unlike a plain
 * Catmull-Rom curve, it never leaves the range of two neighbours: sales would seem to fall below zero.
 */
export function smoothPath(points: readonly Point[]): string {
  const [first, ...rest] = points;
  if (!first || rest.length === 0) return '';
  const segments = rest.map((end, i) => {
    const start = points[i] ?? first;
    const [[x0, y0], [x1, y1]] = [points[i - 1] ?? start, start];
    const [[x2, y2], [x3, y3]] = [end, points[i + 2] ?? end];
    const between = (y: number) => clamp(y, Math.min(y1, y2), Math.max(y1, y2));
    const leaving = `${x1 + (x2 - x0) / 6} ${between(y1 + (y2 - y0) / 6)}`;
    const arriving = `${x2 - (x3 - x1) / 6} ${between(y2 - (y3 - y1) / 6)}`;
    return `C ${leaving}, ${arriving}, ${x2} ${y2}`;
  });
  return `M ${first.join(' ')} ${segments.join(' ')}`;
}

/** Returns a function that builds a chart's transition, in seconds. Reduced motion makes it instant. */
export function useDrawIn(): (duration: number, delay?: number) => Transition {
  const isReduced = useReducedMotionConfig();
  return (duration, delay = 0) =>
    isReduced ? { duration: 0 } : { duration, delay, ease: [0.22, 1, 0.36, 1] };
}
