// The reads that `runReadJob` can run on the reader thread.
import { dealerProducts, dealerReport } from './services/catalogue/dealers';
import { stockLog } from './services/catalogue/stock';
import { kitchenHistory } from './services/kitchen/queue';
import { listOrders } from './services/sales/orders';

/**
 * A job is a synchronous function that takes and returns plain data. It uses `sql()`, the settings
 * and `currentBranch()` as usual, but it can't write, and it doesn't see the main thread's memory:
 * sessions, secrets, or a test's fake clock (pass the time as an argument).
 */
export const READ_JOBS = {
  dealerProducts,
  dealerReport,
  kitchenHistory,
  listOrders,
  stockLog,
};

export type ReadJobs = typeof READ_JOBS;
