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
