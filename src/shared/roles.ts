// Staff roles and their ranks. Access checks require a minimum role.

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

export const MANAGERS = ['manager', 'admin', 'owner'] as const;

export function isRole(value: unknown): value is Role {
  // `in` would also accept inherited keys such as 'constructor'.
  return typeof value === 'string' && Object.hasOwn(RANK, value);
}

/** Whether `role` ranks at least as high as `minRole`. False if either is an unknown role. */
export function hasRole(role: string | null | undefined, minRole: string): boolean {
  return isRole(role) && isRole(minRole) && RANK[role] >= RANK[minRole];
}

const BARRED_FROM_PAYMENT: readonly string[] = [
  'chef',
  'waitress',
  'room_service',
  'doctor',
  'nurse',
];

export const canTakePayment = (role: string): boolean => !BARRED_FROM_PAYMENT.includes(role);
