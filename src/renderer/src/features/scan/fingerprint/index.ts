// Computes a picture's fingerprint from its pixels. Taught samples are stored as fingerprints, so
// after any change in this folder shops have to teach their products again.
import type { VisionDescriptor } from '@shared/routes/vision';
import { readColours } from './colours';
import { type Pixels, toUnitLength } from './grid';
import { histogramsOf } from './histograms';
import { type Subject, subjectWeights } from './subject';
import { TYPICAL_THOUSANDTHS } from './typical';

export { SIDE } from './grid';
export { findSubject } from './subject';

/** A root keeps one large area from drowning the small ones that tell products apart. */
const ROOT = 0.4;
/** How much of what all goods have in common is taken away. */
const TYPICAL_SHARE = 0.93;

/**
 * The score of two unrelated pictures, which sets how alike two must be to reach 0.82. A product
 * that stands out from a plain backdrop gives steadier fingerprints, so it has to match more closely.
 */
const baseScore = ({ overlap, clutter }: Subject): number =>
  0.088 + 0.2 * overlap + 0.0165 * clutter;

/** `crop` is the side of `pixels` as a share of the scene's. */
export function fingerprint(pixels: Pixels, subject: Subject, crop: number): VisionDescriptor {
  const colours = readColours(pixels, subjectWeights(pixels, subject, crop));
  const values: number[] = [];
  for (const { bins, importance } of histogramsOf(colours)) {
    for (const value of toUnitLength(bins.map((bin) => bin ** ROOT))) {
      const typical = (TYPICAL_THOUSANDTHS[values.length] ?? 0) / 1000;
      // A rare colour says more about a product than a common one.
      const rarity = (typical + 0.02) ** -0.25;
      values.push((value - TYPICAL_SHARE * typical) * rarity * importance);
    }
  }
  const base = baseScore(subject);
  return [...toUnitLength(Float32Array.from(values)), Math.sqrt(base / (1 - base))];
}
