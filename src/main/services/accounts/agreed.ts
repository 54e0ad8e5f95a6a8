// The fingerprints of staff, branch and menu rows as last agreed with the server. A row that no
// longer matches its fingerprint was changed on this till.
import { sql } from '../../database/sql';
import { sha256 } from '../core/credentials';

/**
 * Deletions hold a state instead of a fingerprint: "sent", and before that "pending" for a branch
 * or the row to send, as JSON, for a user.
 */
type Kind = 'user' | 'branch' | 'menu' | 'branch_deleted' | 'user_deleted';

export const fingerprint = (row: object): string => sha256(JSON.stringify(row));

export const agreed = (kind: Kind): Map<string, string> =>
  new Map(
    sql<{ id: string; hash: string }>('SELECT id, hash FROM staff_synced WHERE entity = ?')
      .all(kind)
      .map(({ id, hash }) => [id, hash]),
  );

export function agree(kind: Kind, id: string, hash: string): void {
  sql(
    `INSERT INTO staff_synced (entity, id, hash) VALUES (?, ?, ?)
     ON CONFLICT (entity, id) DO UPDATE SET hash = excluded.hash WHERE hash <> excluded.hash`,
  ).run(kind, id, hash);
}

export function forget(kind: Kind, id: string): void {
  sql('DELETE FROM staff_synced WHERE entity = ? AND id = ?').run(kind, id);
}
