// Measures how much other work slows down the sales made meanwhile.
import { setTimeout as wait } from 'node:timers/promises';
import { fiveProducts, sell } from './goods';
import { median, report } from './harness';
import type { startYearTill } from './year';

const SALE_INTERVAL_MS = 20;

export async function reportSaleDuring(
  what: string,
  { till, cashier, manager }: Awaited<ReturnType<typeof startYearTill>>,
  startWork: () => Promise<unknown>,
): Promise<void> {
  const products = await fiveProducts(till, { manager });

  /** Sells until `work` is done. Each sale is timed from when it was due, so a blocked thread shows. */
  async function saleTimesDuring(work: Promise<unknown>): Promise<number[]> {
    let isDone = false;
    const done = work.finally(() => {
      isDone = true;
    });
    const times: number[] = [];
    do {
      const dueAt = performance.now() + SALE_INTERVAL_MS;
      await wait(SALE_INTERVAL_MS);
      await sell(till, cashier, products);
      times.push(performance.now() - dueAt);
    } while (!isDone);
    await done;
    return times;
  }

  await saleTimesDuring(wait(1000));
  report({
    what,
    baseline: median(await saleTimesDuring(wait(2000))),
    // Started from a timer, so that work on the main thread would land in the middle of a pause.
    till: median(await saleTimesDuring(wait(0).then(startWork))),
    unit: 'ms',
    against: 'a sale on an idle till',
    target: 1.5,
  });
}
