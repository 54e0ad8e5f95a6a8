// Sync must not slow a sale, and a backlog must go across in time proportional to its size.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ASHA, openBusiness, startVendor } from '../../test/online';
import { openShop } from '../../test/shop';
import { startTillProcess } from '../../test/till-process';
import { fiveProducts, sell } from './goods';
import { compare, report } from './harness';

/**
 * Measures sales on a linked till against an unlinked one, first with a backlog to send and then
 * with a server that doesn't answer. After that it times uploads of orders and products at full
 * size and at a tenth of it, to show whether the time grows in proportion. The tills run as child
 * processes against one server in this process, so backlogs are inserted through `till.query`. The
 * measurements run one after another, because they share the server and the `launched` counter.
 */
const BACKLOG_ORDERS = 10_000;
const PRODUCTS = 20_000;
/** Long enough for the background loops to take several turns during the sales. */
const SALES = { rounds: 600, warmUp: 100 };

const folder = mkdtempSync(join(tmpdir(), 'bench-sync-'));
const server = await startVendor();

/**
 * Gives `n` the rows 1 to `count`: the last step starts from `count - 1`, so `count` must be at
 * least 1.
 */
const countUpTo = (count: number): string =>
  `WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ${count})`;

/** Paid orders of three lines, as a day offline leaves them. */
const orderInserts = (count: number): string[] =>
  [
    `INSERT INTO orders (id, order_no, business_type, mode, user_id, status, total, paid, created_at)
     SELECT 'o' || i, 'N' || i, 'retail', 'retail', 'u', 'paid', 9, 9, i FROM n`,
    `INSERT INTO order_items (id, order_id, name, unit_price, line_total)
     SELECT 'l' || i || '-' || value, 'o' || i, 'Tea', 3, 3 FROM n, json_each('[1, 2, 3]')`,
    `INSERT INTO payments (id, order_id, method, amount, created_at)
     SELECT 'p' || i, 'o' || i, 'cash', 9, i FROM n`,
  ].map((insert) => `${countUpTo(count)} ${insert} RETURNING 1`);

const productInsert = (count: number): string =>
  `${countUpTo(count)}
   INSERT INTO products (id, sku, name, price, stock_qty, created_at, updated_at)
   SELECT 'p' || i, 'S' || i, 'Product ' || i, 3, 9, i, i FROM n RETURNING 1`;

/**
 * Names each till's folder and also its owner's email. `launchLinked` reads it again after waiting
 * for the launch, so two overlapping launches could sign up with the same email.
 */
let launched = 0;

/** Each till has a process of its own, so the server's work is not counted as the till's. */
const launch = () => startTillProcess(join(folder, String(++launched)), server.url);

async function launchLinked() {
  const till = await launch();
  await till.ask('account:signup', { ...ASHA, email: `owner${launched}@shop.test` });
  return { till, token: (await openBusiness(till, 'Corner Pantry')).token };
}

async function measureSales(): Promise<void> {
  const plain = await launch();
  const { manager } = await openShop(plain);
  const plainGoods = await fiveProducts(plain, { manager });
  const { till, token } = await launchLinked();
  const goods = await fiveProducts(till, { manager: token });
  // Inserted after both shops are ready, so the setup doesn't use up the backlog before the sales
  // begin.
  for (const insert of orderInserts(BACKLOG_ORDERS)) await till.query(insert);

  for (const what of [
    'a sale while 10,000 records are being sent',
    'a sale while the server hangs',
  ]) {
    const times = await compare(
      () => sell(till, token, goods),
      () => sell(plain, manager, plainGoods),
      SALES,
    );
    report({ what, ...times, unit: 'ms', against: 'an unlinked till', target: 1.5 });
    // Set at the end of the first pass, so the second one meets a server whose replies never come.
    // The order of the two labels above therefore matters.
    server.intercept = () => new Promise(() => {});
  }
  // The uploads measured next use the same server and would wait forever if it still hung.
  server.intercept = null;
  await Promise.all([till.kill(), plain.kill()]);
}

async function timeUpload(
  inserts: string[],
  route: 'live:sync' | 'catalog:syncNow',
): Promise<number> {
  const { till, token } = await launchLinked();
  for (const insert of inserts) await till.query(insert);
  // Queues the till's products by hand, with `upsert` as the operation, so the catalogue route has
  // rows to send.
  await till.query(
    `INSERT INTO catalog_outbox SELECT 'product', id, 'upsert', created_at FROM products RETURNING 1`,
  );
  const start = performance.now();
  // Asks again until nothing is pending, so the time covers the whole backlog even if one call
  // sends just a part. The status requests are included in the time.
  while ((await till.ask('sync:status')).pending > 0) await till.ask(route, null, token);
  const elapsed = performance.now() - start;
  await till.kill();
  return elapsed;
}

/**
 * If 1,000 orders take 200 ms, the baseline for 10,000 is 2,000 ms, and an upload of 3,000 ms
 * would be 1.5 times that.
 */
const AGAINST_A_TENTH = { unit: 'ms', against: 'ten times a tenth of them', target: 1.5 } as const;

try {
  await measureSales();
  report({
    what: 'sending 10,000 orders',
    till: await timeUpload(orderInserts(BACKLOG_ORDERS), 'live:sync'),
    baseline: 10 * (await timeUpload(orderInserts(BACKLOG_ORDERS / 10), 'live:sync')),
    ...AGAINST_A_TENTH,
  });
  report({
    what: 'sending 20,000 products',
    till: await timeUpload([productInsert(PRODUCTS)], 'catalog:syncNow'),
    baseline: 10 * (await timeUpload([productInsert(PRODUCTS / 10)], 'catalog:syncNow')),
    ...AGAINST_A_TENTH,
  });
} finally {
  await server.stop();
  rmSync(folder, { recursive: true, force: true });
}
