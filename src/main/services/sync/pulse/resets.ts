// Applies password resets that the vendor issued for staff accounts, once each.
import { type Json, parseJson, recordOf, textOf } from '@shared/values';
import { sql, transaction } from '../../../database/sql';
import { audit } from '../../core/audit';
import { getRow } from '../rows';

const MAX_OUTCOMES = 30;

export interface ResetOutcome {
  id: string;
  ok: boolean;
  error?: string;
  at: number;
}

/** Oldest first. */
export function storedOutcomes(): ResetOutcome[] {
  const link = sql<{ json: string }>('SELECT applied_resets AS json FROM vendor_link').get();
  const outcomes = parseJson(link?.json);
  return Array.isArray(outcomes) ? outcomes : [];
}

/** Returns the reason if the reset can't be applied. */
function resetPassword({ id, userId, hash, salt, email: given }: Json): string | undefined {
  if (
    !textOf(id) ||
    !/^[0-9a-f]{128}$/.test(textOf(hash)) ||
    !/^[0-9a-f]{32}$/.test(textOf(salt))
  ) {
    return 'The reset arrived incomplete.';
  }
  const user = getRow('users', textOf(userId));
  if (!user) return 'That account no longer exists on this till.';
  const email = textOf(given).trim().toLowerCase() || null;
  if (sql('SELECT 1 FROM users WHERE lower(email) = ? AND id <> ?').get(email, userId)) {
    return 'Another account on this till already signs in with that email.';
  }
  if (!email && !user.email) {
    return 'This account has no email to sign in with. Give it one with the new password.';
  }
  sql(
    `UPDATE users SET password_hash = ?, password_salt = ?, email = coalesce(?, email),
       must_change = 0, failed_count = 0, locked_until = NULL WHERE id = ?`,
  ).run(hash, salt, email, userId);
  audit(null, 'staff.password_reset_by_vendor', 'user', textOf(userId), {
    resetId: id,
    emailSet: email !== null,
  });
  return undefined;
}

export function applyReset(received: unknown): ResetOutcome {
  const reset = recordOf(received);
  const outcomes = storedOutcomes();
  const earlier = outcomes.find(({ id }) => id === reset.id);
  if (earlier) return earlier;
  return transaction(() => {
    const error = resetPassword(reset);
    const outcome = { id: textOf(reset.id) || 'unknown', ok: !error, error, at: Date.now() };
    sql('UPDATE vendor_link SET applied_resets = ?').run(
      JSON.stringify([...outcomes, outcome].slice(-MAX_OUTCOMES)),
    );
    return outcome;
  });
}
