// The drawings' palette and colour mixing.

export const C = {
  espresso: '#33200F',
  coffee: '#6A3D1C',
  caramel: '#A96D33',
  latte: '#C79A6B',
  milk: '#EFDFC6',
  foam: '#F6E7CF',
  tea: '#C4802C',
  greenTea: '#9DB963',
  berry: '#A93C55',
  bread: '#C08447',
  leaf: '#4E9469',
  glass: '#E8EEF0',
  water: '#CFE4E6',
  juice: '#E2941F',
  cola: '#3E2415',
  porcelain: '#F6F1E8',
  choc: '#422514',
  pastry: '#D8A05B',
  chrome: '#D7DEE4',
  gold: '#E0B356',
  steel: '#B9C0C7',
  darkSteel: '#5A636D',
  timber: '#C79A63',
  card: '#C9A277',
  paint: '#E9EEF2',
  plastic: '#3B4650',
  autoBlue: '#3E6E9E',
  autoRed: '#A8443E',
  autoSilver: '#9AA6B1',
} as const;

/** Chosen by the name's seed, so that dishes with the same drawing still look different. */
export const FOOD_TINTS = [
  '#DFA457',
  '#C6874A',
  '#D6AE66',
  '#B4763C',
  '#CB9756',
  '#A8874C',
] as const;

function rgb(colour: string): [red: number, green: number, blue: number] {
  const value = Number.parseInt(colour.slice(1), 16);
  return [value >> 16, (value >> 8) & 255, value & 255];
}

/** The colour a fraction `t` of the way from `a` to `b`. */
export function mix(a: string, b: string, t: number): string {
  const to = rgb(b);
  const channels = rgb(a).map((from, i) => Math.round(from + ((to[i] ?? from) - from) * t));
  return `#${channels.map((channel) => channel.toString(16).padStart(2, '0')).join('')}`;
}

// Both are warm tones, because pure white and black make food look like plastic.
export const LIGHT = '#FFF6E8';
export const DARK = '#20140C';

export const lit = (colour: string, t: number) => mix(colour, LIGHT, t);
export const shade = (colour: string, t: number) => mix(colour, DARK, t);
