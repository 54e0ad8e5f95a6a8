// PIN and password sign-in, with the per-account lockout and the till-wide PIN guard.
import type { Refusal, SignInResult } from '@shared/routes/auth';
import { sql } from '../../database/sql';
import { audit } from '../core/audit';
import { verifySecret } from '../core/credentials';
import { readStored, writeStored } from '../core/settings';
import { branchUsers } from './branches';
import { openSession } from './sessions';
import { getUserRow, listActiveByEmail, listActiveUserRows, toUser, type UserRow } from './users';

const MAX_FAILED = 5;
/**
 * Also the longest remaining time that isStillLocked accepts. If it is shortened, stored locks
 * with more time left than the new value stop counting at once.
 */
const LOCKOUT_MS = 5 * 60 * 1000;
const PIN_GUARD_MAX = 10;
const PIN_GUARD_KEY = 'internal:pinGuard';

/**
 * Rounds up, so a lock with one second left still says 1 minute and never 0.
 */
const minutesUntil = (end: number): number => Math.ceil((end - Date.now()) / 60_000);

/** An end further off than a lockout lasts was stored while the computer's clock was wrong. */
function isStillLocked(end: number): boolean {
  // An end exactly five minutes away still counts, and one that equals the present is over. If the
  // clock is set back an hour after a lock, the end is up to 65 minutes away and the lock is
  // ignored.
  const remainingMs = end - Date.now();
  return remainingMs > 0 && remainingMs <= LOCKOUT_MS;
}

/**
 * An account that was never locked has null here, which becomes 0 and lies long in the past.
 */
const isLocked = (row: UserRow): boolean => isStillLocked(row.locked_until ?? 0);

/** Finds the account with this PIN, skipping locked accounts. */
export const findByPin = (rows: readonly UserRow[], pin: string): UserRow | undefined =>
  rows.find((row) => !isLocked(row) && verifySecret(pin, row.pin_hash, row.pin_salt));

/** Counts a wrong PIN or password against the account; the fifth locks it. */
function registerFailure(userId: string): void {
  // Reads the row again for the current count. An unknown id has nothing to count against.
  const row = getUserRow(userId);
  if (!row) return;
  const failures = row.failed_count + 1;
  if (failures < MAX_FAILED) {
    sql('UPDATE users SET failed_count = ? WHERE id = ?').run(failures, userId);
    return;
  }
  // The count restarts with the lock, so five new attempts are available once it ends.
  sql('UPDATE users SET failed_count = 0, locked_until = ? WHERE id = ?').run(
    Date.now() + LOCKOUT_MS,
    userId,
  );
  audit(userId, 'auth.locked_out', 'user', userId, { afterAttempts: MAX_FAILED });
}

interface PinGuard {
  failures: number;
  pausedUntil: number;
}

/**
 * Stored settings have no guaranteed shape; a missing, non-numeric or infinite value counts as 0.
 */
const numberOrZero = (value: unknown): number =>
  typeof value === 'number' && Number.isFinite(value) ? value : 0;

/**
 * Counts wrong PINs typed without a chosen profile. Stored, so that a restart can't end a pause.
 */
function pinGuard(): PinGuard {
  const stored = readStored(PIN_GUARD_KEY) as Partial<PinGuard> | null | undefined;
  return {
    failures: numberOrZero(stored?.failures),
    pausedUntil: numberOrZero(stored?.pausedUntil),
  };
}

const storeGuard = (guard: PinGuard): void => writeStored(PIN_GUARD_KEY, guard);

/**
 * Returns a finished refusal, or null when PINs may be tried.
 */
export function pinGuardPaused(): Refusal | null {
  const { pausedUntil } = pinGuard();
  if (!isStillLocked(pausedUntil)) return null;
  const minutes = minutesUntil(pausedUntil);
  return {
    ok: false,
    error: `Too many wrong PINs on this till. Try again in ${minutes} min.`,
    lockedUntil: pausedUntil,
  };
}

/**
 * Call it only after pinGuardPaused returned null: below the limit it writes pausedUntil as 0,
 * which would end a running pause.
 */
export function pinGuardFailed(): void {
  const failures = pinGuard().failures + 1;
  if (failures < PIN_GUARD_MAX) {
    storeGuard({ failures, pausedUntil: 0 });
    return;
  }
  storeGuard({ failures: 0, pausedUntil: Date.now() + LOCKOUT_MS });
  audit(null, 'auth.pin_guard_paused', 'settings', null, { afterAttempts: PIN_GUARD_MAX });
}

export function pinGuardSucceeded(): void {
  // Skips the write when there is no count to clear, as after most correct PINs.
  if (pinGuard().failures !== 0) storeGuard({ failures: 0, pausedUntil: 0 });
}

/**
 * The shared last step of every successful sign-in. It clears the failures and any old lock, opens
 * the session and writes the audit entry.
 */
function signIn(row: UserRow, method: string, branchId?: string | null): SignInResult {
  sql('UPDATE users SET failed_count = 0, locked_until = NULL, last_login_at = ? WHERE id = ?').run(
    Date.now(),
    row.id,
  );
  const session = openSession(toUser(row), branchId);
  // Logs the branch the session really got, which may differ from the requested one.
  const details = method === 'pin' ? { method, branch: session.branchId } : { method };
  audit(row.id, 'auth.login', 'user', row.id, details);
  return { ok: true, session };
}

/**
 * The id is null when the PIN could not be tied to an account.
 */
function wrongPin(userId: string | null): Refusal {
  audit(userId, 'auth.failed', 'user', userId, { method: 'pin' });
  return { ok: false, error: 'Incorrect PIN.' };
}

/** No profile was chosen: the PIN identifies the user, and a wrong one counts against the till. */
function loginByPinOnly(pin: string, branchId?: string | null): SignInResult {
  // Comes before any PIN is compared, so during a pause a correct PIN is refused too.
  const paused = pinGuardPaused();
  if (paused) return paused;
  const match = findByPin(branchUsers(listActiveUserRows(), branchId), pin);
  // The right PIN of a locked account also ends here and counts against the till.
  if (!match) {
    pinGuardFailed();
    return wrongPin(null);
  }
  pinGuardSucceeded();
  return signIn(match, 'pin', branchId);
}

/** A profile was chosen: a wrong PIN counts against that account. */
function loginAsProfile(userId: string, pin: string, branchId?: string | null): SignInResult {
  const row = getUserRow(userId);
  // An inactive account skips this message and is answered below like a wrong PIN.
  if (row?.active && isLocked(row)) {
    const lockedUntil = row.locked_until as number;
    audit(userId, 'auth.blocked_locked', 'user', userId);
    const minutes = minutesUntil(lockedUntil);
    return {
      ok: false,
      error: `Account locked after too many wrong PINs. Try again in ${minutes} min.`,
      lockedUntil,
    };
  }
  // Passes one row or none, so an inactive account or one that branchUsers drops can't match.
  const match = findByPin(branchUsers(row?.active ? [row] : [], branchId), pin);
  if (match) return signIn(match, 'pin', branchId);
  // Does nothing for an unknown id, which is then logged as null.
  registerFailure(userId);
  return wrongPin(row?.id ?? null);
}

export const loginWithPin = (
  pin: string,
  userId?: string | null,
  branchId?: string | null,
): SignInResult => (userId ? loginAsProfile(userId, pin, branchId) : loginByPinOnly(pin, branchId));

const WRONG_PASSWORD: Refusal = { ok: false, error: 'Email or password is incorrect.' };

export function loginWithPassword(
  email: string,
  password: string,
  branchId?: string | null,
): SignInResult {
  // Takes the first account with this address before looking at the branch, so a second one
  // sharing it is not tried.
  const [row] = branchUsers(listActiveByEmail(email).slice(0, 1), branchId);
  // No account and no password get the same reply as a wrong password, and no failure is counted.
  if (!row?.password_hash || !row.password_salt) {
    audit(null, 'auth.failed', 'user', null, { method: 'password', email });
    return WRONG_PASSWORD;
  }
  // Wrong PINs set the same lock, so they block the password as well.
  if (isLocked(row)) {
    return {
      ok: false,
      error: 'Account temporarily locked. Try again shortly.',
      lockedUntil: row.locked_until as number,
    };
  }
  if (!verifySecret(password, row.password_hash, row.password_salt)) {
    registerFailure(row.id);
    audit(row.id, 'auth.failed', 'user', row.id, { method: 'password' });
    return WRONG_PASSWORD;
  }
  return signIn(row, 'password', branchId);
}
