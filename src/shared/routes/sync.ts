// How the exchange with the server stands.

export interface SyncStatus {
  catalogRev: number;
  /** Whether this till sends its records anywhere at all. */
  enabled: boolean;
  online: boolean;
  /** Receipts that wait to be sent. */
  pending: number;
  failed: number;
  lastSyncAt: number | null;
  lastError: string | null;
  syncing: boolean;
}
