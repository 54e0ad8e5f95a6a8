// Keeps text and absurd values out of number columns, which SQLite would otherwise accept. The
// triggers are temporary (per connection) because the stored schema is shared with other tills.
import { INVALID_NUMBER, MAX_AMOUNT } from '@shared/money';
import type Database from 'better-sqlite3';

interface NumberColumn {
  tableName: string;
  name: string;
  type: 'REAL' | 'INTEGER';
}

/** Only the till's own counters and timestamps are written to the excluded tables. */
const NUMBER_COLUMNS = `
  SELECT t.name AS tableName, c.name, c.type
  FROM pragma_table_list t, pragma_table_info(t.name) c
  WHERE t.schema = 'main' AND t.type = 'table' AND c.type IN ('REAL', 'INTEGER')
    AND t.name NOT GLOB 'live_*' AND t.name NOT GLOB '*_outbox' AND t.name <> 'audit_log'`;

/** REAL columns hold money, quantities and rates; INTEGER columns also hold timestamps. */
const LIMITS = { REAL: MAX_AMOUNT, INTEGER: Number.MAX_SAFE_INTEGER + 1 };

// Text sorts above every number in SQLite, so the upper limit catches it too.
const isInvalid = ({ name, type }: NumberColumn): string =>
  `NEW."${name}" >= ${LIMITS[type]} OR NEW."${name}" <= -${LIMITS[type]}`;

/** A bad value stored before the guards existed must not block other updates of its row. */
const becameInvalid = (column: NumberColumn): string =>
  `((${isInvalid(column)}) AND NEW."${column.name}" IS NOT OLD."${column.name}")`;

export function installNumberGuards(db: Database.Database): void {
  const allColumns = db.prepare<[], NumberColumn>(NUMBER_COLUMNS).all();
  const abort = `BEGIN SELECT RAISE(ABORT, '${INVALID_NUMBER}'); END;`;
  const triggers = [...new Set(allColumns.map(({ tableName }) => tableName))].map((table) => {
    const columns = allColumns.filter(({ tableName }) => tableName === table);
    const names = columns.map(({ name }) => `"${name}"`).join(', ');
    return `
      CREATE TEMP TRIGGER "guard_${table}_insert" AFTER INSERT ON main."${table}"
      WHEN ${columns.map(isInvalid).join(' OR ')} ${abort}
      CREATE TEMP TRIGGER "guard_${table}_update" AFTER UPDATE OF ${names} ON main."${table}"
      WHEN ${columns.map(becameInvalid).join(' OR ')} ${abort}`;
  });
  db.exec(triggers.join('\n'));
}
