// Builds the next live-sync request from the records that changed on this till.

import { RESTORED_KEY } from '../../../database/backup-copy';
import { LIVE_ENTITIES, type LiveEntity } from '../../../database/migrations/shared-tables';
import { sql } from '../../../database/sql';
import { newId } from '../../core/new-id';
import { readStored } from '../../core/settings';
import type { Db } from '../rows';
import { localSnapshot } from './snapshot';
import { type LiveSyncRequest, SyncBlocked } from './wire';

export const CURSOR = 'internal:liveCursor';
export const EPOCH = 'internal:liveEpoch';

export const MAX_BATCH_RECORDS = 100;
const MAX_BATCH_BYTES = 8 * 1024 * 1024;
const MAX_RECORD_BYTES = 12 * 1024 * 1024;

interface Pending {
  entity: LiveEntity;
  id: string;
  generation: number;
}

/** A till restored from a backup first hears what it had sent before. */
export const isCatchingUp = (db: Db): boolean => readStored(RESTORED_KEY, db) !== undefined;

/** One query per entity follows the primary key, so a long backlog is never sorted. */
function nextPending(db: Db): Pending[] {
  if (isCatchingUp(db) || sql('SELECT 1 FROM live_conflicts LIMIT 1', db).get()) return [];
  return LIVE_ENTITIES.flatMap((entity) =>
    sql<Pending>(
      `SELECT entity, entity_id AS id, generation FROM live_pending
       WHERE entity = ? ORDER BY entity_id LIMIT ${MAX_BATCH_RECORDS}`,
      db,
    ).all(entity),
  ).slice(0, MAX_BATCH_RECORDS);
}

/** A batch is saved until its reply is applied, and resent unchanged: the server may have taken it. */
export function prepareLiveBatch(db: Db): LiveSyncRequest {
  const saved = sql<{ request: string }>('SELECT request FROM live_batches LIMIT 1', db).get();
  if (saved) return JSON.parse(saved.request);

  const request: LiveSyncRequest = {
    protocol: 1,
    epoch: readStored(EPOCH, db) as string | undefined,
    batchId: newId(),
    cursor: Number(readStored(CURSOR, db)) || 0,
    changes: [],
  };
  let totalBytes = 0;
  for (const { entity, id, generation } of nextPending(db)) {
    const change = { ...localSnapshot(db, entity, id), generation };
    const bytes = Buffer.byteLength(JSON.stringify(change));
    if (bytes > MAX_RECORD_BYTES) {
      throw new SyncBlocked(
        'A live record exceeds 12 MB. Export a backup and reduce its attachments before syncing.',
      );
    }
    totalBytes += bytes;
    if (request.changes.length > 0 && totalBytes > MAX_BATCH_BYTES) break;
    request.changes.push(change);
  }
  if (request.changes.length > 0) {
    sql('INSERT INTO live_batches (id, request) VALUES (?, ?)', db).run(
      request.batchId,
      JSON.stringify(request),
    );
  }
  return request;
}
