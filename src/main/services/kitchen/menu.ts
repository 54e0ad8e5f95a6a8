// What the kitchen can make at the active branch, and how long each dish takes.
import type { User } from '@shared/routes/staff';
import { sql, transaction } from '../../database/sql';
import { NOT_CUSTOM_PRICE } from '../catalogue/products';
import { currentBranch } from '../core/active-branch';
import { audit } from '../core/audit';
import { emitSignal } from '../core/signals';
import { assertInTeam } from './access';

const MAX_PREP_MINUTES = 600;

export const isSwitchedOff = (productId: string | null): boolean =>
  sql('SELECT 1 FROM menu_availability WHERE product_id = ? AND branch_id = ?').get(
    productId,
    currentBranch(),
  ) !== undefined;

export const getPrepMinutes = (productId: string | null): number | null =>
  sql<{ minutes: number }>(
    'SELECT minutes FROM menu_prep WHERE product_id = ? AND branch_id = ?',
  ).get(productId, currentBranch())?.minutes ?? null;

/** Skips the custom-price product: it isn't on the menu, so nobody could switch it back on. */
export function switchOff(productId: string, userId: string): void {
  sql(
    `INSERT INTO menu_availability (product_id, branch_id, user_id, at)
     SELECT id, ?, ?, ? FROM products p WHERE id = ? AND ${NOT_CUSTOM_PRICE}
     ON CONFLICT (product_id, branch_id) DO NOTHING`,
  ).run(currentBranch(), userId, Date.now(), productId);
}

function assertOnMenu(productId: string): void {
  if (sql('SELECT 1 FROM products WHERE id = ?').get(productId ?? null)) return;
  throw new Error('That menu item no longer exists.');
}

export function setAvailable(productId: string, available: boolean, user: User): void {
  assertInTeam(user, 'kitchen', 'Only kitchen staff can change what is available.');
  const branch = currentBranch();
  transaction(() => {
    assertOnMenu(productId);
    if (available) {
      sql('DELETE FROM menu_availability WHERE product_id = ? AND branch_id = ?').run(
        productId,
        branch,
      );
    } else switchOff(productId, user.id);
    const action = available ? 'menu.available' : 'menu.unavailable';
    audit(user.id, action, 'product', productId, { branch });
    emitSignal('menu:changed', null);
  });
}

function readMinutes(value: unknown): number | null {
  if (value === undefined || value === null || value === '') return null;
  const minutes = Math.round(Number(value));
  if (minutes >= 1 && minutes <= MAX_PREP_MINUTES) return minutes;
  throw new Error('Enter a cooking time from 1 to 600 minutes.');
}

/** Returns the stored minutes. An empty value clears the cooking time. */
export function setPrepTime(productId: string, value: unknown, user: User): number | null {
  assertInTeam(user, 'kitchen', 'Only kitchen staff can set cooking times.');
  const branch = currentBranch();
  return transaction(() => {
    assertOnMenu(productId);
    const minutes = readMinutes(value);
    if (minutes === null) {
      sql('DELETE FROM menu_prep WHERE product_id = ? AND branch_id = ?').run(productId, branch);
    } else {
      sql(
        `INSERT INTO menu_prep (product_id, branch_id, minutes, user_id, at) VALUES (?, ?, ?, ?, ?)
         ON CONFLICT (product_id, branch_id) DO UPDATE
         SET minutes = excluded.minutes, user_id = excluded.user_id, at = excluded.at`,
      ).run(productId, branch, minutes, user.id, Date.now());
    }
    audit(user.id, 'menu.prep_time', 'product', productId, { minutes, branch });
    emitSignal('menu:changed', null);
    return minutes;
  });
}
