// Migration 24: the last copy of each unfinished record that this till and the server agreed on.
// Live sync compares two tills' changes with it. Finished records need none, and are the most.
import { groupTables, LIVE_TABLES, type LiveEntity, rootFor } from './shared-tables';

const UNFINISHED: Record<LiveEntity, string> = {
  customers: '1',
  tables: '1',
  table_sessions: `status = 'open'`,
  orders: `status NOT IN ('paid', 'void', 'refunded')`,
  housekeeping_tasks: `status <> 'completed'`,
  found_property: `status = 'stored'`,
};

/** A member of the JSON copy: the table's name and its rows. Photos never change, and are large. */
function rowsAsJson(table: keyof typeof LIVE_TABLES): string {
  const columns = LIVE_TABLES[table].filter((column) => column !== 'photo_data');
  const row = columns.map((column) => `'${column}', ${column}`).join(', ');
  return `'${table}', json((SELECT json_group_array(json_object(${row}) ORDER BY rowid)
    FROM ${table} WHERE ${rootFor(table).key} = live_records.entity_id))`;
}

// What has no unsent change is what was agreed on.
const copyAgreed = Object.entries(UNFINISHED).map(
  ([entity, condition]) => `
UPDATE live_records SET agreed = json_object(${groupTables(entity as LiveEntity)
    .map(rowsAsJson)
    .join(', ')})
WHERE entity = '${entity}' AND entity_id IN (SELECT id FROM ${entity} WHERE ${condition})
  AND entity_id NOT IN (SELECT entity_id FROM live_pending WHERE entity = '${entity}');`,
);

export const agreedCopies = [
  'ALTER TABLE live_records ADD COLUMN agreed TEXT;',
  ...copyAgreed,
].join('\n');
