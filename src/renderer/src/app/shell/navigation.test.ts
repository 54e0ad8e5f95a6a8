import type { BusinessType } from '@shared/business';
import type { Role } from '@shared/roles';
import { expect, it } from 'vitest';
import { activeRow, visibleRows } from './navigation';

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
