// Converts pixels to hue, saturation and brightness, with the shop's lighting evened out.
import { at, channel, PIXEL_COUNT, type Pixels, ramp, sum } from './grid';

/** One value per pixel in each list, from 0 to 1. */
export interface Colours {
  hue: Float32Array;
  saturation: Float32Array;
  brightness: Float32Array;
  luma: Float32Array;
  /** How much the pixel counts. */
  weight: Float32Array;
}

const EXPOSURE = 0.7;
const MAX_GAIN = 4;
/** Added to the brightness that saturation is measured against, so dark noise isn't colourful. */
const NOISE_LEVEL = 0.1;
/** How much less a pixel counts that is the colour of the hand that holds the product. */
const SKIN_DISCOUNT = 0.9;

const square = (value: number) => value * value;

/** Only half of a colour cast is removed, because it may be the product's own colour. */
function channelGains(pixels: Pixels, weights: Float32Array): number[] {
  const total = sum(weights);
  // The fourth power lets highlights speak for the light.
  const levels = [0, 1, 2].map((index) => {
    const powers = weights.map((weight, i) => weight * square(square(channel(pixels, i, index))));
    return (sum(powers) / total) ** 0.25 + 0.01;
  });
  const top = Math.max(...levels);
  return levels.map((level) => Math.min(MAX_GAIN, EXPOSURE / top) * Math.sqrt(top / level));
}

/** Red to green gets half of the circle instead of a third: most goods lie between the two. */
function hueOf(red: number, green: number, blue: number, max: number, chroma: number): number {
  if (chroma === 0) return 0;
  let sixths = 4 + (red - green) / chroma;
  if (max === red) sixths = (6 + (green - blue) / chroma) % 6;
  else if (max === green) sixths = 2 + (blue - red) / chroma;
  return sixths < 2 ? sixths / 4 : 0.25 + sixths / 8;
}

const nearness = (value: number, centre: number, reach: number) =>
  Math.max(0, 1 - square((value - centre) / reach));

export function readColours(pixels: Pixels, weights: Float32Array): Colours {
  const [redGain = 1, greenGain = 1, blueGain = 1] = channelGains(pixels, weights);
  const list = () => new Float32Array(PIXEL_COUNT);
  const colours = {
    hue: list(),
    saturation: list(),
    brightness: list(),
    luma: list(),
    weight: list(),
  };
  for (let i = 0; i < PIXEL_COUNT; i++) {
    const red = channel(pixels, i, 0) * redGain;
    const green = channel(pixels, i, 1) * greenGain;
    const blue = channel(pixels, i, 2) * blueGain;
    const max = Math.max(red, green, blue);
    const chroma = max - Math.min(red, green, blue);
    const hue = hueOf(red, green, blue, max, chroma);
    const saturation = chroma / (max + NOISE_LEVEL);
    const skin = nearness(hue, 0.075, 0.06) * nearness(saturation, 0.42, 0.25);
    colours.hue[i] = hue;
    colours.saturation[i] = saturation;
    colours.brightness[i] = Math.min(1, max);
    colours.luma[i] = 0.3 * red + 0.59 * green + 0.11 * blue;
    colours.weight[i] = at(weights, i) * (1 - SKIN_DISCOUNT * skin);
  }
  return colours;
}

/** The share of a pixel that is counted by its hue; the rest is counted as a grey. */
export const colourfulness = (saturation: number): number => ramp(saturation, 0.06, 0.5);
