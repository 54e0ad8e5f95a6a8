// Combines what this till and another one changed in the same record since they last agreed on it.
// Only changes that contradict each other are left to a manager as a conflict.
import { r2 } from '@shared/money';
import type { LiveRow } from '@shared/routes/live';
import type { TableStatus } from '@shared/routes/tables';
import type { LiveEntity } from '../../../database/migrations/shared-tables';
import { mergeOrder } from './merge-order';
import { type Change, hasSameRows } from './wire';

type Rows = Change['rows'];

/** What both tills added counts. A task's version counts its changes, to refuse an outdated screen. */
const COUNTERS: readonly string[] = ['points', 'total_spend', 'version'];

/** If both tills changed one of these, or both created the record, the shared value stays. */
const SHARED_WINS: readonly string[] = [
  'created_at',
  'created_by',
  'updated_at',
  'completed_at',
  'closed_at',
  'returned_at',
];

const FREE_STATUSES: readonly unknown[] = ['available', 'reserved'] satisfies TableStatus[];

/** Tills that check out the same guests each create the same cleaning task, and may go on with it. */
const NEW_TASK: LiveRow = {
  kind: 'turnover',
  status: 'pending',
  assigned_to: null,
  priority: 'normal',
  note: '',
  checklist: '{}',
  version: 1,
};

/** Stands in for the agreed row, which is missing if both tills created the record or it was finished. */
function assumeAgreed(entity: LiveEntity, ours: LiveRow, theirs: LiveRow): LiveRow | undefined {
  if (entity === 'housekeeping_tasks') return NEW_TASK;
  // A closed cover is only changed to open it again, for a bill that came late.
  const closed = { status: 'closed', closed_at: ours.closed_at ?? theirs.closed_at ?? null };
  return entity === 'table_sessions' ? { ...ours, ...closed } : undefined;
}

/** Returns null if a column was changed to two different values. */
function mergeColumns(
  entity: LiveEntity,
  agreed: LiveRow | undefined,
  local: LiveRow,
  shared: LiveRow,
): LiveRow | null {
  const merged = { ...shared };
  for (const [column, theirs] of Object.entries(shared)) {
    const ours = local[column] ?? null;
    const before = agreed?.[column];
    if (agreed && COUNTERS.includes(column)) {
      merged[column] = r2(Number(ours) + Number(theirs) - Number(before));
    } else if (column === 'server_id') {
      // A till stores no waiter whom it doesn't know yet.
      merged[column] = theirs ?? ours;
    } else if (ours !== theirs && ours !== before) {
      if (theirs === before) merged[column] = ours;
      // A room that another till has cleaned may have become dirty again here.
      else if (column === 'cleaning_cycle') merged[column] = theirs ?? ours;
      // A table's status is then made to fit its covers: see `fitTableStatuses`.
      else if (!SHARED_WINS.includes(column) && !(entity === 'tables' && column === 'status')) {
        return null;
      }
    }
  }
  return merged;
}

const byId = (rows: LiveRow[] = []): [unknown, LiveRow][] => rows.map((row) => [row.id, row]);

/** Returns the merged record on the shared revision, or null for a conflict. */
export function mergeChanges(agreed: Rows | null, local: Change, shared: Change): Change | null {
  const { entity } = shared;
  if (agreed && hasSameRows({ ...shared, rows: agreed }, local)) return shared;
  if (agreed && hasSameRows({ ...shared, rows: agreed }, shared)) {
    return { ...shared, rows: local.rows };
  }
  const ours = local.rows[entity]?.[0];
  const theirs = shared.rows[entity]?.[0];
  if (!ours || !theirs) {
    const changed = ours ?? theirs;
    if (!changed) return shared;
    // One till removed the record and the other changed it. Guests outrank the removal of a table.
    const hasGuests = entity === 'tables' && !FREE_STATUSES.includes(changed.status);
    return hasGuests ? { ...shared, rows: ours ? local.rows : shared.rows } : null;
  }
  if (entity === 'orders') {
    const rows = mergeOrder(agreed, local.rows, shared.rows);
    return rows && { ...shared, rows };
  }
  const before = agreed?.[entity]?.[0] ?? assumeAgreed(entity, ours, theirs);
  const row = mergeColumns(entity, before, ours, theirs);
  if (!row) return null;
  const rows: Rows = { ...shared.rows, [entity]: [row] };
  if (entity === 'housekeeping_tasks') {
    const events = [local, shared].flatMap((copy) => byId(copy.rows.housekeeping_events));
    rows.housekeeping_events = [...new Map(events).values()];
  }
  return { ...shared, rows };
}
