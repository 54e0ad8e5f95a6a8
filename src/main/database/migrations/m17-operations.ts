// Migration 17: housekeeping, found property, and the triggers that capture changes for live sync.
import { LIVE_ENTITIES, LIVE_TABLES, type LiveTable, rootFor } from './shared-tables';

/**
 * Produces one SQL script: tables first, then three triggers for each synced table, then inserts
 * that queue the records already there. A trigger raises the counter in the single `live_clock`
 * row and stores the new value in `live_pending` under the root record, so a changed order line
 * queues its order. Nothing is captured while `suppress` is not 0. The counter starts at 1, so the
 * first captured change gets generation 2, above the 1 given to existing records.
 */
const tables = `
ALTER TABLE tables ADD COLUMN cleaning_cycle TEXT;

CREATE TABLE housekeeping_tasks (
  id TEXT PRIMARY KEY,
  table_id TEXT NOT NULL,
  session_id TEXT,
  branch_id TEXT NOT NULL,
  kind TEXT NOT NULL,
  status TEXT NOT NULL,
  assigned_to TEXT,
  priority TEXT NOT NULL,
  note TEXT NOT NULL,
  checklist TEXT NOT NULL,
  version INTEGER NOT NULL DEFAULT 1,
  created_by TEXT,
  created_at INTEGER NOT NULL,
  updated_at INTEGER NOT NULL,
  completed_at INTEGER
);
CREATE INDEX housekeeping_work ON housekeeping_tasks(branch_id, status, table_id);

CREATE TABLE housekeeping_events (
  id TEXT PRIMARY KEY,
  task_id TEXT NOT NULL,
  actor_id TEXT,
  actor_name TEXT NOT NULL,
  action TEXT NOT NULL,
  note TEXT NOT NULL,
  created_at INTEGER NOT NULL
);
CREATE INDEX housekeeping_history ON housekeeping_events(task_id, created_at);

CREATE TABLE found_property (
  id TEXT PRIMARY KEY,
  table_id TEXT NOT NULL,
  session_id TEXT,
  task_id TEXT,
  photo_data TEXT,
  branch_id TEXT NOT NULL,
  description TEXT NOT NULL,
  location TEXT NOT NULL,
  status TEXT NOT NULL,
  found_by TEXT,
  found_at INTEGER NOT NULL,
  claimant TEXT,
  returned_by TEXT,
  returned_at INTEGER,
  version INTEGER NOT NULL DEFAULT 1
);

CREATE TABLE housekeeping_reads (
  user_id TEXT NOT NULL,
  task_id TEXT NOT NULL,
  version INTEGER NOT NULL,
  PRIMARY KEY (user_id, task_id)
);

CREATE TABLE housekeeping_property_reads (
  user_id TEXT NOT NULL,
  item_id TEXT NOT NULL,
  version INTEGER NOT NULL,
  PRIMARY KEY (user_id, item_id)
);

CREATE TABLE live_clock (
  id INTEGER PRIMARY KEY,
  revision INTEGER NOT NULL,
  epoch TEXT NOT NULL,
  suppress INTEGER NOT NULL DEFAULT 0
);
INSERT INTO live_clock (id, revision, epoch) VALUES (1, 1, 'local');

CREATE TABLE live_records (
  entity TEXT NOT NULL,
  entity_id TEXT NOT NULL,
  revision INTEGER NOT NULL DEFAULT 0,
  PRIMARY KEY (entity, entity_id)
);
CREATE INDEX live_revision ON live_records(revision);

CREATE TABLE live_batches (
  id TEXT PRIMARY KEY,
  request TEXT NOT NULL
);

CREATE TABLE live_pending (
  entity TEXT NOT NULL,
  entity_id TEXT NOT NULL,
  generation INTEGER NOT NULL,
  PRIMARY KEY (entity, entity_id)
);

CREATE TABLE live_conflicts (
  entity TEXT NOT NULL,
  entity_id TEXT NOT NULL,
  remote TEXT NOT NULL,
  PRIMARY KEY (entity, entity_id)
);

CREATE TABLE live_archives (
  id TEXT PRIMARY KEY,
  entity TEXT NOT NULL,
  entity_id TEXT NOT NULL,
  snapshot TEXT NOT NULL,
  created_at INTEGER NOT NULL
);
`;

/**
 * Returns the CREATE TRIGGER statement for one table and one action. The WHEN clause is checked
 * for each row, so a statement that touches three rows can raise the clock three times.
 */
function captureTrigger(table: LiveTable, action: 'insert' | 'update' | 'delete'): string {
  const { entity, key } = rootFor(table);
  const columns = LIVE_TABLES[table];
  // A deleted row has only OLD values. An update uses the new key, so a row whose key goes from
  // 'a' to 'b' is queued under 'b'.
  const id = `${action === 'delete' ? 'OLD' : 'NEW'}.${key}`;
  // With a column list, SQLite skips the trigger for statements that set none of them.
  const event = action === 'update' ? `UPDATE OF ${columns.join(', ')}` : action.toUpperCase();
  // IS NOT treats NULL as a comparable value. With <>, a note going from NULL to text would
  // compare as NULL and not be captured. Writing the same value again captures nothing.
  const changed = columns.map((column) => `OLD.${column} IS NOT NEW.${column}`).join(' OR ');
  // `sync_revision` is not a synced column, so this update doesn't fire the update trigger of
  // `orders` in turn. After an order itself is deleted, it matches no row.
  const bumpOrderRevision = `UPDATE orders SET sync_revision = sync_revision + 1 WHERE id = ${id};`;
  // Uses ON CONFLICT because the firing statement's conflict clause (such as INSERT OR IGNORE)
  // would override an OR REPLACE inside the trigger.
  return `
CREATE TRIGGER live_${table}_${action} AFTER ${event} ON ${table}
WHEN (SELECT suppress FROM live_clock WHERE id = 1) = 0
  ${action === 'update' ? `AND (${changed})` : ''}
BEGIN
  UPDATE live_clock SET revision = revision + 1 WHERE id = 1;
  INSERT INTO live_pending (entity, entity_id, generation)
    SELECT '${entity}', ${id}, revision FROM live_clock WHERE id = 1
    ON CONFLICT (entity, entity_id) DO UPDATE SET generation = excluded.generation;
  ${entity === 'orders' ? bumpOrderRevision : ''}
END;`;
}

/**
 * Rows changed by a foreign key action fire these triggers too, so a cascaded delete is captured
 * like a direct one.
 */
const triggers = (Object.keys(LIVE_TABLES) as LiveTable[]).flatMap((table) => [
  captureTrigger(table, 'insert'),
  captureTrigger(table, 'update'),
  captureTrigger(table, 'delete'),
]);

// Marks all existing records as pending, so that the first sync uploads them.
const markExistingPending = LIVE_ENTITIES.map(
  (entity) => `
INSERT INTO live_pending (entity, entity_id, generation) SELECT '${entity}', id, 1 FROM ${entity};`,
);

/**
 * The order matters: a trigger can only be created on a table that exists, and the last inserts
 * need `live_pending`.
 */
export const operations = [tables, ...triggers, ...markExistingPending].join('\n');
