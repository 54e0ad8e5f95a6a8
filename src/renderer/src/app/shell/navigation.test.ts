import type { BusinessType } from '@shared/business';
import type { Role } from '@shared/roles';
import { expect, it } from 'vitest';
import { activeRow, canOpen, visibleRows } from './navigation';

it.each<[BusinessType, Role, string]>([
  ['restaurant', 'chef', 'Kitchen & service'],
  ['retail', 'chef', ''],
  ['clinic', 'doctor', 'Doctor'],
  ['clinic', 'nurse', 'Ward'],
  ['clinic', 'cashier', 'Shared activity, Register, Patients, Ward, Receipts, Pay later'],
  ['retail', 'cashier', 'Shared activity, Register, Receipts, Pay later'],
  ['hotel', 'waitress', 'Housekeeping, Shared activity, Register, Kitchen & service, Rooms'],
  [
    'carwash',
    'manager',
    'Shared activity, Register, Bays, Receipts, Pay later, Dashboard, Stock, Dealer, Sale, Vision, Reports, Staff, Settings',
  ],
])('lists for a %s and the role %s: %s', (businessType, role, labels) => {
  const rows = visibleRows(businessType, role);
  expect(rows.map(({ label }) => label).join(', ')).toBe(labels);
});

it('lists Branch for an owner, and highlights only the closest entry', () => {
  const rows = visibleRows('clinic', 'owner');
  expect(rows.some(({ to }) => to === '/branches')).toBe(true);
  expect(activeRow(rows, '/clinic/doctor')).toBe('/clinic/doctor');
  expect(activeRow(rows, '/clinic')).toBe('/clinic');
  expect(activeRow(rows, '/settings/store')).toBe('/settings');
  expect(activeRow(rows, '/salesroom')).toBeUndefined();
});

it.each<[Role, opens: string[], refused: string[]]>([
  ['cashier', ['/orders', '/clinic', '/whatsapp-sender'], ['/clinic/doctor', '/reports', '/staff']],
  ['doctor', ['/clinic/doctor'], ['/clinic', '/clinic/ward', '/orders', '/pending']],
  ['waitress', ['/floor', '/kitchen'], ['/orders', '/pending', '/inventory/import']],
  ['chef', ['/kitchen', '/whatsapp-sender'], ['/orders', '/dashboard', '/housekeeping']],
  ['manager', ['/clinic/doctor', '/settings/*', '/inventory/import'], ['/branches']],
  ['owner', ['/branches'], ['/not-on-the-rail']],
])('lets the role %s open only its own pages by address', (role, opens, refused) => {
  expect([...opens, ...refused].filter((path) => canOpen(path, role))).toEqual(opens);
});
