// The navigation entries, filtered by role and business type.
import { type BusinessType, KITCHEN_TRADES, profileFor } from '@shared/business';
import { hasRole, MANAGERS, type Role } from '@shared/roles';
import type { IconName } from '../../ui';

export type NavBadge = 'cart' | 'credit' | 'kitchen' | 'stock';

export interface NavRow {
  to: string;
  label: string;
  icon: IconName;
  badge?: NavBadge;
  /** The only roles that see it. */
  roles?: readonly Role[];
  minRole?: Role;
  /** The only businesses that have it. */
  only?: readonly BusinessType[];
  floorOnly?: true;
}

const NAV: readonly NavRow[] = [
  {
    to: '/housekeeping',
    label: 'Housekeeping',
    icon: 'bed',
    only: ['hotel'],
    roles: ['cashier', 'room_service', 'waitress', ...MANAGERS],
  },
  { to: '/shared', label: 'Shared activity', icon: 'cloud' },
  { to: '/sell', label: 'Register', icon: 'cart', badge: 'cart' },
  {
    to: '/clinic',
    label: 'Patients',
    icon: 'idcard',
    only: ['clinic'],
    roles: ['cashier', 'barista', ...MANAGERS],
  },
  {
    to: '/clinic/doctor',
    label: 'Doctor',
    icon: 'users',
    only: ['clinic'],
    roles: ['doctor', ...MANAGERS],
  },
  {
    to: '/clinic/ward',
    label: 'Ward',
    icon: 'bed',
    only: ['clinic'],
    roles: ['nurse', 'cashier', 'barista', ...MANAGERS],
  },
  {
    to: '/kitchen',
    label: 'Kitchen & service',
    icon: 'coffee',
    badge: 'kitchen',
    only: KITCHEN_TRADES,
  },
  { to: '/floor', label: 'Floor', icon: 'table', floorOnly: true },
  { to: '/orders', label: 'Receipts', icon: 'receipt' },
  { to: '/pending', label: 'Pay later', icon: 'clock', badge: 'credit' },
  { to: '/dashboard', label: 'Dashboard', icon: 'chart', minRole: 'manager' },
  { to: '/inventory', label: 'Stock', icon: 'box', badge: 'stock', minRole: 'manager' },
  { to: '/dealers', label: 'Dealer', icon: 'truck', minRole: 'manager' },
  { to: '/sale', label: 'Sale', icon: 'tag', minRole: 'manager' },
  { to: '/vision', label: 'Vision', icon: 'camera', minRole: 'manager' },
  { to: '/reports', label: 'Reports', icon: 'grid', minRole: 'manager' },
  { to: '/branches', label: 'Branch', icon: 'store', minRole: 'owner' },
  { to: '/staff', label: 'Staff', icon: 'users', minRole: 'manager' },
  { to: '/settings', label: 'Settings', icon: 'gear', minRole: 'manager' },
];

/** Pages that are on nobody's rail and open to every role: anyone may watch the WhatsApp phone. */
const UNLISTED_PAGES = ['/whatsapp-sender'];

/** Further limits for roles that work in only one part of the shop. */
const ROLE_FILTERS: Partial<Record<Role, (to: string) => boolean>> = {
  chef: (to) => to === '/kitchen',
  doctor: (to) => to.startsWith('/clinic'),
  nurse: (to) => to.startsWith('/clinic'),
  waitress: (to) => to !== '/pending' && to !== '/orders',
  room_service: (to) => to !== '/pending' && to !== '/orders',
};

const isForRole = ({ to, roles, minRole }: NavRow, role: Role): boolean =>
  (!roles || roles.includes(role)) &&
  (!minRole || hasRole(role, minRole)) &&
  (ROLE_FILTERS[role]?.(to) ?? true);

/** Whether a role may see what customers still owe. */
export const canSeeBills = (role: Role): boolean => canOpen('/pending', role);

/**
 * Whether the role may open the page at this path. The back button leads to pages of whoever was
 * signed in before.
 */
export function canOpen(path: string, role: Role): boolean {
  const to = activeRow(NAV, path);
  return NAV.some((row) => row.to === to && isForRole(row, role)) || UNLISTED_PAGES.includes(path);
}

export function visibleRows(businessType: BusinessType | null, role: Role): NavRow[] {
  const { register, space } = profileFor(businessType);
  return NAV.filter(
    (row) =>
      (!row.only || (businessType !== null && row.only.includes(businessType))) &&
      (!row.floorOnly || register === 'floor') &&
      isForRole(row, role),
  ).map((row) => (row.floorOnly ? { ...row, label: space.many } : row));
}

const isUnder = (path: string, to: string): boolean => path === to || path.startsWith(`${to}/`);

/** Returns the `to` of the entry to highlight: the longest one that contains the path. */
export function activeRow(rows: readonly NavRow[], path: string): string | undefined {
  return rows
    .map(({ to }) => to)
    .filter((to) => isUnder(path, to))
    .sort((a, b) => b.length - a.length)[0];
}
