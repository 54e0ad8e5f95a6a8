// The reads that `runReadJob` can run on the reader thread.
import { accountFootprint } from './services/accounts/staff';
import { dealerProducts, dealerReport } from './services/catalogue/dealers';
import { matchText } from './services/catalogue/recognition/match';
import {
  listVectors,
  pendingCataloguePhotos,
  stats as visionStats,
} from './services/catalogue/recognition/samples';
import { stockLog } from './services/catalogue/stock';
import { auditTrail } from './services/core/audit';
import { kitchenHistory } from './services/kitchen/queue';
import { branchComparison } from './services/reports/branch-figures';
import { dashboard, salesSeries } from './services/reports/dashboard';
import { gstReport } from './services/reports/gst';
import { insights } from './services/reports/insights';
import { staffReport } from './services/reports/staff';
import { zReport } from './services/reports/z-report';
import { listOrders } from './services/sales/orders';

/**
 * A job is a synchronous function that takes and returns plain data. It uses `sql()`, the settings
 * and `currentBranch()` as usual, but it can't write, and it doesn't see the main thread's memory:
 * sessions, secrets, or a test's fake clock (pass the time as an argument).
 */
export const READ_JOBS = {
  accountFootprint,
  auditTrail,
  branchComparison,
  dashboard,
  dealerProducts,
  dealerReport,
  gstReport,
  insights,
  kitchenHistory,
  listOrders,
  listVectors,
  matchText,
  pendingCataloguePhotos,
  salesSeries,
  staffReport,
  stockLog,
  visionStats,
  zReport,
};

export type ReadJobs = typeof READ_JOBS;
