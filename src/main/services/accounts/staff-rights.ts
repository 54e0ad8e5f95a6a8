// Whose account somebody may touch: never one that ranks above their own.
import { hasRole, isRole } from '@shared/roles';
import type { StaffInput, User } from '@shared/routes/staff';
import { failureText } from '../core/failure';
import { authorizeOverride } from './override';
import { createUser } from './staff';
import { userRow } from './users';

const ONLY_ADMINS = 'Only an administrator can create another administrator.';

const ranksAbove = (role: unknown, actor: User): boolean =>
  isRole(role) && !hasRole(actor.role, role);

/** Refuses to give an account a role above the actor's own. */
export function mayGiveRole(actor: User, role: unknown): void {
  if (!ranksAbove(role, actor)) return;
  if (role === 'admin') throw new Error(ONLY_ADMINS);
  throw new Error('Your role is too low to give somebody this role.');
}

/** Refuses to change an account that ranks above the actor's own. */
export function mayManage(actor: User, userId: string): void {
  if (ranksAbove(userRow(userId)?.role, actor)) {
    throw new Error('Your role is too low to change this account.');
  }
}

type Created = { ok: true; user: User } | { ok: false; error: string };

/** A new account on the word of whoever types their PIN, with nobody signed in. */
export function createUserAuthorised({
  authPin,
  ...input
}: StaffInput & { authPin: string }): Created {
  const approval = authorizeOverride(authPin, 'manager');
  if (!approval.ok) return { ok: false, error: approval.error };
  const actor = approval.user;
  try {
    // Here only an administrator will do; an owner signs in to make one.
    if (input.role === 'admin' && actor.role !== 'admin') throw new Error(ONLY_ADMINS);
    mayGiveRole(actor, input.role);
    return { ok: true, user: createUser(input, actor.id) };
  } catch (error) {
    return { ok: false, error: failureText(error) };
  }
}
