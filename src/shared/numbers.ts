// Small arithmetic helpers that both processes use. Money is rounded in `money.ts`.

export const clamp = (value: number, min: number, max: number): number =>
  Math.min(max, Math.max(min, value));

export const sum = (values: readonly number[]): number => sumOf(values, (value) => value);

export const sumOf = <Row>(rows: readonly Row[], figure: (row: Row) => number): number =>
  rows.reduce((total, row) => total + figure(row), 0);

/** Rounds a quantity or a rate to three decimals, so that 2.3 - 1 isn't 1.2999999999999998. */
export const round3 = (value: number): number => Math.round(value * 1000) / 1000;

/** Drops the noise that adding and subtracting quantities leaves, such as 5.5e-17 for 0. */
export const round6 = (quantity: number): number => Math.round(quantity * 1e6) / 1e6;

export const twoDigits = (value: number): string => String(value).padStart(2, '0');
