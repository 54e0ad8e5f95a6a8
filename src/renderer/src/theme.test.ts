// Checks the contrast of the theme's text colours against the backgrounds they are used on.
import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';

/**
 * The test reads the stylesheet's source as text, so it sees a colour only where it is written as
 * six hex digits.
 */
const CSS = readFileSync(new URL('./theme.css', import.meta.url), 'utf8');
const SURFACES = ['bg', 'surface', 'raised'];

/**
 * Each text colour is listed with the backgrounds it is checked on. A new pairing in the interface
 * stays unchecked until it is added here.
 */
const BACKGROUNDS = {
  ink: [...SURFACES, 'brand-soft', 'danger-soft', 'warn-soft', 'info-soft'],
  muted: [...SURFACES, 'brand-soft'],
  'brand-ink': [...SURFACES, 'brand-soft'],
  danger: [...SURFACES, 'danger-soft'],
  warn: [...SURFACES, 'warn-soft'],
  info: [...SURFACES, 'info-soft'],
  'on-brand': ['brand'],
  'on-danger': ['danger'],
};

/** Relative luminance as WCAG defines it. */
function luminance(selector: string, name: string): number {
  // A missing selector makes `indexOf` return -1, which leaves only the last character to search,
  // so the error below is thrown.
  const hex = new RegExp(`--${name}: #(\\w{6})`).exec(CSS.slice(CSS.indexOf(selector)))?.[1];
  if (!hex) throw new Error(`${selector} has no --${name}.`);
  return [0.2126, 0.7152, 0.0722].reduce((sum, weight, i) => {
    const value = Number.parseInt(hex.slice(i * 2, i * 2 + 2), 16) / 255;
    // Each channel is made linear before weighting: `80` is 128 / 255 = 0.502, which becomes about
    // 0.216.
    return sum + weight * (value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4);
  }, 0);
}

it.each([':root', '[data-theme="dark"]'])('keeps a contrast of 4.5 in %s', (selector) => {
  for (const [text, backgrounds] of Object.entries(BACKGROUNDS)) {
    for (const background of backgrounds) {
      const pair = [text, background].map((name) => luminance(selector, name) + 0.05);
      // Dividing the larger by the smaller gives the same ratio for light on dark as for dark on
      // light. Black and white give 1.05 / 0.05 = 21.
      const ratio = Math.max(...pair) / Math.min(...pair);
      // A soft expectation lets the loops go on, so one run reports every failing pair.
      expect.soft(ratio, `${text} on ${background}`).toBeGreaterThanOrEqual(4.5);
    }
  }
});
