// Takes in other tills' copies of shared records, and merges those that were also changed here.
import { sql } from '../../../database/sql';
import type { Db } from '../rows';
import { getAgreed, recordAgreed } from './agreed';
import { deleteConflict, storeConflict } from './conflicts';
import { mergeChanges } from './merge';
import {
  applyLiveSnapshots,
  captureAgain,
  deletePending,
  getGeneration,
  localSnapshot,
} from './snapshot';
import { type Change, hasSameRows } from './wire';

function newestCopies(changes: Change[]): Change[] {
  const newest = new Map<string, Change>();
  for (const change of changes) {
    const key = `${change.entity}/${change.id}`;
    if (change.revision >= (newest.get(key)?.revision ?? 0)) newest.set(key, change);
  }
  return [...newest.values()];
}

const isPending = (db: Db, { entity, id }: Change): boolean =>
  getGeneration(db, entity, id) !== undefined;

/** Returns the copy to write here, or null if there is nothing to write. */
function combine(db: Db, remote: Change): Change | null {
  const local = localSnapshot(db, remote.entity, remote.id);
  if (remote.revision < local.revision) return null;
  let merged: Change | null = remote;
  if (isPending(db, remote)) {
    if (remote.revision === local.revision) return null;
    merged = mergeChanges(getAgreed(db, remote), local, remote);
  }
  if (!merged) {
    storeConflict(db, remote);
    return null;
  }
  // An older conflict would offer an outdated shared copy.
  deleteConflict(db, remote);
  if (hasSameRows(merged, remote)) deletePending(db, remote);
  if (!hasSameRows(merged, local)) return merged;
  recordAgreed(db, remote);
  return null;
}

function write(db: Db, remotes: Change[]): void {
  const written = remotes.flatMap((remote) => {
    const copy = combine(db, remote);
    return copy ? [{ copy, remote }] : [];
  });
  applyLiveSnapshots(
    db,
    written.map(({ copy }) => copy),
  );
  // A merged copy still has to be sent. Both sides agree on the one that it builds on.
  for (const { remote } of written) recordAgreed(db, remote);
}

/**
 * A table and its covers are separate records, so merging them can leave a table taken without
 * guests, or free with them. Only a table that was merged into another is taken by itself.
 */
function fitTableStatuses(db: Db, tables: Change[], covers: Change[]): void {
  const isSeated = `EXISTS (
    SELECT 1 FROM table_sessions s WHERE s.table_id = tables.id AND s.status = 'open')`;
  const idsOf = (changes: Change[]) => JSON.stringify(changes.map(({ id }) => id));
  sql(
    `UPDATE tables SET status = iif(${isSeated}, 'occupied', 'needs_bussing')
     WHERE id IN (
       SELECT value FROM json_each(?) UNION
       SELECT table_id FROM table_sessions WHERE id IN (SELECT value FROM json_each(?)))
     AND merged_into IS NULL AND (status IN ('occupied', 'bill_requested')) <> ${isSeated}`,
    db,
  ).run(idsOf(tables), idsOf(covers));
}

/** Call inside `withoutCapture`. */
export function receive(db: Db, changes: Change[]): void {
  const remotes = newestCopies(changes);
  const covers = remotes.filter(({ entity }) => entity === 'table_sessions');
  const changedTables = remotes.filter(
    (remote) => remote.entity === 'tables' && isPending(db, remote),
  );
  write(db, remotes);
  if (covers.length + changedTables.length === 0) return;
  captureAgain(db, () => fitTableStatuses(db, changedTables, covers));
}
