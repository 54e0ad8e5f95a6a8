// Records whose changes here contradict those of another till. `settle.ts` ends a conflict.
import type { LiveArchive, LiveConflict } from '@shared/routes/live';
import { sql, transaction } from '../../../database/sql';
import { getDb } from '../../../database/store';
import type { Db } from '../rows';
import { getAgreed } from './agreed';
import { applyLiveSnapshots, getGeneration, localSnapshot } from './snapshot';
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

/** The agreed copy of a paid bill isn't kept. */
function isSaleKnown(db: Db, { revision }: Change, remote: Change): boolean {
  const agreed = getAgreed(db, remote);
  return revision > 0 && (!agreed || agreed.orders?.[0]?.status === 'credit');
}

function toConflict(stored: { remote: string }): LiveConflict & { remote: Change } {
  const remote = validateChange(JSON.parse(stored.remote));
  const { entity, id } = remote;
  const db = getDb();
  const generation = getGeneration(db, entity, id) ?? 0;
  const local = localSnapshot(db, entity, id);
  return { entity, id, local, remote, isSaleKnown: isSaleKnown(db, local, remote), generation };
}

/** Undefined if the record has no open conflict. */
export function getConflict(entity: string, id: string) {
  const stored = sql<{ remote: string }>(
    'SELECT remote FROM live_conflicts WHERE entity = ? AND entity_id = ?',
  ).get(entity ?? null, id ?? null);
  return stored && toConflict(stored);
}

export const listConflicts = (): LiveConflict[] =>
  sql<{ remote: string }>('SELECT remote FROM live_conflicts ORDER BY rowid').all().map(toConflict);

export const listArchives = (): LiveArchive[] =>
  sql<LiveArchive>(
    `SELECT * FROM live_archives ORDER BY created_at DESC, rowid DESC LIMIT ${MAX_ARCHIVES}`,
  ).all();
