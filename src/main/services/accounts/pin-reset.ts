// The forgotten PIN: a code mailed to the owner earns a one-time grant to choose a new PIN.
import { randomInt } from 'node:crypto';
import { isEmail } from '@shared/mail';
import { isPin } from '@shared/pin';
import type { SignInResult } from '@shared/routes/auth';
import type { User } from '@shared/routes/staff';
import { sql, transaction } from '../../database/sql';
import { PRIMARY } from '../core/active-branch';
import { hashSecret, randomToken, sha256, verifySecret } from '../core/credentials';
import { listBranches } from './branches';
import { revokeUserSessions } from './sessions';
import { loginWithPin } from './sign-in';
import { updateUser } from './staff';
import { getUser, getUserRow, ownerEmail } from './users';

const REQUEST_GAP_MS = 60 * 1000;
const CODE_LIFETIME_MS = 10 * 60 * 1000;
const MAX_ATTEMPTS = 5;

interface RecoveryRow {
  email: string;
  code_hash: string;
  code_salt: string;
  created_at: number;
  expires_at: number;
  attempts: number;
  grant_hash: string | null;
  used_at: number | null;
}

const getRecovery = (userId: string): RecoveryRow | undefined =>
  sql<RecoveryRow>('SELECT * FROM pin_recovery WHERE user_id = ?').get(userId);

/** The account's reset, unless it has been used or has expired. */
function getOpenRecovery(userId: string): RecoveryRow | undefined {
  const row = getRecovery(userId);
  return row && row.used_at === null && row.expires_at >= Date.now() ? row : undefined;
}

const sixDigits = (): string => String(randomInt(100_000, 1_000_000));

/** Replaces the account's earlier code and grant. The new code stays stored if `sendCode` fails. */
export async function requestPinReset(
  userId: string,
  sendCode: (to: string, code: string, account: User) => Promise<void>,
): Promise<{ ok: true }> {
  const account = getUser(userId);
  if (!account?.active) throw new Error('This staff profile is unavailable.');
  const email = ownerEmail();
  if (!email || !isEmail(email)) {
    throw new Error(
      'The shop owner has no recovery email. Ask the owner to update their email in Staff settings.',
    );
  }
  const now = Date.now();
  const sinceLastMs = now - (getRecovery(userId)?.created_at ?? 0);
  // Negative if the last request was made while the computer's clock was wrong.
  if (sinceLastMs >= 0 && sinceLastMs < REQUEST_GAP_MS) {
    throw new Error('Wait one minute before requesting another code.');
  }
  const code = sixDigits();
  const { hash, salt } = hashSecret(code);
  sql(
    `INSERT INTO pin_recovery (user_id, email, code_hash, code_salt, created_at, expires_at)
     VALUES (?, ?, ?, ?, ?, ?)
     ON CONFLICT (user_id) DO UPDATE SET email = excluded.email, code_hash = excluded.code_hash,
       code_salt = excluded.code_salt, created_at = excluded.created_at,
       expires_at = excluded.expires_at, attempts = 0, grant_hash = NULL, used_at = NULL`,
  ).run(userId, email, hash, salt, now, now + CODE_LIFETIME_MS);
  await sendCode(email, code, account);
  return { ok: true };
}

export function verifyPinReset(userId: string, code: unknown): { grant: string } {
  if (typeof code !== 'string' || !/^[0-9]{6}$/.test(code)) {
    throw new Error('Enter the six-digit email code.');
  }
  const row = getOpenRecovery(userId);
  if (!row || row.grant_hash !== null || row.attempts >= MAX_ATTEMPTS) {
    throw new Error('Code expired or unavailable. Request a new code.');
  }
  const grant = verifySecret(code, row.code_hash, row.code_salt) ? randomToken() : null;
  sql('UPDATE pin_recovery SET attempts = attempts + 1, grant_hash = ? WHERE user_id = ?').run(
    grant && sha256(grant),
    userId,
  );
  if (!grant) throw new Error('Incorrect code.');
  return { grant };
}

/** An account stores its branch as an id, as a name, or not at all. */
function branchIdOf(stored: string | null): string {
  const branches = listBranches();
  const branch =
    branches.find(({ id }) => id === stored) ?? branches.find(({ name }) => name === stored);
  return branch?.id ?? PRIMARY;
}

export function completePinReset(userId: string, grant: unknown, pin: unknown): SignInResult {
  if (!isPin(pin)) throw new Error('Choose a 4 to 8 digit PIN.');
  const row = getOpenRecovery(userId);
  const isGranted =
    typeof grant === 'string' && row?.grant_hash === sha256(grant) && row.attempts <= MAX_ATTEMPTS;
  if (!isGranted || !getUserRow(userId)?.active || row.email !== ownerEmail()) {
    throw new Error('Email verification expired. Start again.');
  }
  // A PIN in use is refused, so unlimited tries would reveal the other accounts' PINs.
  sql('UPDATE pin_recovery SET attempts = attempts + 1 WHERE user_id = ?').run(userId);
  const account = transaction(() => {
    sql('UPDATE pin_recovery SET used_at = ? WHERE user_id = ?').run(Date.now(), userId);
    return updateUser(userId, { pin }, userId);
  });
  revokeUserSessions(userId);
  return loginWithPin(pin, userId, branchIdOf(account.branch));
}
