// Syncing with the vendor server and the shop's own receipt endpoint.
import type { Call, TestResult } from './call';

export interface SyncStatus {
  /** Changes whenever the shared catalogue does. */
  catalogRev: number;
  /** Whether any sync destination is configured. */
  enabled: boolean;
  online: boolean;
  /** Receipts, shared records and catalogue entries waiting to be sent. */
  pending: number;
  /** Refused receipts and open conflicts. */
  failed: number;
  lastSyncAt: number | null;
  lastError: string | null;
  /** Until somebody acts on `lastError`, no change of this till reaches the others. */
  paused: boolean;
  syncing: boolean;
}

export interface SyncRun {
  sent: number;
  failed: number;
}

export interface EndpointTestResult extends TestResult {
  detail?: string;
}

export interface CatalogSyncResult {
  ok: boolean;
  sent: number;
  received: number;
  error?: string;
}

export interface SyncRoutes {
  'sync:status': Call<null, SyncStatus>;
  'sync:now': Call<null, SyncRun>;
  'sync:retryFailed': Call<null, SyncRun>;
  /** Returns the number of receipts queued. */
  'sync:requeue': Call<null, number>;
  'sync:check': Call<null, boolean>;
  'sync:test': Call<null, EndpointTestResult>;
  'catalog:syncNow': Call<null, CatalogSyncResult>;
}
