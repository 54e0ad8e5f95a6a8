// Marks changed orders and catalogue entries for the next sync.
import { randomUUID } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { sql, transaction } from '../../database/sql';
import { userDataDir } from '../../platform/app';
import { renameFileSync } from '../../platform/rename';
import { emitSignal, type Signals } from './signals';

let cached: { folder: string; id: string } | null = null;

/**
 * Identifies this till among the business's tills. Generated once, kept in the user-data folder.
 */
export function deviceId(): string {
  const folder = userDataDir();
  if (cached?.folder === folder) return cached.id;
  const file = join(folder, 'device-id');
  let id = existsSync(file) ? readFileSync(file, 'utf8').trim() : '';
  if (!id) {
    id = randomUUID();
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(`${file}.new`, id, { flush: true });
    renameFileSync(`${file}.new`, file);
  }
  cached = { folder, id };
  return id;
}

interface OrderState {
  revision: number;
  baseRevision: number;
}

function queueOrder(entity: string, orderId: string, op: string, payload: object): void {
  const order = sql<OrderState>(
    `UPDATE orders SET sync_revision = sync_revision + 1 WHERE id = ?
     RETURNING sync_revision AS revision, sync_base_revision AS baseRevision`,
  ).get(orderId);
  sql('DELETE FROM sync_outbox WHERE entity = ? AND entity_id = ?').run(entity, orderId);
  const { revision, baseRevision } = order ?? {};
  const body = { ...payload, revision, baseRevision, source: deviceId() };
  sql(
    `INSERT INTO sync_outbox (id, entity, entity_id, op, payload, attempts, created_at)
     VALUES (?, ?, ?, ?, ?, 0, ?)`,
  ).run(randomUUID(), entity, orderId, op, JSON.stringify(body), Date.now());
}

/**
 * Queues an order for the receipt destination, replacing any queued older version. Never throws.
 */
export function enqueue(entity: 'order', entityId: string, op: 'upsert', payload: object): void {
  try {
    transaction(() => queueOrder(entity, entityId, op, payload));
    emitSignal('receipt:queued', null);
  } catch {
    // The sale must not fail: the order stays marked as unsynced and is queued again later.
  }
}

type CatalogEntity = Signals['catalogue:changed']['entity'];

/** Marks a catalogue entry for sync to the business's other tills. */
export function catalogChanged(
  entity: CatalogEntity,
  entityId: string,
  op: 'upsert' | 'delete' = 'upsert',
): void {
  sql(
    `INSERT INTO catalog_outbox (entity, entity_id, op, at) VALUES (?, ?, ?, ?)
     ON CONFLICT (entity, entity_id) DO UPDATE SET op = excluded.op, at = excluded.at`,
  ).run(entity, entityId, op, Date.now() + Math.random());
  emitSignal('catalogue:changed', { entity, entityId });
}
