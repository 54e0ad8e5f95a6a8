// The searchable list of staff who may sign in at this branch.

import type { User } from '@shared/routes/staff';
import { useState } from 'react';
import { roleName, time } from '../../lib/format';
import { Avatar, Icon, Input } from '../../ui';
import type { StaffSignIn } from './staff-sign-in';

/** This many rows fit without scrolling. */
const MAX_USERS_WITHOUT_SEARCH = 5;

/**
 * Compares the query with the name, the stored role and the role's display name, so staff can be
 * found by either form of the role.
 */
function matches({ name, role }: User, search: string): boolean {
  // Spaces around the query and the case of its letters don't matter: “ Ann ” becomes “ann”, which
  // also finds Joanna. An empty query is contained in every text and therefore keeps all users.
  const query = search.trim().toLowerCase();
  return [name, role, roleName(role)].some((text) => text.toLowerCase().includes(query));
}

/**
 * The search text is local, so the picker opens unfiltered each time it is mounted. A click passes
 * the whole user to selectUser, and what is shown next is decided outside this component.
 */
export function StaffPicker({ signIn: { users, selectUser } }: { signIn: StaffSignIn }) {
  const [search, setSearch] = useState('');
  // Filtered afresh on each render from the current list, which keeps the order of users.
  const matchingUsers = users.filter((user) => matches(user, search));
  // Five users show no search field and six do. The threshold counts all users and not the
  // matches, so the field doesn't vanish while a search narrows the list.
  return (
    <div className="flex flex-col gap-3 pb-2">
      {users.length > MAX_USERS_WITHOUT_SEARCH && (
        <Input
          icon="search"
          placeholder="Search by name or role…"
          aria-label="Search by name or role…"
          autoComplete="off"
          value={search}
          onChange={({ target }) => setSearch(target.value)}
        />
      )}
      <ul className="stagger -mx-1.5 flex max-h-[340px] flex-col gap-2 overflow-y-auto overscroll-contain p-1.5">
        {matchingUsers.map((user) => (
          <li key={user.id}>
            <button
              type="button"
              onClick={() => selectUser(user)}
              className="control press flex w-full items-center gap-3 rounded-card border border-line bg-raised p-3 text-left hover:border-brand"
            >
              <Avatar name={user.name} src={user.photo} size={34} />
              <span className="min-w-0 flex-1">
                <b className="block truncate text-sm">{user.name}</b>
                <span className="block truncate text-xs text-muted capitalize">
                  {roleName(user.role)}
                  {user.lastLoginAt && ` · last shift ${time(user.lastLoginAt)}`}
                </span>
              </span>
              <Icon name="chevronRight" size={16} className="text-muted" />
            </button>
          </li>
        ))}
      </ul>
      {matchingUsers.length === 0 && (
        <p className="py-6 text-center break-words text-muted">No one matches “{search}”.</p>
      )}
    </div>
  );
}
