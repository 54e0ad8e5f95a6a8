// Money helpers. Amounts are in major units of the shop's currency.

/** Rounds to two decimals. The epsilon corrects halves that floats store slightly low, like 1.035. */
export function r2(amount: number): number {
  return Math.round((amount + Number.EPSILON) * 100) / 100;
}

/** A balance up to this amount (under half a cent) counts as fully paid. */
export const BALANCE_TOLERANCE = 0.004;

/** Money, quantities and rates must stay below this in magnitude. */
export const MAX_AMOUNT = 1e12;

export const INVALID_NUMBER = 'That number is not valid or is too large. Check it and try again.';

/** Whether the value is a number that may be stored as money, a quantity or a rate. */
export const isAmount = (value: unknown): value is number =>
  typeof value === 'number' && Math.abs(value) < MAX_AMOUNT;
