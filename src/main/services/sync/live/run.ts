// Exchanges shared records with the vendor server until neither side has more.
import { CONFLICTS_NEED_REVIEW, type LiveStatus } from '@shared/routes/live';
import type { SyncRun } from '@shared/routes/sync';
import { getDb } from '../../../database/store';
import { singleFlight } from '../../core/background';
import { failureText } from '../../core/failure';
import { pinBusiness } from '../../core/pin-business';
import { vendorCredentials } from '../../vendor/link';
import { postAsTill } from '../requests';
import { countRows, type Db } from '../rows';
import { MAX_BATCH_RECORDS, prepareLiveBatch } from './batch';
import { applyLiveReply } from './reply';

const MAX_EXCHANGES = 5;
const TIMEOUT_MS = 15_000;

type RunState = Pick<LiveStatus, 'lastError' | 'lastSuccess'>;

const states = new WeakMap<Db, RunState>();

function stateOf(db: Db): RunState {
  const state = states.get(db) ?? { lastError: null, lastSuccess: null };
  states.set(db, state);
  return state;
}

export const liveStatus = (): LiveStatus => ({
  enabled: vendorCredentials() !== null,
  pending: countRows('live_pending'),
  conflicts: countRows('live_conflicts'),
  ...stateOf(getDb()),
});

/** A failure ends the run and becomes the status's last error. */
export const syncLive = singleFlight(async (): Promise<SyncRun> => {
  if (!vendorCredentials()) return { sent: 0, failed: 0 };
  const db = getDb();
  const business = pinBusiness();
  const state = stateOf(db);
  let sent = 0;
  try {
    for (let exchange = 0; exchange < MAX_EXCHANGES; exchange++) {
      const request = prepareLiveBatch(db);
      const { ok, status, text, json } = await postAsTill('/v1/sync/live', request, TIMEOUT_MS);
      if (!ok) throw new Error(`Live sync HTTP ${status}: ${text.slice(0, 180)}`);
      if (!db.open) break;
      // The reply belongs to this database even if another business has been opened since.
      const reply = applyLiveReply(db, request, json);
      sent += reply.accepted.length;
      if (!business.isOpen()) break;
      state.lastSuccess = Date.now();
      state.lastError = reply.conflicts.length > 0 ? CONFLICTS_NEED_REVIEW : null;
      if (!reply.more && request.changes.length < MAX_BATCH_RECORDS) break;
    }
    return { sent, failed: 0 };
  } catch (error) {
    state.lastError = failureText(error);
    return { sent, failed: 1 };
  }
}, getDb);
