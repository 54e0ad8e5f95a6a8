// Money helpers. Amounts are in major units of the shop's currency.

/** Rounds to two decimals. The epsilon corrects halves that floats store slightly low, like 1.035. */
export function r2(amount: number): number {
  return Math.round((amount + Number.EPSILON) * 100) / 100;
}

/** A balance up to this amount (under half a cent) counts as fully paid. */
export const BALANCE_TOLERANCE = 0.004;
