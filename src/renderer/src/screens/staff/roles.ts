// How the staff screens describe each role. The main process decides what a role may really do.
import type { Role } from '@shared/roles';
import type { IconName } from '../../ui';

export interface RoleCard {
  value: Role;
  label: string;
  detail: string;
  icon: IconName;
}

export const ROLES: readonly RoleCard[] = [
  {
    value: 'cashier',
    label: 'Cashier & front desk',
    detail: 'Register checkout, cash drawer, table ordering, modifier adjustments.',
    icon: 'cart',
  },
  {
    value: 'barista',
    label: 'Barista / bar',
    detail: 'Kitchen display, live queue, batch brew status, bean inventory tags.',
    icon: 'coffee',
  },
  {
    value: 'waitress',
    label: 'Waitress',
    detail: 'Take table orders, send to kitchen, serve ready dishes and send bills to the counter.',
    icon: 'cart',
  },
  {
    value: 'room_service',
    label: 'Room service',
    detail: 'Hotel room orders, service handoff and counter billing requests.',
    icon: 'store',
  },
  {
    value: 'doctor',
    label: 'Doctor',
    detail:
      'Sees their own token queue, records notes, medicines given and prescriptions, admits or sends patients to billing. No payments.',
    icon: 'shield',
  },
  {
    value: 'nurse',
    label: 'Ward staff',
    detail:
      'Ward board of every patient and booking, medicines given on the ward and discharge. No payments.',
    icon: 'store',
  },
  {
    value: 'chef',
    label: 'Kitchen / Chef',
    detail:
      'View kitchen orders and mark preparation and ready status. No payments or staff management.',
    icon: 'coffee',
  },
  {
    value: 'manager',
    label: 'Store shift manager',
    detail: 'Voids, price overrides, complimentary tickets, refunds and end-of-day reports.',
    icon: 'store',
  },
  {
    value: 'admin',
    label: 'Admin',
    detail: 'May do everything, including PayPal credentials and staff accounts.',
    icon: 'shield',
  },
];

export const OWNER_ROLE: RoleCard = {
  value: 'owner',
  label: 'Owner',
  detail: 'Shop owner with full access.',
  icon: 'shield',
};

export const roleLabel = (role: Role): string =>
  [OWNER_ROLE, ...ROLES].find(({ value }) => value === role)?.label ?? role;

interface Privilege {
  label: string;
  value: string;
  allowed: boolean;
}

const can = (label: string, value = 'Yes'): Privilege => ({ label, value, allowed: true });
const cannot = (label: string, value: string): Privilege => ({ label, value, allowed: false });

const AT_THE_COUNTER = [
  can('Process orders & card payments'),
  can('Apply discounts', 'Up to 20%'),
  cannot('Issue refunds', 'Needs manager'),
  cannot('Change product prices', 'Locked'),
];

export const PRIVILEGES: Partial<Record<Role, readonly Privilege[]>> = {
  cashier: [can('Open cash register drawer'), ...AT_THE_COUNTER],
  barista: [can('View and clear the kitchen queue'), ...AT_THE_COUNTER],
  room_service: [can('Hotel room service orders'), cannot('Take payments', 'Counter only')],
  waitress: [can('Table orders and kitchen handoff'), cannot('Take payments', 'Counter only')],
  doctor: [can('Own patients, notes and prescriptions'), cannot('Take payments', 'Reception only')],
  nurse: [can('Ward board and medicines given'), cannot('Take payments', 'Reception only')],
  chef: [
    can('Prepare and mark orders ready'),
    cannot('Payments and staff administration', 'Locked'),
  ],
  manager: [
    can('Void and refund receipts'),
    can('Edit the catalogue and stock'),
    can('Run end-of-day reports'),
    can('Import stock spreadsheets'),
  ],
  admin: [
    can('Everything a manager can do'),
    can('Add and remove staff'),
    can('PayPal credentials'),
    can('Export the database'),
  ],
  owner: [can('Manage this shop and all staff')],
};
