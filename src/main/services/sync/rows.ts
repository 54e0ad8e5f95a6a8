// Small database helpers shared by the sync services.
import type { LiveRow } from '@shared/routes/live';
import type Database from 'better-sqlite3';
import { sql } from '../../database/sql';
import { getDb } from '../../database/store';

export type Db = Database.Database;
export type Row = LiveRow;

/** `source` is a table name, optionally followed by a constant WHERE clause. */
export const countRows = (source: string): number =>
  sql<{ n: number }>(`SELECT count(*) AS n FROM ${source}`).get()?.n ?? 0;

export const getRow = (table: string, id: unknown, db: Db = getDb()): Row | undefined =>
  sql<Row>(`SELECT * FROM ${table} WHERE id = ?`, db).get(id);

/** The keys of `row` become SQL, so build it from local column names, never from received ones. */
export function upsertRow(table: string, row: Row, db: Db = getDb(), key = 'id'): void {
  const columns = Object.keys(row);
  const updates = columns
    .filter((name) => name !== key)
    .map((name) => `${name} = excluded.${name}`);
  sql(
    `INSERT INTO ${table} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})
     ON CONFLICT (${key}) DO ${updates.length > 0 ? `UPDATE SET ${updates.join(', ')}` : 'NOTHING'}`,
    db,
  ).run(...Object.values(row));
}
