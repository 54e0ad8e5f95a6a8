// The tax rules that the till reckons with and the window shows while a price is edited.

/** The tax that an amount contains (`inclusive`) or that comes on top of it, not rounded. */
export function taxOn(amount: number, ratePct: number, inclusive: boolean): number {
  const rate = ratePct / 100;
  if (!(rate > 0) || !Number.isFinite(amount)) return 0;
  return inclusive ? amount - amount / (1 + rate) : amount * rate;
}

/** A rate as it is written before a percent sign: 9, 2.5, 4.438. */
export function ratePct(rate: number): string {
  return String(Math.round(rate * 1000) / 1000);
}
