// Arithmetic that reports share.

/** Returns 0 when there is nothing to divide by. */
export const ratio = (part: number, whole: number): number => (whole > 0 ? part / whole : 0);

/** A percentage with one decimal. */
export const shareOf = (part: number, whole: number): number =>
  Math.round(ratio(part, whole) * 1000) / 10;

/** The first row with the largest figure. */
export function largest<Row>(rows: Iterable<Row>, figure: (row: Row) => number): Row | undefined {
  let best: Row | undefined;
  for (const row of rows) if (best === undefined || figure(row) > figure(best)) best = row;
  return best;
}

/** Running totals by key, in the order the keys were first used. */
export class Tally<Key, Totals> extends Map<Key, Totals> {
  readonly #create: (key: Key) => Totals;

  constructor(create: (key: Key) => Totals) {
    super();
    this.#create = create;
  }

  /** Returns the key's totals, creating them on first use. */
  of(key: Key): Totals {
    let totals = this.get(key);
    if (totals === undefined) {
      totals = this.#create(key);
      this.set(key, totals);
    }
    return totals;
  }

  rows(): Totals[] {
    return [...this.values()];
  }
}
