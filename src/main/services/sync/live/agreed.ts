// What this till and the server last agreed on for each record: the revision and, until the record
// is finished, its content. A merge compares both tills' changes with that.
import type { LiveRow } from '@shared/routes/live';
import {
  groupTables,
  LIVE_TABLES,
  type LiveEntity,
  type LiveTable,
} from '../../../database/migrations/shared-tables';
import { sql } from '../../../database/sql';
import type { Db } from '../rows';
import type { Change } from './wire';

/** A record in such a status hardly changes again, and a year of them would double the database. */
const FINAL_STATUSES: Record<LiveEntity, readonly unknown[]> = {
  customers: [],
  tables: [],
  table_sessions: ['closed'],
  // A void bill can still turn out to be paid on another till.
  orders: ['paid', 'refunded'],
  housekeeping_tasks: ['completed'],
  found_property: ['returned'],
};

function isFinished({ entity, rows }: Change): boolean {
  const row = rows[entity]?.[0];
  return !row || FINAL_STATUSES[entity].includes(row.status);
}

/** Photos never change, and are large. */
const withoutPhotos = (column: string, value: unknown) =>
  column === 'photo_data' ? undefined : value;

export function recordAgreed(db: Db, change: Change): void {
  const { entity, id, revision, rows } = change;
  sql(
    `INSERT INTO live_records (entity, entity_id, revision, agreed) VALUES (?, ?, ?, ?)
     ON CONFLICT (entity, entity_id)
       DO UPDATE SET revision = excluded.revision, agreed = excluded.agreed`,
    db,
  ).run(entity, id, revision, isFinished(change) ? null : JSON.stringify(rows, withoutPhotos));
}

/** A copy from before a column was shared lacks it. */
const withAllColumns = (table: LiveTable, row: LiveRow): LiveRow => ({
  ...Object.fromEntries(LIVE_TABLES[table].map((column) => [column, null])),
  ...row,
});

/** Null for a record that is new or finished. */
export function getAgreed(db: Db, { entity, id }: Change): Change['rows'] | null {
  const stored = sql<{ agreed: string | null }>(
    'SELECT agreed FROM live_records WHERE entity = ? AND entity_id = ?',
    db,
  ).get(entity, id);
  if (!stored?.agreed) return null;
  const rows: Change['rows'] = JSON.parse(stored.agreed);
  return Object.fromEntries(
    groupTables(entity).map((table) => [
      table,
      rows[table]?.map((row) => withAllColumns(table, row)),
    ]),
  );
}
