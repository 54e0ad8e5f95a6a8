// Computes a picture's fingerprint from its pixels. Taught samples are stored as fingerprints, so
// after any change in this folder shops have to teach their products again.
import type { VisionDescriptor } from '@shared/routes/vision';
import { readColours } from './colours';
import { type Pixels, toUnitLength } from './grid';
import { histogramsOf } from './histograms';
import { subjectWeights } from './subject';
import { TYPICAL_THOUSANDTHS } from './typical';

export { SIDE } from './grid';
export { subjectColours } from './subject';

/** A root keeps one large area from drowning the small ones that tell products apart. */
const ROOT = 0.4;
/** How much of what all goods have in common is taken away. */
const TYPICAL_SHARE = 0.85;
/** The score of two unrelated pictures. It sets how alike two must be to reach 0.82. */
const BASE_SCORE = 0.275;

/** `subject` comes from `subjectColours`; `crop` is the side of `pixels` as a share of the scene's. */
export function fingerprint(pixels: Pixels, subject: Float32Array, crop: number): VisionDescriptor {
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
  return [...toUnitLength(Float32Array.from(values)), Math.sqrt(BASE_SCORE / (1 - BASE_SCORE))];
}
