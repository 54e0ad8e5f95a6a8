// Finds the parts of a scene that an outline separates from its border.
import { at, channel, PIXEL_COUNT, type Pixels, ramp, SIDE } from './grid';

const SWEEPS = 3;
/** The barrier, summed over the three channels, behind which a pixel counts fully. */
const FULL_BARRIER = 0.2;

/** For each pixel, the smallest range of levels on any path to the border (minimum barrier distance). */
function barriers(levels: Float32Array): Float32Array {
  const highest = levels.slice();
  const lowest = levels.slice();
  const barrier = new Float32Array(PIXEL_COUNT);
  for (let row = 1; row < SIDE - 1; row++) barrier.fill(2, row * SIDE + 1, (row + 1) * SIDE - 1);
  function extend(i: number, from: number): void {
    const high = Math.max(at(highest, from), at(levels, i));
    const low = Math.min(at(lowest, from), at(levels, i));
    if (high - low >= at(barrier, i)) return;
    barrier[i] = high - low;
    highest[i] = high;
    lowest[i] = low;
  }
  for (let sweep = 0; sweep < SWEEPS; sweep++) {
    const direction = sweep % 2 === 0 ? 1 : -1;
    for (let n = SIDE; n < PIXEL_COUNT - SIDE; n++) {
      const i = direction > 0 ? n : PIXEL_COUNT - 1 - n;
      extend(i, i - direction);
      extend(i, i - direction * SIDE);
    }
  }
  return barrier;
}

/** 0 for a pixel that is continuous with the border, up to 1 for one behind a clear outline. */
export function enclosureOf(scene: Pixels): Float32Array {
  const levels = new Float32Array(PIXEL_COUNT);
  const total = new Float32Array(PIXEL_COUNT);
  for (const index of [0, 1, 2]) {
    for (let i = 0; i < PIXEL_COUNT; i++) levels[i] = channel(scene, i, index);
    const barrier = barriers(levels);
    for (let i = 0; i < PIXEL_COUNT; i++) total[i] = at(total, i) + at(barrier, i);
  }
  return total.map((barrier) => ramp(barrier, 0, FULL_BARRIER) ** 2);
}
