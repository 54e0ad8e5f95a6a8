// Main-process memory after 1,000 sales, compared with after 10.
import { setTimeout as wait } from 'node:timers/promises';
import { openShop } from '../../test/shop';
import { startTill } from '../../test/till';
import { fiveProducts, sell } from './goods';
import { report } from './harness';

const IDLE_MS = 7000;

const till = await startTill();
const tokens = await openShop(till);
const products = await fiveProducts(till, tokens);

async function memoryAfter(sales: number): Promise<number> {
  for (let i = 0; i < sales; i++) await sell(till, tokens.cashier, products);
  // V8 shrinks its young generation only after a few idle seconds.
  await wait(IDLE_MS);
  for (let i = 0; i < 3; i++) global.gc?.();
  return process.memoryUsage().rss / 1e6;
}

const baseline = await memoryAfter(10);
report({
  what: "the till's own memory after 1,000 sales",
  till: await memoryAfter(990),
  baseline,
  unit: 'MB',
  against: 'after 10',
  target: 1.1,
});
await till.stop();
