// Tells the product from its backdrop. At a till the backdrop is the same for every product, so
// counting it would make them all look alike.
import { enclosureOf } from './enclosure';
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

const XS = byPosition((x) => x);
const YS = byPosition((_, y) => y);
const SEARCH_AREA = bell(0.25);
const CENTRE = bell(0.2);
const BORDER = byPosition((x, y) => (Math.max(Math.abs(x), Math.abs(y)) > 0.4 ? 1 : 0));

/** What a backdrop colour still counts for, so that a product that fills the view is described. */
const MIN_WEIGHT = 0.003;
/** A colour that is this much commoner along the border than at the centre is backdrop. */
const BACKDROP_RATIO = 2.7;
/** How far the weight reaches from the centre of a product of the usual size. */
const SUBJECT_WIDTH = 0.21;
const USUAL_DEVIATION = 0.17;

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

/** Where the product is in a scene. Positions and widths are shares of the scene's side. */
export interface Subject {
  /** For each colour, how much more it is seen at the centre than along the border. */
  colours: Float32Array;
  enclosure: Float32Array;
  x: number;
  y: number;
  width: number;
  /** How alike the centre's and the border's colours are, from 0 to 1. */
  overlap: number;
  /** The entropy of the border's colours: 0 for a plain backdrop, about 3 for a full shelf. */
  clutter: number;
}

/** The centre and the size of the area that has the product's colours. */
function locate(scene: Pixels, colours: Float32Array) {
  let [total, x, y, squares] = [0, 0, 0, 0];
  for (let i = 0; i < PIXEL_COUNT; i++) {
    const weight = at(SEARCH_AREA, i) * at(colours, colourOf(scene, i));
    total += weight;
    x += weight * at(XS, i);
    y += weight * at(YS, i);
    squares += weight * (at(XS, i) ** 2 + at(YS, i) ** 2);
  }
  x /= total;
  y /= total;
  const deviation = Math.sqrt((squares / total - x * x - y * y) / 2);
  return { x, y, width: SUBJECT_WIDTH * (deviation / USUAL_DEVIATION) ** 1.5 };
}

export function findSubject(scene: Pixels): Subject {
  const border = colourShares(scene, BORDER);
  const centre = colourShares(scene, CENTRE);
  const colours = centre.map((share, colour) => {
    const ratio = at(border, colour) / (share + 1e-4);
    return MIN_WEIGHT + Math.max(0, 1 - ratio / BACKDROP_RATIO) / (1 + ratio) ** 0.7;
  });
  return {
    colours,
    enclosure: enclosureOf(scene),
    ...locate(scene, colours),
    overlap: sum(centre.map((share, colour) => Math.sqrt(share * at(border, colour)))),
    clutter: sum(border.map((share) => (share > 0 ? -share * Math.log(share) : 0))),
  };
}

/** Averages each inner pixel with its four neighbours. */
function smooth(values: Float32Array): Float32Array {
  const result = values.slice();
  for (let i = SIDE; i < PIXEL_COUNT - SIDE; i++) {
    const around =
      at(values, i - 1) + at(values, i + 1) + at(values, i - SIDE) + at(values, i + SIDE);
    result[i] = (at(values, i) + around) / 5;
  }
  return result;
}

/** How much each pixel of a crop counts. `crop` is its side as a share of the scene's. */
export function subjectWeights(pixels: Pixels, subject: Subject, crop: number): Float32Array {
  const { colours, enclosure, x, y, width } = subject;
  const sceneLine = (offset: number) => step(offset * crop + 0.5, SIDE);
  const weights = XS.map((offset, i) => {
    const inScene = sceneLine(at(YS, i)) * SIDE + sceneLine(offset);
    return at(colours, colourOf(pixels, i)) * (at(enclosure, inScene) + MIN_WEIGHT);
  });
  return smooth(smooth(weights)).map((weight, i) => {
    const [dx, dy] = [at(XS, i) * crop - x, at(YS, i) * crop - y];
    return weight * Math.exp(-(dx * dx + dy * dy) / (2 * width * width));
  });
}
