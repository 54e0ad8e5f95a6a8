// Stores the payments that the window has started and not yet finished.
import type { StoredAttempt } from '@shared/routes/attempts';
import { isRecord, parseJson } from '@shared/values';
import { sql, transaction } from '../../database/sql';

/** Long enough for the window's own copy to reach the disk, which takes up to a minute. */
const KEEP_ENDED_MS = 24 * 60 * 60 * 1000;

/** Whether the attempt has ended within the last day. */
export const hasEnded = (id: string): boolean =>
  sql('SELECT 1 FROM payment_attempts WHERE id = ? AND attempt IS NULL').get(id) !== undefined;

export const listAttempts = (): StoredAttempt[] =>
  sql<{ id: string; revision: number; attempt: string | null }>(
    'SELECT id, revision, attempt FROM payment_attempts ORDER BY rowid',
  )
    .all()
    .map(({ attempt, ...row }) => ({ ...row, attempt: parseJson(attempt) as object | null }));

/** Ignores a revision that isn't newer than the stored one, and a new attempt unless `mayAdd`. */
export function saveAttempt({ id, revision, attempt }: StoredAttempt, mayAdd: boolean): void {
  if (!id || !Number.isSafeInteger(revision) || !(attempt === null || isRecord(attempt))) {
    throw new TypeError('That is not a payment attempt.');
  }
  const now = Date.now();
  transaction(() => {
    sql(
      `INSERT INTO payment_attempts (id, revision, attempt, saved_at)
       SELECT ?, ?, ?, ? WHERE ? OR EXISTS (SELECT 1 FROM payment_attempts WHERE id = ?)
       ON CONFLICT (id) DO UPDATE
       SET revision = excluded.revision, attempt = excluded.attempt, saved_at = excluded.saved_at
       WHERE excluded.revision > revision`,
    ).run(id, revision, attempt && JSON.stringify(attempt), now, mayAdd ? 1 : 0, id);
    if (attempt) return;
    sql('DELETE FROM payment_attempts WHERE attempt IS NULL AND saved_at < ?').run(
      now - KEEP_ENDED_MS,
    );
  });
}
