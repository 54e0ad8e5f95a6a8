// Acting with more authority than the signed-in person: a manager's PIN, or the owner's online account.
import { hasRole } from '@shared/roles';
import type { OverrideResult, SignInResult } from '@shared/routes/auth';
import type { User } from '@shared/routes/staff';
import { sql } from '../../database/sql';
import { audit } from '../core/audit';
import { hashSecret, randomToken } from '../core/credentials';
import { openSession } from './sessions';
import { findByPin, pinGuardFailed, pinGuardPaused, pinGuardSucceeded } from './sign-in';
import { activeRows, toUser, type UserRow, userRow } from './users';

/** Somebody of at least this role approves one action with their PIN; the session stays as it is. */
export function authorizeOverride(pin: string, minRole = 'manager'): OverrideResult {
  const paused = pinGuardPaused();
  if (paused) return paused;
  const approver = findByPin(activeRows(), pin);
  if (!approver) {
    pinGuardFailed();
    return { ok: false, error: 'PIN not recognised.' };
  }
  if (!hasRole(approver.role, minRole)) {
    pinGuardFailed();
    const error = `${approver.name} does not have permission to authorise this.`;
    return { ok: false, error };
  }
  pinGuardSucceeded();
  audit(approver.id, 'auth.override_granted', 'user', approver.id, { min: minRole });
  return { ok: true, user: toUser(approver) };
}

export interface OnlineOwner {
  id: string;
  name: string;
  email: string;
}

/** An owner's account first, then the oldest; switched-off ones count. */
function findByEmail(email: string): UserRow | undefined {
  const wanted = email.toLowerCase();
  return sql<UserRow>(
    `SELECT * FROM users WHERE email IS NOT NULL ORDER BY role <> 'owner', created_at, rowid`,
  )
    .all()
    .find((row) => row.email?.toLowerCase() === wanted);
}

function requireOwner(row: UserRow, refusal: string): User {
  if (row.role !== 'owner' || !row.active) throw new Error(refusal);
  return toUser(row);
}

/** The account on this till of the business's online owner, made when there is none. */
export function provisionOwner(owner: OnlineOwner): User {
  const known = findByEmail(owner.email);
  if (known) return requireOwner(known, 'Existing owner profile unavailable.');
  const userId = `owner_${owner.id}`;
  const earlier = userRow(userId);
  if (earlier) return requireOwner(earlier, 'Owner account unavailable.');
  // Nobody can type this PIN: the owner has no PIN until one is set.
  const { hash, salt } = hashSecret(randomToken());
  sql(
    `INSERT INTO users (id, name, role, pin_hash, pin_salt, email, shift, created_at)
     VALUES (?, ?, 'owner', ?, ?, ?, 'Owner', ?)`,
  ).run(userId, owner.name || owner.email, hash, salt, owner.email, Date.now());
  audit(userId, 'owner.created', 'user', userId, { role: 'owner' });
  return toUser(userRow(userId) as UserRow);
}

/** Signs in the owner who has proved online who they are; no PIN, no lock. */
export function loginVerifiedOwner(owner: User, branchId?: string | null): SignInResult {
  if (owner.role !== 'owner' || !owner.active) throw new Error('Owner account unavailable.');
  const session = openSession(owner, branchId);
  sql('UPDATE users SET last_login_at = ? WHERE id = ?').run(Date.now(), owner.id);
  audit(owner.id, 'auth.login', 'user', owner.id, { method: 'owner-account' });
  return { ok: true, session };
}
