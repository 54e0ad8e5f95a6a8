// The dealer report over a year of orders, and how much it slows down sales made meanwhile.
import { setTimeout as wait } from 'node:timers/promises';
import { getDb } from '../../src/main/database/store';
import { fiveProducts, sell } from './goods';
import { compare, median, report } from './harness';
import { startYearTill } from './year';

const SALE_INTERVAL_MS = 20;

const { till, cashier, manager } = await startYearTill();
const yearReport = () => till.ask('dealers:report', null, manager);

const salesByDealer = getDb().prepare(
  `SELECT p.dealer, total(i.qty), total(i.line_total), total(i.qty * p.cost), count(DISTINCT o.id)
   FROM orders o JOIN order_items i ON i.order_id = o.id JOIN products p ON p.id = i.product_id
   WHERE o.status IN ('paid', 'credit') AND i.voided = 0 GROUP BY p.dealer`,
);
report({
  what: 'the dealer report of 200,000 orders',
  ...(await compare(yearReport, () => salesByDealer.all(), { rounds: 3 })),
  unit: 'ms',
  against: 'its sales query alone',
  target: 1.5,
});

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
  what: 'a sale while that report runs',
  baseline: median(await saleTimesDuring(wait(2000))),
  // Started from a timer, so that a report on the main thread would land in the middle of a pause.
  till: median(await saleTimesDuring(wait(0).then(yearReport))),
  unit: 'ms',
  against: 'a sale on an idle till',
  target: 1.5,
});
await till.stop();
