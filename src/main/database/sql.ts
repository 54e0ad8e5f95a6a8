// Statements and transactions on the open business database.
import type Database from 'better-sqlite3';
import { getDb } from './store';

type Statements = Map<string, Database.Statement<unknown[], unknown>>;

// Kept per database: after a change of business a statement of the old one would write into the wrong file.
const prepared = new WeakMap<Database.Database, Statements>();

/** The prepared statement of this text on the open database, or on the one given. */
export function sql<Row = unknown>(
  text: string,
  db: Database.Database = getDb(),
): Database.Statement<unknown[], Row> {
  let statements = prepared.get(db);
  if (!statements) {
    statements = new Map();
    prepared.set(db, statements);
  }
  let statement = statements.get(text);
  if (!statement) {
    statement = db.prepare<unknown[], unknown>(text);
    statements.set(text, statement);
  }
  return statement as Database.Statement<unknown[], Row>;
}

type Work = () => unknown;

// Wrapping a function costs more than most statements do, so one wrapper serves every change.
const runners = new WeakMap<Database.Database, Database.Transaction<(work: Work) => unknown>>();

/** Runs the work as one change: all of it or nothing. Transactions nest. */
export function transaction<T>(work: () => T, db: Database.Database = getDb()): T {
  let run = runners.get(db);
  if (!run) {
    run = db.transaction((change: Work) => change());
    runners.set(db, run);
  }
  return run.immediate(work) as T;
}
