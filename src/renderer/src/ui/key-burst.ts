// Tells a barcode scanner's burst of keys from a person typing.

/** A longer pause ends a burst. Generous, because a busy computer can stall in mid-scan. */
export const MAX_PAUSE_MS = 250;
/** Nobody keeps typing at this pace; scanners are several times faster. */
const MAX_MEDIAN_GAP_MS = 50;
/** Two keys can be pressed almost together by hand. */
const MIN_CODE_LENGTH = 3;

/** Small packs have a barcode as long as a PIN, but its last digit is a check digit. */
function isSmallPack(text: string): boolean {
  const sum = [...text].reduce((total, digit, i) => total + Number(digit) * (i % 2 ? 1 : 3), 0);
  return text.length === 8 && sum % 10 === 0;
}

export interface Plausible {
  test: (text: string) => boolean;
}

/** Input that a control keeps however fast it arrives, as from a macro key or an automated test. */
export const PLAUSIBLE = {
  number: /^-?(\d{1,5}|\d*[.,]\d*)$/,
  pin: { test: (text: string) => /^\d{1,8}$/.test(text) && !isSmallPack(text) },
  words: /^(\D*|.{1,5}|.*\s.*)$/,
  anything: /^/,
};

export interface KeyBurst {
  text: string;
  /** The time of each character, in milliseconds. */
  times: number[];
  /** What the control that received the keys expects; null if it takes no text. */
  plausible: Plausible | null;
}

export function isScan({ text, times, plausible }: KeyBurst): boolean {
  if (text.length < MIN_CODE_LENGTH || plausible?.test(text)) return false;
  // A key that is held down repeats as fast as a scanner types.
  if (new Set(text).size === 1) return false;
  const gaps = times.slice(1).map((time, i) => time - (times[i] ?? time));
  const fastGaps = gaps.filter((gap) => gap <= MAX_MEDIAN_GAP_MS);
  return fastGaps.length * 2 > gaps.length;
}
