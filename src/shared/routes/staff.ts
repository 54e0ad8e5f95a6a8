// Routes for staff accounts.
import type { Role } from '../roles';
import type { Call } from './call';

/** The public fields of an account. Never includes the PIN, password or e-mail address. */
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
  /** Only in the managers' staff list. */
  ageGroup?: string;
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
  ageGroup?: string;
  mustChange?: boolean;
}

/** Omitted fields are left unchanged. */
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
  /** Creates an account without a session; `authPin` is the PIN of the person who approves it. */
  'staff:createWithPin': Call<
    StaffInput & { authPin: string },
    { ok: true; user: User } | { ok: false; error: string }
  >;
}
