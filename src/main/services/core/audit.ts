// The log of who did what: every area appends to it, managers read it.
import type { AuditEntry } from '@shared/routes/reports';
import { sql } from '../../database/sql';
import { id } from './credentials';

/** Notes an event. A sale or a sign-in goes ahead even when its entry can't be written. */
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
    ).run(id(), userId, action, entity, entityId, JSON.stringify(details), Date.now());
  } catch {
    // Nobody can act on a missing entry, and the work it tells of is done.
  }
}

/** The names of the fields that a request really sent; one without a value counts as not sent. */
export const sentFields = (record: object | null): string[] =>
  Object.entries(record ?? {})
    .filter(([, value]) => value !== undefined)
    .map(([name]) => name);

export function recentAudit(limit?: number | null): AuditEntry[] {
  return sql<AuditEntry>(
    `SELECT audit_log.*, users.name AS user_name
     FROM audit_log LEFT JOIN users ON users.id = audit_log.user_id
     ORDER BY audit_log.created_at DESC, audit_log.rowid DESC LIMIT ?`,
  ).all(limit ?? 200);
}
