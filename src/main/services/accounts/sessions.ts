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

/** The signed-in user, read afresh: a changed role counts from the next request on. */
export function resolveSession(token: string | null | undefined): User | null {
  const session = token ? sessions.get(token) : undefined;
  return session ? getUser(session.userId) : null;
}

export const sessionBranch = (token: string | null | undefined): string =>
  (token && sessions.get(token)?.branchId) || PRIMARY;

/** The branch a new session lands in: the one asked for, or else the main branch. */
function signedInBranch(asked?: string | null): { branchId: string; branchName: string } {
  const branches = listBranches();
  const wanted = cleanBranch(asked);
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

function revoke(ends: (session: StaffSession) => boolean): void {
  for (const [token, session] of sessions) if (ends(session)) sessions.delete(token);
}

export const revokeUserSessions = (userId: string): void =>
  revoke((session) => session.userId === userId);

export const revokeBranchSessions = (branchId: string): void =>
  revoke((session) => session.branchId === branchId);

/** How many accounts there are, switched-off ones included; 0 on a till that is not set up. */
export const userCount = (): number =>
  sql<{ n: number }>('SELECT COUNT(*) AS n FROM users').get()?.n ?? 0;
