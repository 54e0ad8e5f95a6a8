// The audit log: every area appends to it, and managers read it.
import type { AuditEntry, AuditQuery } from '@shared/routes/reports';
import { sql } from '../../database/sql';
import { newId } from './new-id';

/** Appends an entry. Never throws: a sale or a sign-in must not fail because of its audit entry. */
export function audit(
  userId: string | null,
  action: string,
  entity: string | null,
  entityId: string | null,
  details: object = {},
): void {
  try {
    sql(
      `INSERT INTO audit_log (id, user_id, action, entity, entity_id, meta, created_at)
       VALUES (?, ?, ?, ?, ?, ?, ?)`,
    ).run(newId(), userId, action, entity, entityId, JSON.stringify(details), Date.now());
  } catch (error) {
    console.error('An entry is missing from the audit log.', error);
  }
}

/** The names of the fields that are not undefined. */
export const sentFields = (record: object | null): string[] =>
  Object.entries(record ?? {})
    .filter(([, value]) => value !== undefined)
    .map(([name]) => name);

/** Voids, refunds, overrides and price changes. Whoever checks a guest in can set the room's price. */
const IS_SENSITIVE = `(action GLOB '*void*' OR action GLOB '*refund*' OR action GLOB '*override*'
  OR action IN ('product.updated', 'product.returned', 'stock.imported', 'modifiers.updated',
    'offer.saved', 'stay.checked_in', 'stay.updated', 'table.updated', 'table.bulk_updated'))`;

/** The newest entries, and the sensitive ones of the period, which a day's sales would crowd out. */
export function auditTrail({ limit = 200, from = 0, to = 0 }: AuditQuery): AuditEntry[] {
  return sql<AuditEntry>(
    `SELECT audit_log.*, users.name AS user_name
     FROM audit_log LEFT JOIN users ON users.id = audit_log.user_id
     WHERE audit_log.rowid IN (
       SELECT * FROM (SELECT rowid FROM audit_log ORDER BY created_at DESC, rowid DESC LIMIT @limit)
       UNION ALL
       SELECT rowid FROM audit_log WHERE created_at BETWEEN @from AND @to AND ${IS_SENSITIVE})
     ORDER BY audit_log.created_at DESC, audit_log.rowid DESC`,
  ).all({ limit, from, to });
}
