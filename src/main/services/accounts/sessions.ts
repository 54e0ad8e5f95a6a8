// Who is signed in on this till. Sessions live in memory and end with the process.
import type { Session } from '@shared/routes/auth';
import type { User } from '@shared/routes/staff';
import { sql } from '../../database/sql';
import { cleanBranch, PRIMARY } from '../core/active-branch';
import { audit } from '../core/audit';
import { randomToken } from '../core/credentials';
import { listBranches } from './branches';
import { getUser } from './users';

interface StaffSession {
  userId: string;
  startedAt: number;
  branchId: string;
}

const sessions = new Map<string, StaffSession>();

/** Reads the user from the database each time, so a role change applies to the next request. */
export function resolveSession(token: string | null | undefined): User | null {
  const session = token ? sessions.get(token) : undefined;
  return session ? getUser(session.userId) : null;
}

export const sessionBranch = (token: string | null | undefined): string =>
  (token && sessions.get(token)?.branchId) || PRIMARY;

/** The requested branch if it exists, otherwise the main branch. */
function signedInBranch(requested?: string | null): { branchId: string; branchName: string } {
  const branches = listBranches();
  const wanted = cleanBranch(requested);
  const { id, name } = branches.find((branch) => branch.id === wanted) ?? branches[0];
  return { branchId: id, branchName: name };
}

export function openSession(user: User, branchId?: string | null): Session {
  const token = randomToken();
  const startedAt = Date.now();
  const branch = signedInBranch(branchId);
  sessions.set(token, { userId: user.id, startedAt, branchId: branch.branchId });
  return { user, startedAt, token, ...branch };
}

export function logout(token: string): void {
  const session = sessions.get(token);
  if (!session) return;
  audit(session.userId, 'auth.logout', 'user', session.userId);
  sessions.delete(token);
}

export const clearSessions = (): void => sessions.clear();

function revoke(shouldEnd: (session: StaffSession) => boolean): void {
  for (const [token, session] of sessions) if (shouldEnd(session)) sessions.delete(token);
}

export const revokeUserSessions = (userId: string): void =>
  revoke((session) => session.userId === userId);

export const revokeBranchSessions = (branchId: string): void =>
  revoke((session) => session.branchId === branchId);

/** Counts inactive accounts too; 0 means that the till is not set up. */
export const userCount = (): number =>
  sql<{ n: number }>('SELECT COUNT(*) AS n FROM users').get()?.n ?? 0;
