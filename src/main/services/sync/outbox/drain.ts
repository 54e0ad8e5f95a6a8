// Posts queued receipts to the shop's own endpoint. Without one, live sync carries them.
import type { SyncRun } from '@shared/routes/sync';
import { sql, transaction } from '../../../database/sql';
import { getDb } from '../../../database/store';
import { vendorCredentials } from '../../vendor/link';
import { requestJson, type VendorResponse } from '../../vendor/requests';
import { syncLive } from '../live/run';
import type { Db } from '../rows';
import { checkConnectivity, isSyncRunning, MAX_ATTEMPTS, notifySync, outboxState } from '../status';
import { pauseBacklog, queueBacklog } from './backlog';
import { type Endpoint, getOwnEndpoint } from './endpoint';

const BATCH = 25;
/** The attempts of a receipt that the endpoint refuses for good. */
const REFUSED = MAX_ATTEMPTS + 1;
const NOTHING: SyncRun = { sent: 0, failed: 0 };

interface QueuedReceipt {
  id: string;
  entity: string;
  entityId: string;
  op: string;
  payload: string;
}

/** Failed rows are skipped through their index: `attempts` lies behind each row's large payload. */
const nextReceipts = (db: Db): QueuedReceipt[] =>
  sql<QueuedReceipt>(
    `SELECT id, entity, entity_id AS entityId, op, payload FROM sync_outbox
     WHERE rowid NOT IN (SELECT rowid FROM sync_outbox WHERE attempts >= ${MAX_ATTEMPTS})
     ORDER BY created_at, rowid LIMIT ${BATCH}`,
    db,
  ).all();

/** Returns null without a response. */
const post = ({ url, headers }: Endpoint, { id, payload, ...receipt }: QueuedReceipt) =>
  requestJson(`${url}/receipts`, {
    headers: { ...headers, 'Idempotency-Key': id },
    body: { ...receipt, data: JSON.parse(payload) },
    // Following a redirect would turn the POST into a GET, whose success would lose the receipt.
    redirect: 'manual',
  }).catch(() => null);

function markSent(db: Db, { id, entityId }: QueuedReceipt, revision: unknown): void {
  sql('DELETE FROM sync_outbox WHERE id = ?', db).run(id);
  // The bill may have been queued again, under a new id, while this version travelled.
  sql(
    `UPDATE orders SET sync_base_revision = max(sync_base_revision, ?),
       sync_state = iif(EXISTS (SELECT 1 FROM sync_outbox WHERE entity_id = orders.id),
         sync_state, 'synced')
     WHERE id = ?`,
    db,
  ).run(Number.isSafeInteger(revision) ? revision : 0, entityId);
}

function markFailed(db: Db, receipt: QueuedReceipt, response: VendorResponse | null): void {
  if (response && response.status >= 400 && response.status < 500 && response.status !== 429) {
    const { changes } = sql(
      `UPDATE sync_outbox SET attempts = ${REFUSED}, last_error = ? WHERE id = ?`,
      db,
    ).run(`HTTP ${response.status}: ${response.text.slice(0, 300)}`, receipt.id);
    if (changes > 0) {
      sql(`UPDATE orders SET sync_state = 'failed' WHERE id = ?`, db).run(receipt.entityId);
    }
    return;
  }
  const error = response ? `HTTP ${response.status}` : 'The receipt endpoint did not respond.';
  sql('UPDATE sync_outbox SET attempts = attempts + 1, last_error = ? WHERE id = ?', db).run(
    error,
    receipt.id,
  );
  outboxState.lastError = error;
}

/** Keeps to the database and endpoint that it started with, even after a business switch. */
async function postQueue(endpoint: Endpoint): Promise<SyncRun> {
  const db = getDb();
  let receipts = nextReceipts(db);
  if (receipts.length === 0 && queueBacklog()) receipts = nextReceipts(db);
  if (receipts.length === 0) return NOTHING;
  notifySync();
  if (!(await checkConnectivity())) {
    outboxState.lastError = 'No internet connection — receipts are queued locally.';
    return NOTHING;
  }
  const run = { ...NOTHING };
  for (const receipt of receipts) {
    const response = await post(endpoint, receipt);
    if (!isSyncRunning() || !db.open) break;
    transaction(() => {
      if (response?.ok) markSent(db, receipt, response.json?.revision);
      else markFailed(db, receipt, response);
    }, db);
    run[response?.ok ? 'sent' : 'failed']++;
  }
  // A single failure can be that bill's own.
  if (run.sent > 0 || run.failed === BATCH) pauseBacklog(run.sent === 0);
  if (run.sent > 0) {
    outboxState.lastSyncAt = Date.now();
    if (run.failed === 0) outboxState.lastError = null;
  }
  return run;
}

/** Returns at once, with nothing sent, while another drain is running. */
export async function drain(): Promise<SyncRun> {
  const endpoint = getOwnEndpoint();
  if (outboxState.syncing || !(endpoint || vendorCredentials())) return NOTHING;
  outboxState.syncing = true;
  try {
    return await (endpoint ? postQueue(endpoint) : syncLive());
  } finally {
    outboxState.syncing = false;
    notifySync();
  }
}

/** An outage uses up the attempts within half a minute. Gives those receipts one more. */
export function retryUnanswered(): void {
  sql(
    `UPDATE sync_outbox SET attempts = ${MAX_ATTEMPTS - 1}
     WHERE attempts >= ${MAX_ATTEMPTS} AND attempts < ${REFUSED}`,
  ).run();
}

export function retryFailed(): Promise<SyncRun> {
  sql('UPDATE sync_outbox SET attempts = 0, last_error = NULL WHERE attempts > 0').run();
  return drain();
}
