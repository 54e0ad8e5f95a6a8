// Times two ways of doing the same work, and hands what came out to the table.

export interface Result {
  what: string;
  /** What the till needed, and what the least needed. */
  till: number;
  least: number;
  unit: 'ms' | 'MB';
  against: string;
  /** The ratio that the till is meant to stay within. */
  reach: number;
}

export function report(result: Result): void {
  if (process.send) process.send(result);
  else console.log(result);
}

export const median = (values: readonly number[]): number =>
  [...values].sort((a, b) => a - b)[values.length >> 1] ?? Number.NaN;

/** Near the fastest: other programs only ever make a round slower. */
const typical = (values: readonly number[]): number =>
  [...values].sort((a, b) => a - b)[Math.floor(values.length / 5)] ?? Number.NaN;

type Work = () => unknown;

async function time(work: Work): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/** Turn by turn, so that a busy moment of the computer falls on both. */
export async function compare(
  till: Work,
  least: Work,
  { rounds, warmUp = Math.ceil(rounds / 5) }: { rounds: number; warmUp?: number },
): Promise<{ till: number; least: number }> {
  const times = { till: [] as number[], least: [] as number[] };
  for (let round = -warmUp; round < rounds; round++) {
    const pair = { till: await time(till), least: await time(least) };
    if (round < 0) continue;
    times.till.push(pair.till);
    times.least.push(pair.least);
  }
  return { till: typical(times.till), least: typical(times.least) };
}
