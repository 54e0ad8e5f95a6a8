// The form in which shared records travel: validating, cleaning and comparing them.
import { printedOrderNo } from '@shared/order-number';
import type { LiveChange, LiveRow } from '@shared/routes/live';
import type { OrderStatus } from '@shared/routes/orders';
import { isRecord, recordOf } from '@shared/values';
import {
  groupTables,
  LIVE_ENTITIES,
  LIVE_TABLES,
  type LiveEntity,
  type LiveTable,
  rootFor,
} from '../../../database/migrations/shared-tables';

export type Change = LiveChange<LiveEntity>;
export type SentChange = Change & { generation: number };
export type Acknowledgement = Pick<Change, 'entity' | 'id' | 'revision'>;

export interface LiveSyncRequest {
  protocol: 1;
  /** Identifies the server's database. Absent before the first reply. */
  epoch?: string;
  batchId: string;
  cursor: number;
  changes: SentChange[];
}

export interface LiveSyncReply {
  protocol: 1;
  epoch: string;
  cursor: number;
  accepted: Acknowledgement[];
  changes: Change[];
  conflicts: Change[];
  more: boolean;
}

/** A failure that repeats until somebody acts on it. */
export class SyncBlocked extends Error {}

const ID = /^[A-Za-z0-9_-]{1,64}$/;
const MAX_CHILD_ROWS = 2000;
const ORDER_STATUSES: readonly unknown[] = [
  'open',
  'held',
  'tendering',
  'paid',
  'void',
  'credit',
  'refunded',
] satisfies OrderStatus[];

export const rowKey = (table: LiveTable): string =>
  table === 'kitchen_tickets' ? 'order_id' : 'id';

export const isCounter = (value: unknown): value is number =>
  Number.isSafeInteger(value) && (value as number) >= 0;

/** The id under which a till stores a line when another of its orders has a line of that id. */
export const distinctLineId = (lineId: string, orderId: string): string => `${lineId}~${orderId}`;

/** Reverses `distinctLineId`. No shared id contains a tilde. */
export const sharedId = (id: unknown): string => String(id).replace(/~.*/, '');

/** Keeps only the shared columns, in their fixed order. */
export function cleanRow(table: LiveTable, row: Record<string, unknown>): LiveRow {
  const clean: LiveRow = {};
  for (const column of LIVE_TABLES[table]) {
    const value = row[column];
    if (value === undefined) continue;
    if (value !== null && typeof value !== 'string' && typeof value !== 'number') {
      throw new Error(`Invalid ${table}.${column}`);
    }
    if (typeof value === 'number' && !Number.isFinite(value)) {
      throw new Error('Invalid number in live update.');
    }
    clean[column] = value;
  }
  // A number or id that was made distinct on one till must not travel or count as a change.
  if (typeof clean.order_no === 'string') {
    clean.order_no = printedOrderNo(clean.order_no, String(clean.id));
  }
  if (table === 'order_items') clean.id = sharedId(clean.id);
  return clean;
}

function validateRows(table: LiveTable, rows: unknown, id: string): LiveRow[] {
  const root = rootFor(table);
  if (!Array.isArray(rows) || rows.length > (table === root.entity ? 1 : MAX_CHILD_ROWS)) {
    throw new Error('Invalid live record count.');
  }
  const keys = new Set<string>();
  return rows.map((row) => {
    if (!isRecord(row) || row[root.key] !== id) {
      throw new Error('A live record belongs to another entity.');
    }
    const given = row[rowKey(table)];
    const key = typeof given === 'string' || typeof given === 'number' ? String(given) : '';
    if (!ID.test(key) || keys.has(key)) throw new Error('Invalid or duplicate live record id.');
    keys.add(key);
    return cleanRow(table, { ...row, [rowKey(table)]: key });
  });
}

/** Throws at the first fault. Returns a copy that holds only known tables and columns. */
export function validateChange(change: unknown): Change {
  const { entity: name, id, revision, rows } = recordOf(change);
  const entity = LIVE_ENTITIES.find((known) => known === name);
  if (!entity || typeof id !== 'string' || !ID.test(id) || !isCounter(revision)) {
    throw new Error('Invalid live update.');
  }
  if (!isRecord(rows)) throw new Error('Missing live records.');
  const clean: Change['rows'] = {};
  for (const table of groupTables(entity)) clean[table] = validateRows(table, rows[table], id);
  const order = clean.orders?.[0];
  if (order && !ORDER_STATUSES.includes(order.status)) throw new Error('Invalid order status.');
  return { entity, id, revision, rows: clean };
}

/** Only an order's lines have a meaningful sequence. */
const contentOf = ({ entity, rows }: Change): string =>
  groupTables(entity)
    .map((table) => {
      const texts = (rows[table] ?? []).map((row) => JSON.stringify(row));
      return (table === 'order_items' ? texts : texts.sort()).join();
    })
    .join('\n');

/** Both copies must hold cleaned rows. */
export const hasSameRows = (one: Change, other: Change): boolean =>
  contentOf(one) === contentOf(other);
