// Statements and transactions on the open business database.
import type Database from 'better-sqlite3';
import { getDb } from './store';

type Statements = Map<string, Database.Statement<unknown[], unknown>>;

// Cached per database: after a business switch, an old statement would write to the wrong file.
const prepared = new WeakMap<Database.Database, Statements>();

/** Returns the cached prepared statement for this SQL, by default on the open database. */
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

// Creating a transaction wrapper costs more than most statements, so each database keeps one.
const runners = new WeakMap<Database.Database, Database.Transaction<(work: Work) => unknown>>();

/** The `afterCommit` callbacks of the innermost open transaction, or null outside any. */
let commitCallbacks: (() => void)[] | null = null;

/** Runs `work` atomically. Transactions nest: a failed inner one rolls back only its own writes. */
export function transaction<T>(work: () => T, db: Database.Database = getDb()): T {
  let run = runners.get(db);
  if (!run) {
    run = db.transaction((change: Work) => change());
    runners.set(db, run);
  }
  const outerCallbacks = commitCallbacks;
  const callbacks: (() => void)[] = [];
  commitCallbacks = callbacks;
  let result: T;
  try {
    result = run.immediate(work) as T;
  } finally {
    commitCallbacks = outerCallbacks;
  }
  for (const callback of callbacks) afterCommit(callback);
  return result;
}

/**
 * Runs `callback` after the outermost transaction commits, or at once outside a transaction. A
 * rollback discards it. It must not throw: the caller would take a committed change for a failed one.
 */
export function afterCommit(callback: () => void): void {
  if (commitCallbacks) commitCallbacks.push(callback);
  else callback();
}
