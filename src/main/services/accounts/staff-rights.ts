// Rank rules for managing staff: nobody may create or change an account that outranks them.
import { hasRole, isRole } from '@shared/roles';
import type { StaffInput, User } from '@shared/routes/staff';
import { failureText } from '../core/failure';
import { authorizeOverride } from './override';
import { createUser } from './staff';
import { getUserRow } from './users';

const ONLY_ADMINS = 'Only an administrator can create another administrator.';

const outranks = (role: unknown, actor: User): boolean =>
  isRole(role) && !hasRole(actor.role, role);

/** Throws when the role outranks the actor. */
export function assertCanGiveRole(actor: User, role: unknown): void {
  if (!outranks(role, actor)) return;
  if (role === 'admin') throw new Error(ONLY_ADMINS);
  throw new Error('Your role is too low to give somebody this role.');
}

/** Throws when the account outranks the actor. */
export function assertCanManage(actor: User, userId: string): void {
  if (outranks(getUserRow(userId)?.role, actor)) {
    throw new Error('Your role is too low to change this account.');
  }
}

type Created = { ok: true; user: User } | { ok: false; error: string };

/** Creates an account without a session, authorised by a manager's PIN. */
export function createUserAuthorised({
  authPin,
  ...input
}: StaffInput & { authPin: string }): Created {
  const approval = authorizeOverride(authPin, 'manager');
  if (!approval.ok) return { ok: false, error: approval.error };
  const actor = approval.user;
  try {
    // Only an administrator's PIN may create an administrator here; an owner has to sign in.
    if (input.role === 'admin' && actor.role !== 'admin') throw new Error(ONLY_ADMINS);
    assertCanGiveRole(actor, input.role);
    return { ok: true, user: createUser(input, actor.id) };
  } catch (error) {
    return { ok: false, error: failureText(error) };
  }
}
