// Authority beyond the current session: a manager's PIN override, and the owner's online account.
import { hasRole } from '@shared/roles';
import type { OverrideResult, SignInResult } from '@shared/routes/auth';
import type { User } from '@shared/routes/staff';
import { sql } from '../../database/sql';
import { audit } from '../core/audit';
import { hashSecret, randomToken } from '../core/credentials';
import { openSession } from './sessions';
import { findByPin, pinGuardFailed, pinGuardPaused, pinGuardSucceeded } from './sign-in';
import { getUserRow, listActiveUserRows, toUser, type UserRow } from './users';

/**
 * Approves one action with the PIN of a user who has at least `minRole`. The session is unchanged.
 */
export function authorizeOverride(pin: string, minRole = 'manager'): OverrideResult {
  const paused = pinGuardPaused();
  if (paused) return paused;
  const rows = listActiveUserRows();
  const mayApprove = ({ role }: UserRow) => hasRole(role, minRole);
  // Checking a PIN is slow, so those who may approve come first.
  const approver =
    findByPin(rows.filter(mayApprove), pin) ??
    findByPin(
      rows.filter((row) => !mayApprove(row)),
      pin,
    );
  if (!approver) {
    pinGuardFailed();
    return { ok: false, error: 'PIN not recognised.' };
  }
  if (!mayApprove(approver)) {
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

/** Prefers an owner, then the oldest account. Includes inactive accounts. */
function findByEmail(email: string): UserRow | undefined {
  const wanted = email.toLowerCase();
  return sql<UserRow>(
    `SELECT * FROM users WHERE email IS NOT NULL ORDER BY role <> 'owner', created_at, rowid`,
  )
    .all()
    .find((row) => row.email?.toLowerCase() === wanted);
}

const isActiveOwner = (row: UserRow): boolean => row.role === 'owner' && row.active === 1;

/** The id of the account that `provisionOwner` creates. */
export const ownerUserId = (accountId: string): string => `owner_${accountId}`;

/** Returns the local account of the business's online owner, creating it if needed. */
export function provisionOwner(owner: OnlineOwner): User {
  const userId = ownerUserId(owner.id);
  const byId = getUserRow(userId);
  // Preferred, because somebody else on the staff may have the owner's new address.
  if (byId && isActiveOwner(byId)) return toUser(byId);
  const byEmail = findByEmail(owner.email);
  if (byEmail && isActiveOwner(byEmail)) return toUser(byEmail);
  if (byEmail) throw new Error('Existing owner profile unavailable.');
  if (byId) throw new Error('Owner account unavailable.');
  // A random token can't be typed as a PIN, so the owner has no usable PIN until one is set.
  const { hash, salt } = hashSecret(randomToken());
  sql(
    `INSERT INTO users (id, name, role, pin_hash, pin_salt, email, shift, created_at)
     VALUES (?, ?, 'owner', ?, ?, ?, 'Owner', ?)`,
  ).run(userId, owner.name || owner.email, hash, salt, owner.email, Date.now());
  audit(userId, 'owner.created', 'user', userId, { role: 'owner' });
  return toUser(getUserRow(userId) as UserRow);
}

/** Signs in an owner whom the vendor server has verified, bypassing the PIN and any lockout. */
export function loginVerifiedOwner(owner: User, branchId?: string | null): SignInResult {
  if (owner.role !== 'owner' || !owner.active) throw new Error('Owner account unavailable.');
  const session = openSession(owner, branchId);
  sql('UPDATE users SET last_login_at = ? WHERE id = ?').run(Date.now(), owner.id);
  audit(owner.id, 'auth.login', 'user', owner.id, { method: 'owner-account' });
  return { ok: true, session };
}
