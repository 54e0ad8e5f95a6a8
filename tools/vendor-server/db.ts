// The practice server's SQLite database.
import { closeSync, mkdirSync, openSync } from 'node:fs';
import { dirname } from 'node:path';
import Database from 'better-sqlite3';

type Value = string | number | Buffer | null;

/**
 * `Row` is the caller's claim about the selected columns and is not checked. Values bind to the
 * `?` marks in order.
 */
export interface VendorDb {
  get<Row>(sql: string, ...values: Value[]): Row | undefined;
  all<Row>(sql: string, ...values: Value[]): Row[];
  /** Returns the number of rows changed. */
  run(sql: string, ...values: Value[]): number;
  transaction(work: () => void): void;
  close(): void;
}

/** The file holds password and PIN hashes, so only its owner may read it. */
function createPrivateFile(file: string): void {
  // Must run before SQLite opens the file, which would otherwise create it with default
  // permissions. Append mode creates a missing file and keeps the contents of an existing one.
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  closeSync(openSync(file, 'a', 0o600));
}

export function openDb(file: string | undefined, schemas: string[]): VendorDb {
  if (file) createPrivateFile(file);
  const db = new Database(file ?? ':memory:');
  db.pragma('journal_mode = WAL');
  // SQLite holds this setting per connection, and the `ON DELETE CASCADE` clauses depend on it.
  db.pragma('foreign_keys = ON');
  for (const schema of schemas) db.exec(schema);
  // Statements are cached by their SQL text, so pass varying values as parameters: text built from
  // them would add an entry each time.
  const statements = new Map<string, Database.Statement<Value[]>>();
  function prepare<Row>(sql: string) {
    if (!statements.has(sql)) statements.set(sql, db.prepare(sql));
    return statements.get(sql) as Database.Statement<Value[], Row>;
  }
  return {
    get: <Row>(sql: string, ...values: Value[]) => prepare<Row>(sql).get(...values),
    all: <Row>(sql: string, ...values: Value[]) => prepare<Row>(sql).all(...values),
    run: (sql, ...values) => prepare(sql).run(...values).changes,
    // Commits when `work` returns and rolls back when it throws. Anything after an `await` runs
    // outside the transaction.
    transaction: (work) => db.transaction(work)(),
    close: () => void db.close(),
  };
}
