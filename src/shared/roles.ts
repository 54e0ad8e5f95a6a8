// Staff roles: their ranks and the trades that have them. Access checks require a minimum role.
import { type BusinessType, KITCHEN_TRADES } from './business';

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

/** The roles that not every trade has. */
const TRADES: Partial<Record<Role, readonly BusinessType[]>> = {
  waitress: KITCHEN_TRADES,
  chef: KITCHEN_TRADES,
  room_service: ['hotel'],
  doctor: ['clinic'],
  nurse: ['clinic'],
};

export const hasTradeRole = (trade: BusinessType, role: Role): boolean =>
  TRADES[role]?.includes(trade) ?? true;

const BARRED_FROM_PAYMENT: readonly string[] = [
  'chef',
  'waitress',
  'room_service',
  'doctor',
  'nurse',
];

export const canTakePayment = (role: string): boolean => !BARRED_FROM_PAYMENT.includes(role);
