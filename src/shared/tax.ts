// Tax arithmetic, used for order totals and for the preview while a price is edited.
import { round3 } from './numbers';

/** Returns the unrounded tax included in the amount (`inclusive`) or to be added to it. */
export function taxOn(amount: number, ratePct: number, inclusive: boolean): number {
  const rate = ratePct / 100;
  if (!(rate > 0) || !Number.isFinite(amount)) return 0;
  return inclusive ? amount - amount / (1 + rate) : amount * rate;
}

/** Formats a percentage with up to three decimals: 9, 2.5, 4.438. */
export function ratePct(rate: number): string {
  return String(round3(rate));
}
