// Amounts of money: major units of the shop's currency, exact to the cent.

/** To cents. The epsilon saves halves that floating point holds a hair too low, such as 1.035. */
export function r2(amount: number): number {
  return Math.round((amount + Number.EPSILON) * 100) / 100;
}

/** Less than half a cent is owed by nobody. */
export const BALANCE_TOLERANCE = 0.004;
