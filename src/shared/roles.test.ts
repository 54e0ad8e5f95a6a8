import { expect, it } from 'vitest';
import { hasRole } from './roles';

it.each([
  ['owner', 'admin', true],
  ['manager', 'manager', true],
  ['manager', 'admin', false],
  ['chef', 'cashier', true],
  ['cashier', 'doctor', true],
  ['nurse', 'manager', false],
  // Names outside the table pass nothing and are passed by nobody.
  ['janitor', 'cashier', false],
  ['owner', 'janitor', false],
  ['constructor', 'constructor', false],
  ['owner', 'toString', false],
  [null, 'cashier', false],
])('%s asked for %s: %s', (role, lowest, passes) => {
  expect(hasRole(role, lowest)).toBe(passes);
});
