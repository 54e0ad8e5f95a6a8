import { expect, it } from 'vitest';
import { hasRole } from './roles';

it.each([
  ['owner', 'admin', true],
  ['manager', 'manager', true],
  ['manager', 'admin', false],
  ['chef', 'cashier', true],
  ['cashier', 'doctor', true],
  ['nurse', 'manager', false],
  // An unknown role on either side fails the check.
  ['janitor', 'cashier', false],
  ['owner', 'janitor', false],
  ['constructor', 'constructor', false],
  ['owner', 'toString', false],
  [null, 'cashier', false],
])('checks the role %s against the minimum %s: %s', (role, minRole, passes) => {
  expect(hasRole(role, minRole)).toBe(passes);
});
