// The addresses that mail went to, for the e-mail forms to suggest.
import { sql } from '../../database/sql';
import { normalizeAddress } from './mailbox';

const MIN_PREFIX_LENGTH = 2;

export function rememberRecipient(email: string): void {
  sql(
    `INSERT INTO email_recipients (email, last_used_at) VALUES (?, ?)
     ON CONFLICT (email) DO UPDATE SET last_used_at = excluded.last_used_at`,
  ).run(email, Date.now());
}

/** Up to ten addresses that start with `typed`, most recently used first. */
export function recipientSuggestions(typed: unknown): string[] {
  const prefix = normalizeAddress(typed);
  if (prefix.length < MIN_PREFIX_LENGTH) return [];
  // A range uses the primary key, and unlike LIKE it has no wildcards to escape.
  return sql<{ email: string }>(
    'SELECT email FROM email_recipients WHERE email >= ? AND email < ? ORDER BY last_used_at DESC LIMIT 10',
  )
    .all(prefix, `${prefix}\u{10ffff}`)
    .map(({ email }) => email);
}
