// Reads rows of the `users` table and converts them to the `User` that the window sees.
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

/** Leaves out credentials, contact details and lockout counters. */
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

export const getUserRow = (userId: string): UserRow | null =>
  sql<UserRow>('SELECT * FROM users WHERE id = ?').get(userId) ?? null;

/** The active accounts, oldest first. */
export const listActiveUserRows = (): UserRow[] =>
  sql<UserRow>('SELECT * FROM users WHERE active = 1 ORDER BY rowid').all();

/** Those who can sign in with this e-mail address. */
export function listActiveByEmail(email: string): UserRow[] {
  const wanted = email.trim().toLowerCase();
  return listActiveUserRows().filter((row) => row.email?.toLowerCase() === wanted);
}

export function getUser(userId: string): User | null {
  const row = getUserRow(userId);
  return row && toUser(row);
}

/** The e-mail address of the first active owner. */
export const ownerEmail = (): string | null =>
  listActiveUserRows().find(({ role }) => role === 'owner')?.email ?? null;
