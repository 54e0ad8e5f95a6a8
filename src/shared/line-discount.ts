// A line's own discount: an amount off the whole line.
import { r2 } from './money';
import { clamp } from './numbers';

/**
 * The discount that a line keeps when its price before discount changes. It falls in proportion, so
 * that "20% off five" is 20% off one, and never exceeds the line.
 */
export function discountAfterChange(discount: number, before: number, after: number): number {
  const kept = after < before ? r2((discount * after) / before) : discount;
  return clamp(kept, 0, Math.max(0, after));
}
