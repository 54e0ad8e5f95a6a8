// The till's own memory after a long day, against its first minutes.
import { setTimeout as wait } from 'node:timers/promises';
import { openShop } from '../../test/shop';
import { startTill } from '../../test/till';
import { fiveProducts, sell } from './goods';
import { report } from './harness';

const QUIET = 7000;

const till = await startTill();
const tokens = await openShop(till);
const products = await fiveProducts(till, tokens);

async function memoryAfter(sales: number): Promise<number> {
  for (let i = 0; i < sales; i++) await sell(till, tokens.cashier, products);
  // Room for short-lived things is given back only once the till has been quiet for some seconds.
  await wait(QUIET);
  for (let i = 0; i < 3; i++) global.gc?.();
  return process.memoryUsage().rss / 1e6;
}

const least = await memoryAfter(10);
report({
  what: "the till's own memory after 1,000 sales",
  till: await memoryAfter(990),
  least,
  unit: 'MB',
  against: 'after 10',
  reach: 1.1,
});
await till.stop();
