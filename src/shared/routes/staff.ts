// Staff accounts: who works the till.
import type { Role } from '../roles';
import type { Call } from './call';

/** The account as everyone sees it: no PIN, password or address ever travels in it. */
export interface User {
  id: string;
  name: string;
  role: Role;
  photo: string | null;
  shift: string | null;
  hourlyRate: number;
  branch: string | null;
  active: 0 | 1;
  createdAt: number;
  lastLoginAt: number | null;
  ordersToday: number;
}

export interface StaffInput {
  name: string;
  role: Role;
  pin: string;
  password?: string | null;
  email?: string | null;
  phone?: string | null;
  photo?: string | null;
  shift?: string | null;
  hourlyRate?: number;
  branch?: string | null;
  mustChange?: boolean;
}

/** Only the fields that are there are changed. */
export interface StaffPatch extends Partial<Omit<StaffInput, 'mustChange'>> {
  active?: 0 | 1 | boolean;
}

export interface AccountFootprint {
  orders: number;
  audits: number;
}

export interface StaffRoutes {
  'staff:list': Call<{ includeInactive?: boolean } | null, User[]>;
  'staff:create': Call<StaffInput, User>;
  'staff:update': Call<{ id: string; patch: StaffPatch }, User>;
  'staff:deactivate': Call<{ id: string }, void>;
  'staff:footprint': Call<{ id: string }, AccountFootprint>;
  'staff:delete': Call<{ id: string }, { deleted: true; orders: number }>;
  /** A new account on the word of whoever types `authPin`, without anybody signed in. */
  'staff:createWithPin': Call<
    StaffInput & { authPin: string },
    { ok: true; user: User } | { ok: false; error: string }
  >;
}
