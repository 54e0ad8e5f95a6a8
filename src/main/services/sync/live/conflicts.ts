// Records that were changed both here and on another till, and how a manager settles them.
import type { LiveArchive, LiveConflict, SharedCopyChoice } from '@shared/routes/live';
import { sql, transaction } from '../../../database/sql';
import { getDb } from '../../../database/store';
import { id as newId } from '../../core/credentials';
import type { Db } from '../rows';
import { applyLiveSnapshots, getGeneration, localSnapshot, withoutCapture } from './snapshot';
import { type Change, validateChange } from './wire';

const MAX_ARCHIVES = 100;

const UNDO = Symbol('undo');

/** A copy that the database would refuse could never be taken, and would pause uploads for good. */
function assertStorable(db: Db, remote: Change): void {
  try {
    transaction(() => {
      applyLiveSnapshots(db, [remote]);
      throw UNDO;
    }, db);
  } catch (error) {
    if (error !== UNDO) throw error;
  }
}

/** Call inside `withoutCapture`. Keeps the newest remote copy: a repeated reply may carry an older one. */
export function storeConflict(db: Db, remote: Change): void {
  assertStorable(db, remote);
  sql(
    `INSERT INTO live_conflicts (entity, entity_id, remote) VALUES (?, ?, ?)
     ON CONFLICT (entity, entity_id) DO UPDATE SET remote = excluded.remote
     WHERE excluded.remote ->> 'revision' >= remote ->> 'revision'`,
    db,
  ).run(remote.entity, remote.id, JSON.stringify(remote));
}

export function deleteConflict(db: Db, { entity, id }: Change): void {
  sql('DELETE FROM live_conflicts WHERE entity = ? AND entity_id = ?', db).run(entity, id);
}

function toConflict(stored: { remote: string }): LiveConflict & { remote: Change } {
  const remote = validateChange(JSON.parse(stored.remote));
  const { entity, id } = remote;
  const db = getDb();
  const generation = getGeneration(db, entity, id) ?? 0;
  return { entity, id, local: localSnapshot(db, entity, id), remote, generation };
}

export const listConflicts = (): LiveConflict[] =>
  sql<{ remote: string }>('SELECT remote FROM live_conflicts ORDER BY rowid').all().map(toConflict);

export const listArchives = (): LiveArchive[] =>
  sql<LiveArchive>(
    `SELECT * FROM live_archives ORDER BY created_at DESC, rowid DESC LIMIT ${MAX_ARCHIVES}`,
  ).all();

/** Archives the local copy and replaces it, unless either copy changed since the manager saw it. */
export function takeSharedCopy(choice: SharedCopyChoice, actorId: string): { archive: string } {
  const db = getDb();
  const stored = sql<{ remote: string }>(
    'SELECT remote FROM live_conflicts WHERE entity = ? AND entity_id = ?',
  ).get(choice.entity ?? null, choice.id ?? null);
  const conflict = stored && toConflict(stored);
  if (
    !conflict ||
    conflict.generation !== choice.generation ||
    conflict.remote.revision !== choice.revision
  ) {
    throw new Error('This conflict has changed. Refresh before reviewing it.');
  }
  const { entity, id, remote } = conflict;
  const archive = newId();
  withoutCapture(db, () => {
    sql(
      `INSERT INTO live_archives (id, entity, entity_id, snapshot, created_at)
       VALUES (?, ?, ?, ?, ?)`,
    ).run(archive, entity, id, JSON.stringify({ actorId, ...conflict }), Date.now());
    applyLiveSnapshots(db, [remote]);
    sql('DELETE FROM live_pending WHERE entity = ? AND entity_id = ?').run(entity, id);
    deleteConflict(db, remote);
    sql('DELETE FROM live_batches').run();
  });
  return { archive };
}
