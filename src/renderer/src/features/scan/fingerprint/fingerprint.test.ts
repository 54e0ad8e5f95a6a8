/*
 * Checks fingerprints on pictures drawn in memory, so no canvas or camera is needed. Each picture
 * goes through `findSubject` and then `fingerprint`, and the results are compared with the default
 * match threshold or checked for usable numbers.
 */
import { DEFAULT_THRESHOLD, DESCRIPTOR_LENGTH } from '@shared/vision';
import { expect, it } from 'vitest';
import { findSubject, fingerprint, SIDE } from '.';

type Colour = readonly [red: number, green: number, blue: number];

const WOOD: Colour = [150, 115, 80];
const STEEL: Colour = [110, 140, 175];
const RED: Colour = [200, 30, 40];
const GREEN: Colour = [50, 160, 60];

/** The fingerprint of a small round product, with white stripes, before a backdrop. */
function fingerprintOf(product: Colour, backdrop: Colour, stripes: Colour = [240, 240, 240]) {
  const pixels = new Uint8ClampedArray(SIDE * SIDE * 4);
  for (let i = 0; i < SIDE * SIDE; i++) {
    const [x, y] = [i % SIDE, Math.floor(i / SIDE)];
    // A disc of radius 12 in a 48-pixel square, about a fifth of the picture.
    const isProduct = Math.hypot(x - SIDE / 2, y - SIDE / 2) < SIDE / 4;
    // Alpha stays 0, which is harmless because `channel` is only asked for the three colours.
    pixels.set(isProduct ? (x % 6 < 2 ? stripes : product) : backdrop, i * 4);
  }
  return fingerprint(pixels, findSubject(pixels), 1);
}

const dot = (a: number[], b: number[]) => a.reduce((sum, value, i) => sum + value * (b[i] ?? 0), 0);
/**
 * Cosine similarity, so the lengths of the two vectors don't matter.
 */
const score = (a: number[], b: number[]) => dot(a, b) / Math.sqrt(dot(a, a) * dot(b, b));

it('describes the product, not the backdrop that fills most of the picture', () => {
  const taught = fingerprintOf(RED, WOOD);
  expect(score(taught, fingerprintOf(RED, STEEL))).toBeGreaterThan(DEFAULT_THRESHOLD);
  expect(score(taught, fingerprintOf(GREEN, WOOD))).toBeLessThan(DEFAULT_THRESHOLD);
  // Product and stripes in the backdrop's colour: a picture of the bare backdrop.
  expect(score(taught, fingerprintOf(WOOD, WOOD, WOOD))).toBeLessThan(DEFAULT_THRESHOLD);
});

it.each([0, 255])('gives a usable descriptor for a blank picture of level %i', (level) => {
  const blank: Colour = [level, level, level];
  const values = fingerprintOf(blank, blank, blank);
  expect(values.filter(Number.isFinite)).toHaveLength(DESCRIPTOR_LENGTH);
  expect(dot(values, values)).toBeGreaterThan(0);
});
