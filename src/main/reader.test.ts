/*
 * Runs `runReadJob` against a real till and real worker threads. Before each test a fresh shop
 * gets one product, Pan, with 10 in stock; the tests then check what a job sees of the main
 * thread's commits, how the two lanes overlap, and how an unfinished job ends when its thread
 * does. `startJob` hands over a worker whose job is still in flight, so that a kill, a switch or a
 * quit lands in the middle of a read.
 */
import { execFile } from 'node:child_process';
import { once } from 'node:events';
import { promisify } from 'node:util';
import type { Worker } from 'node:worker_threads';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openShop, type ShopTokens } from '../../test/shop';
import { startTill, type TestTill } from '../../test/till';
import { getDb, selectShopData } from './database/store';
import { appDir } from './platform/app';
import { runReadJob } from './reader';
import { inBranch } from './services/core/active-branch';

let till: TestTill;
let shop: ShopTokens;

beforeEach(async () => {
  till = await startTill();
  shop = await openShop(till);
  const pan = { id: 'pan', name: 'Pan', price: 5, dealer: 'Acme', stockQty: 10 };
  await till.ask('catalog:saveProduct', pan, shop.manager);
});
afterEach(() => till.stop());

/**
 * `dealerReport` is not among the searches, so this goes to the reports lane.
 */
const report = () => runReadJob('dealerReport', 0, Number.MAX_SAFE_INTEGER);

/** Starts the thread with a first job, which is still unfinished when this returns. */
async function startJob() {
  // Node emits `worker` on the process for a new thread, which gives access to a Worker that the
  // reader keeps to itself. If the reports lane already had a thread, this would wait forever.
  const created = once(process, 'worker') as Promise<[Worker]>;
  const outcome = report().catch((error: Error) => error.message);
  const [worker] = await created;
  return { worker, outcome, exited: once(worker, 'exit') };
}

it('completes a sale while a job is running, and the next job sees it', async () => {
  const events: string[] = [];
  const running = report().then(() => events.push('report'));
  const lines = [{ productId: 'pan', name: 'Pan', qty: 2, unitPrice: 5 }];
  const cart = { businessType: 'retail', mode: 'retail', lines } as const;
  const { id: orderId } = await till.ask('orders:save', cart, shop.cashier);
  await till.ask('orders:tender', { orderId, method: 'cash', amount: 20 }, shop.cashier);
  events.push('sale');
  await running;
  expect(events).toEqual(['sale', 'report']);
  expect((await report()).dealers).toMatchObject([{ stockQty: 8, soldQty: 2 }]);
});

it('runs a search beside the reports instead of behind them', async () => {
  // Leaves the searches lane with a running thread, so the next `worker` event can only be the
  // reports thread.
  await runReadJob('listOrders', { search: 'Pan' });
  const { worker, outcome } = await startJob();
  const search = runReadJob('listOrders', { search: 'Pan' });
  // Had the search been queued on the terminated thread, it would be rejected along with the
  // report.
  await Promise.all([worker.terminate(), outcome]);
  expect(await search).toEqual({ items: [], total: 0 });
});

it('runs queued jobs in their own branches, and a failing one affects no other', async () => {
  getDb().exec('ALTER TABLE gst_payments RENAME TO payments_away');
  // All three wait in the reports lane. The branch is read before the first `await` in
  // `runReadJob`, so `inBranch` only has to cover the call itself.
  const jobs = [inBranch('north', report), runReadJob('gstReport', { from: 0, to: 1 }), report()];
  expect(await Promise.allSettled(jobs)).toMatchObject([
    { value: { dealers: [{ stockQty: 0 }] } },
    { reason: { name: 'SqliteError', code: 'SQLITE_ERROR' } },
    { value: { dealers: [{ stockQty: 10 }] } },
  ]);
});

it('rejects the running job when the thread dies, and restarts for the next one', async () => {
  const { worker, outcome } = await startJob();
  await worker.terminate();
  expect(await outcome).toBe('Pelluvo could not finish reading this. Try again.');
  expect((await report()).dealers).toHaveLength(1);
});

it('closes the thread when the business is switched, then reads the new business', async () => {
  const { outcome, exited } = await startJob();
  await selectShopData('other', 'https://vendor.test', 'owner');
  expect(await outcome).toMatch(/^Another business was opened/);
  await exited;
  // A new thread takes its file from `getDb()` when it starts, hence the other shop without
  // products.
  expect((await report()).dealers).toEqual([]);
});

it('closes the thread at quit and starts no other', async () => {
  const { worker, outcome } = await startJob();
  const stopped = till.stop();
  await expect(report()).rejects.toThrow('Pelluvo is closing.');
  await stopped;
  expect([await outcome, worker.threadId]).toEqual(['Pelluvo is closing.', -1]);
});

it('keeps a script alive until its job is done, and no longer', async () => {
  const script = `
    import { configureShell } from './src/main/platform/app.ts';
    import { runReadJob } from './src/main/reader.ts';
    configureShell({ userData: process.argv[1] });
    for (const job of [1, 2]) console.log((await runReadJob('stockLog'))[0].productName);`;
  const args = ['--import', 'tsx', '--input-type=module', '-e', script, till.userData];
  const options = { cwd: appDir, timeout: 120_000 };
  // A thread that kept the process alive would run into the timeout, and `execFile` would reject.
  const { stdout } = await promisify(execFile)(process.execPath, args, options);
  expect(stdout).toBe('Pan\nPan\n');
});
