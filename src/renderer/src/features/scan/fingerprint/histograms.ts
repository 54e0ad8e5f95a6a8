// The four histograms of a fingerprint. None depends on which way up the product is held.
import { type Colours, colourfulness } from './colours';
import { add, at, byPosition, PIXEL_COUNT, ramp, SIDE, spread } from './grid';

const FINE_HUES = 24;
/** Three saturations, each dark and light. */
const SHADES = 6;
const FINE_GREYS = 7;

/** Which colours the product has: 151 bins. */
function colourHistogram({ hue, saturation, brightness, weight }: Colours): Float32Array {
  const bins = new Float32Array(FINE_HUES * SHADES + FINE_GREYS);
  for (let i = 0; i < PIXEL_COUNT; i++) {
    const coloured = at(weight, i) * colourfulness(at(saturation, i));
    const vividness = ramp(at(saturation, i), 0.5, 0.8);
    const lightness = ramp(at(brightness, i), 0.3, 0.8);
    const position = at(hue, i) * FINE_HUES;
    for (let bin = Math.floor(position); bin < position + 1; bin++) {
      const first = (bin % FINE_HUES) * SHADES;
      const amount = coloured * (1 - Math.abs(position - bin));
      spread(bins, first, SHADES / 2, vividness, amount * (1 - lightness));
      spread(bins, first + SHADES / 2, SHADES / 2, vividness, amount * lightness);
    }
    spread(bins, FINE_HUES * SHADES, FINE_GREYS, at(brightness, i), at(weight, i) - coloured);
  }
  return bins;
}

const HUES = 20;
const GREYS = 4;
const PALETTE_SIZE = HUES + GREYS;
const PARTS = 4;

/** Each pixel as a mix of `PARTS` colours of a coarse palette: two hues and two greys. */
interface Mixes {
  colour: Float32Array;
  share: Float32Array;
}

function mixesOf({ hue, saturation, brightness }: Colours): Mixes {
  const colour = new Float32Array(PIXEL_COUNT * PARTS);
  const share = new Float32Array(PIXEL_COUNT * PARTS);
  function mix(part: number, first: number, count: number, position: number, amount: number) {
    const lower = Math.floor(position);
    colour[part] = first + (lower % count);
    colour[part + 1] = first + ((lower + 1) % count);
    share[part] = amount * (lower + 1 - position);
    share[part + 1] = amount * (position - lower);
  }
  for (let i = 0; i < PIXEL_COUNT; i++) {
    const coloured = colourfulness(at(saturation, i));
    mix(i * PARTS, 0, HUES, at(hue, i) * HUES, coloured);
    mix(i * PARTS + 2, HUES, GREYS, ramp(at(brightness, i), 0.1, 0.9) * (GREYS - 1), 1 - coloured);
  }
  return { colour, share };
}

const REACH = 2;

/** The pixels that have neighbours at `REACH` on every side. */
const INNER = [...Array(PIXEL_COUNT).keys()].filter((i) =>
  [i % SIDE, Math.floor(i / SIDE)].every((line) => line >= REACH && line < SIDE - REACH),
);

/** Index offsets to the right, downwards, and down both diagonals. */
const DIRECTIONS = [1, SIDE, SIDE + 1, SIDE - 1];

/** Which colours meet at the product's edges, such as red print on white: 300 bins. */
function pairHistogram({ luma, saturation, weight }: Colours, { colour, share }: Mixes) {
  const bins = new Float32Array((PALETTE_SIZE * (PALETTE_SIZE + 1)) / 2);
  for (const i of INNER) {
    for (const direction of DIRECTIONS) {
      const j = i + direction * REACH;
      const contrast =
        Math.abs(at(luma, i) - at(luma, j)) + Math.abs(at(saturation, i) - at(saturation, j)) / 2;
      const amount = Math.sqrt(at(weight, i) * at(weight, j)) * ramp(contrast, 0, 0.25);
      for (let a = i * PARTS; a < (i + 1) * PARTS; a++) {
        if (at(share, a) === 0) continue;
        for (let b = j * PARTS; b < (j + 1) * PARTS; b++) {
          const high = Math.max(at(colour, a), at(colour, b));
          const low = Math.min(at(colour, a), at(colour, b));
          add(bins, (high * (high + 1)) / 2 + low, amount * at(share, a) * at(share, b));
        }
      }
    }
  }
  return bins;
}

const RINGS = 3;
const RADIUS = byPosition((x, y) => ramp(Math.hypot(x, y), 0.05, 0.45));

/** Which colours lie in the middle and which further out: 72 bins. */
function layoutHistogram({ weight }: Colours, { colour, share }: Mixes): Float32Array {
  const bins = new Float32Array(PALETTE_SIZE * RINGS);
  for (let part = 0; part < colour.length; part++) {
    const i = Math.floor(part / PARTS);
    spread(bins, at(colour, part) * RINGS, RINGS, at(RADIUS, i), at(weight, i) * at(share, part));
  }
  return bins;
}

const MIN_CONTRAST = 0.04;
/** From none to all eight neighbours. */
const COUNTS = 9;

/** How many neighbours are lighter and how many darker, which tells peel from print: 36 bins. */
function textureHistogram({ luma, weight }: Colours): Float32Array {
  const bins = new Float32Array(REACH * 2 * COUNTS);
  const neighbours = DIRECTIONS.flatMap((direction) => [direction, -direction]);
  for (let distance = 1; distance <= REACH; distance++) {
    const first = (distance - 1) * 2 * COUNTS;
    for (const i of INNER) {
      let lighter = 0;
      let darker = 0;
      for (const neighbour of neighbours) {
        const difference = at(luma, i + neighbour * distance) - at(luma, i);
        if (difference > MIN_CONTRAST) lighter++;
        else if (difference < -MIN_CONTRAST) darker++;
      }
      add(bins, first + lighter, at(weight, i));
      add(bins, first + COUNTS + darker, at(weight, i));
    }
  }
  return bins;
}

/** The histograms, 559 bins in all, each with its importance in a comparison. */
export function histogramsOf(colours: Colours): { bins: Float32Array; importance: number }[] {
  const mixes = mixesOf(colours);
  return [
    { bins: colourHistogram(colours), importance: 1 },
    { bins: pairHistogram(colours, mixes), importance: 0.4 },
    { bins: layoutHistogram(colours, mixes), importance: 0.25 },
    { bins: textureHistogram(colours), importance: 1.5 },
  ];
}
