// The accounts as the database holds them, and as everyone else sees them.
import type { Role } from '@shared/roles';
import type { User } from '@shared/routes/staff';
import { sql } from '../../database/sql';

export interface UserRow {
  id: string;
  name: string;
  role: Role;
  pin_hash: string;
  pin_salt: string;
  password_hash: string | null;
  password_salt: string | null;
  email: string | null;
  phone: string | null;
  photo: string | null;
  shift: string | null;
  hourly_rate: number;
  branch: string | null;
  active: 0 | 1;
  must_change: 0 | 1;
  failed_count: number;
  locked_until: number | null;
  last_login_at: number | null;
  created_at: number;
}

/** The account without its credentials, its addresses and its counters. */
export const toUser = (row: UserRow, ordersToday = 0): User => ({
  id: row.id,
  name: row.name,
  role: row.role,
  photo: row.photo,
  shift: row.shift,
  hourlyRate: row.hourly_rate,
  branch: row.branch,
  active: row.active,
  createdAt: row.created_at,
  lastLoginAt: row.last_login_at,
  ordersToday,
});

export const userRow = (userId: string): UserRow | null =>
  sql<UserRow>('SELECT * FROM users WHERE id = ?').get(userId) ?? null;

/** Everybody who may sign in, in the order in which they were added. */
export const activeRows = (): UserRow[] =>
  sql<UserRow>('SELECT * FROM users WHERE active = 1 ORDER BY rowid').all();

export function getUser(userId: string): User | null {
  const row = userRow(userId);
  return row && toUser(row);
}
