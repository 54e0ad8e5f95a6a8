// The sync status that the window shows, and the connectivity check behind it.
import type { SyncStatus } from '@shared/routes/sync';
import { getDb } from '../../database/store';
import { singleFlight } from '../core/background';
import { pinBusiness } from '../core/pin-business';
import { push } from '../core/push';
import { getCatalogCursor } from './catalogue/cursor';
import { liveStatus } from './live/run';
import { backlogSize } from './outbox/backlog';
import { isOwnEndpointOn, probe } from './outbox/endpoint';
import { countRows } from './rows';

/** A receipt that failed this often is not sent again until a manager retries it. */
export const MAX_ATTEMPTS = 12;

type OutboxState = Pick<SyncStatus, 'online' | 'syncing' | 'lastSyncAt' | 'lastError'>;

const AT_START: OutboxState = { online: false, syncing: false, lastSyncAt: null, lastError: null };

/** Belongs to the process, so it carries over when another business is opened. */
export const outboxState: OutboxState = { ...AT_START };

let isRunning = false;

/** False from the moment the till begins to quit. */
export const isSyncRunning = (): boolean => isRunning;

export function setSyncRunning(running: boolean): void {
  isRunning = running;
  Object.assign(outboxState, AT_START);
}

export function syncStatus(): SyncStatus {
  const live = liveStatus();
  const isOwnOn = isOwnEndpointOn();
  // Otherwise the receipts travel by live sync, which counts them itself.
  const usesOutbox = isOwnOn || !live.enabled;
  const parked = usesOutbox ? countRows(`sync_outbox WHERE attempts >= ${MAX_ATTEMPTS}`) : 0;
  const waiting = usesOutbox ? countRows('sync_outbox') - parked + backlogSize() : 0;
  const status = {
    ...outboxState,
    catalogRev: getCatalogCursor() ?? 0,
    enabled: isOwnOn || live.enabled,
    pending: waiting + countRows('catalog_outbox'),
    failed: parked,
    paused: live.paused,
  };
  if (!live.enabled) return status;
  return {
    ...status,
    pending: status.pending + live.pending,
    failed: parked + live.conflicts,
    lastSyncAt: live.lastSuccess,
    lastError: live.lastError || (isOwnOn ? outboxState.lastError : null),
  };
}

/** Pushes the status to the window. Never throws. */
export function notifySync(): void {
  try {
    push('sync:changed', syncStatus());
  } catch {
    // The till is closing or its database has failed; the window's own requests report that.
  }
}

export const checkConnectivity = singleFlight(async (): Promise<boolean> => {
  const business = pinBusiness();
  const isOnline = await probe();
  if (business.isOpen()) {
    outboxState.online = isOnline;
    notifySync();
  }
  return isOnline;
}, getDb);
