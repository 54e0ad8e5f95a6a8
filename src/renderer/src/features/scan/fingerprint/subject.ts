// Tells the product from its backdrop. At a till the backdrop is the same for every product, so
// counting it would make them all look alike.
import {
  add,
  at,
  bell,
  byPosition,
  channel,
  PIXEL_COUNT,
  type Pixels,
  ramp,
  SIDE,
  sum,
} from './grid';

const TINT_STEPS = 16;
const BRIGHTNESS_STEPS = 4;
const COLOUR_COUNT = TINT_STEPS * TINT_STEPS * BRIGHTNESS_STEPS;

const CENTRE = bell(0.2);
const BORDER = byPosition((x, y) => (Math.max(Math.abs(x), Math.abs(y)) > 0.4 ? 1 : 0));

/** What a backdrop colour still counts for, so that a product that fills the view is described. */
const MIN_WEIGHT = 0.01;
/** How far the weight reaches from the centre, as a share of the whole scene's side. */
const SUBJECT_WIDTH = 0.21;

const step = (share: number, steps: number) => Math.min(steps - 1, Math.floor(share * steps));

/** Fine in tint and coarse in brightness, so that a shadow on the counter is still the counter. */
function colourOf(pixels: Pixels, i: number): number {
  const red = channel(pixels, i, 0);
  const green = channel(pixels, i, 1);
  const blue = channel(pixels, i, 2);
  const total = red + green + blue + 0.12;
  const redness = step(ramp((red - green) / total, -0.3, 0.6), TINT_STEPS);
  const yellowness = step(ramp((red + green - 2 * blue) / total, -0.6, 1), TINT_STEPS);
  const brightness = step(ramp(Math.sqrt(total / 3.12), 0.2, 1), BRIGHTNESS_STEPS);
  return (redness * TINT_STEPS + yellowness) * BRIGHTNESS_STEPS + brightness;
}

function colourShares(scene: Pixels, region: Float32Array): Float32Array {
  const shares = new Float32Array(COLOUR_COUNT);
  const total = sum(region);
  for (let i = 0; i < PIXEL_COUNT; i++) add(shares, colourOf(scene, i), at(region, i) / total);
  return shares;
}

/** For each colour, how much more it is seen at the scene's centre than along its border. */
export function subjectColours(scene: Pixels): Float32Array {
  const border = colourShares(scene, BORDER);
  return colourShares(scene, CENTRE).map((share, colour) => {
    const ratio = at(border, colour) / (share + 1e-4);
    return MIN_WEIGHT + Math.max(0, 1 - ratio / 4) / (1 + ratio);
  });
}

/** How much each pixel of a crop counts. `crop` is its side as a share of the scene's. */
export function subjectWeights(pixels: Pixels, colours: Float32Array, crop: number): Float32Array {
  const logs = new Float32Array(PIXEL_COUNT).map((_, i) =>
    Math.log(at(colours, colourOf(pixels, i))),
  );
  // The geometric mean with its neighbours drops the outline, where the two sets of colours mix.
  return bell(SUBJECT_WIDTH / crop).map((weight, i) => {
    const around = at(logs, i - 1) + at(logs, i + 1) + at(logs, i - SIDE) + at(logs, i + SIDE);
    return weight * Math.exp((at(logs, i) + around) / 5);
  });
}
