// The status of syncing with the server.

export interface SyncStatus {
  catalogRev: number;
  /** Whether any sync destination is configured. */
  enabled: boolean;
  online: boolean;
  /** Number of receipts waiting to be sent. */
  pending: number;
  failed: number;
  lastSyncAt: number | null;
  lastError: string | null;
  syncing: boolean;
}
