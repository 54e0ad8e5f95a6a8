// The small square of pixels that a fingerprint is computed from, and arithmetic on it.

export const SIDE = 48;
export const PIXEL_COUNT = SIDE * SIDE;

/** `SIDE` × `SIDE` pixels of four bytes: red, green, blue, alpha. */
export type Pixels = Uint8ClampedArray;

/** 0 to 1. `index` is 0 for red, 1 for green and 2 for blue. */
export const channel = (pixels: Pixels, pixel: number, index: number): number =>
  (pixels[pixel * 4 + index] ?? 0) / 255;

export const at = (values: Float32Array, index: number): number => values[index] ?? 0;

export function add(values: Float32Array, index: number, amount: number): void {
  values[index] = at(values, index) + amount;
}

export const sum = (values: Float32Array): number => values.reduce((a, b) => a + b, 0);

/** Rises from 0 at `from` to 1 at `to`, and is level outside them. */
export const ramp = (value: number, from: number, to: number): number =>
  Math.min(1, Math.max(0, (value - from) / (to - from)));

/** Counts a position from 0 to 1 in the two nearest of `count` bins, so it never jumps bins. */
export function spread(
  bins: Float32Array,
  first: number,
  count: number,
  position: number,
  amount: number,
): void {
  const exact = position * (count - 1);
  const lower = Math.min(count - 2, Math.floor(exact));
  add(bins, first + lower, amount * (lower + 1 - exact));
  add(bins, first + lower + 1, amount * (exact - lower));
}

const offset = (line: number) => (line + 0.5) / SIDE - 0.5;

/** A value for each pixel, given its position as shares of the side from the centre. */
export const byPosition = (value: (x: number, y: number) => number): Float32Array =>
  new Float32Array(PIXEL_COUNT).map((_, i) =>
    value(offset(i % SIDE), offset(Math.floor(i / SIDE))),
  );

/** A weight that is 1 at the centre and fades outwards. */
export const bell = (width: number): Float32Array =>
  byPosition((x, y) => Math.exp(-(x * x + y * y) / (2 * width * width)));

/** A vector of zeros stays as it is. */
export function toUnitLength(values: Float32Array): Float32Array {
  const length = Math.sqrt(values.reduce((total, value) => total + value * value, 0)) || 1;
  return values.map((value) => value / length);
}
