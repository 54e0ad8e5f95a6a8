// Normalises dealer names. Dealers have no table: products are grouped by this name.
import { trimmed } from './values';

const MAX_NAME_LENGTH = 160;

export function cleanDealer(value: unknown): string | null {
  const words = trimmed(value).replace(/\s+/g, ' ');
  // Cut by code points and trim again: look-ups only match if cleaning twice changes nothing.
  return [...words].slice(0, MAX_NAME_LENGTH).join('').trimEnd() || null;
}
