// Exchanges shared records with the vendor server until neither side has more.
import { CONFLICTS_NEED_REVIEW, KEY_REFUSED, type LiveStatus } from '@shared/routes/live';
import type { SyncRun } from '@shared/routes/sync';
import { getDb } from '../../../database/store';
import { singleFlight } from '../../core/background';
import { failureText } from '../../core/failure';
import { pinBusiness } from '../../core/pin-business';
import { vendorCredentials } from '../../vendor/link';
import { postAsTill } from '../requests';
import { countRows, type Db } from '../rows';
import { isCatchingUp, MAX_BATCH_RECORDS, prepareLiveBatch } from './batch';
import { applyLiveReply } from './reply';
import { SyncBlocked } from './wire';

const MAX_EXCHANGES = 5;
const TIMEOUT_MS = 15_000;

type RunState = Pick<LiveStatus, 'lastError' | 'lastSuccess'> & { isBlocked: boolean };

const states = new WeakMap<Db, RunState>();

function stateOf(db: Db): RunState {
  const state = states.get(db) ?? { lastError: null, lastSuccess: null, isBlocked: false };
  states.set(db, state);
  return state;
}

export function liveStatus(): LiveStatus {
  const { lastError, lastSuccess, isBlocked } = stateOf(getDb());
  const enabled = vendorCredentials() !== null;
  const conflicts = countRows('live_conflicts');
  return {
    enabled,
    pending: countRows('live_pending'),
    conflicts,
    // A conflict outlasts a network failure, and a restart.
    lastError: conflicts > 0 && !isBlocked ? CONFLICTS_NEED_REVIEW : lastError,
    paused: enabled && (conflicts > 0 || isBlocked),
    lastSuccess,
  };
}

/** A failure ends the run and becomes the status's last error. */
export const syncLive = singleFlight(async (): Promise<SyncRun> => {
  if (!vendorCredentials()) return { sent: 0, failed: 0 };
  const db = getDb();
  const business = pinBusiness();
  const state = stateOf(db);
  let sent = 0;
  try {
    for (let exchange = 0; exchange < MAX_EXCHANGES; exchange++) {
      const wasCatchingUp = isCatchingUp(db);
      const request = prepareLiveBatch(db);
      const { ok, status, text, json } = await postAsTill('/v1/sync/live', request, TIMEOUT_MS);
      if (status === 401) throw new SyncBlocked(KEY_REFUSED);
      if (!ok) throw new Error(`Live sync HTTP ${status}: ${text.slice(0, 180)}`);
      state.isBlocked = false;
      if (!db.open) break;
      // The reply belongs to this database even if another business has been opened since.
      const reply = applyLiveReply(db, request, json);
      sent += reply.accepted.length;
      if (!business.isOpen()) break;
      Object.assign(state, { lastSuccess: Date.now(), lastError: null });
      const hasMore = reply.more || wasCatchingUp || request.changes.length === MAX_BATCH_RECORDS;
      if (!hasMore) break;
    }
    return { sent, failed: 0 };
  } catch (error) {
    const isBlocked = error instanceof SyncBlocked;
    // A network failure meanwhile doesn't end what somebody has to act on.
    if (isBlocked || !state.isBlocked) {
      Object.assign(state, { lastError: failureText(error), isBlocked });
    }
    return { sent, failed: 1 };
  }
}, getDb);

/** Syncs, and returns what somebody has to act on before anything is sent. */
export async function findPause(): Promise<string | null> {
  await syncLive();
  const { paused, lastError } = liveStatus();
  return paused ? lastError : null;
}
