// The staff roles and what each may open: a check asks for at least a given role.

const RANK = {
  cashier: 1,
  barista: 1,
  waitress: 1,
  chef: 1,
  room_service: 1,
  doctor: 1,
  nurse: 1,
  manager: 2,
  admin: 3,
  owner: 4,
} as const;

export type Role = keyof typeof RANK;

export function isRole(value: unknown): value is Role {
  // Own names only: 'constructor' is on every object and is nobody's role.
  return typeof value === 'string' && Object.hasOwn(RANK, value);
}

/** Whether `role` ranks at least as high as `lowest`. A name that is no role passes nothing. */
export function hasRole(role: string | null | undefined, lowest: string): boolean {
  return isRole(role) && isRole(lowest) && RANK[role] >= RANK[lowest];
}
