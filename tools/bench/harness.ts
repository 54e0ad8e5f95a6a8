// Times the till against a baseline and reports the result to the parent process.

export interface Result {
  what: string;
  till: number;
  baseline: number;
  unit: 'ms' | 'MB';
  /** Describes the baseline. */
  against: string;
  /** The till-to-baseline ratio we aim to stay below. */
  target: number;
}

export function report(result: Result): void {
  if (process.send) process.send(result);
  else console.log(result);
}

export const median = (values: readonly number[]): number =>
  [...values].sort((a, b) => a - b)[values.length >> 1] ?? Number.NaN;

/** Low rather than median, because noise from other programs only ever makes a round slower. */
const percentile20 = (values: readonly number[]): number =>
  [...values].sort((a, b) => a - b)[Math.floor(values.length / 5)] ?? Number.NaN;

type Work = () => unknown;

async function time(work: Work): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/** Alternates between the two, so load on the machine affects both equally. */
export async function compare(
  till: Work,
  baseline: Work,
  { rounds, warmUp = Math.ceil(rounds / 5) }: { rounds: number; warmUp?: number },
): Promise<{ till: number; baseline: number }> {
  const times = { till: [] as number[], baseline: [] as number[] };
  for (let round = -warmUp; round < rounds; round++) {
    const pair = { till: await time(till), baseline: await time(baseline) };
    if (round < 0) continue;
    times.till.push(pair.till);
    times.baseline.push(pair.baseline);
  }
  return { till: percentile20(times.till), baseline: percentile20(times.baseline) };
}
