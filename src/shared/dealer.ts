// Dealer names. A dealer exists only as the name on its products, so one spelling must give one name.
import { trimmed } from './values';

const LONGEST = 160;

export function cleanDealer(value: unknown): string | null {
  const words = trimmed(value).replace(/\s+/g, ' ');
  // Cut by whole characters and trimmed again: a name must clean to itself, or it is never found.
  return [...words].slice(0, LONGEST).join('').trimEnd() || null;
}
