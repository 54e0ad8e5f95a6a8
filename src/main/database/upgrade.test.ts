/*
 * Writes a database as the first migration leaves it into a temporary folder, then starts a till
 * on that folder and works with it through its routes. The file must be written before the till
 * starts, or there would be nothing to upgrade. The open bill from the old file and a newly saved
 * order are both paid, and the final stock shows that both sales were counted.
 */
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { expect, it } from 'vitest';
import { signIn } from '../../../test/shop';
import { startTill } from '../../../test/till';
import { hashSecret } from '../services/core/credentials';
import { MIGRATIONS } from './migrations';
import { getDb } from './store';

/** Creates a version 1 database with one user, one product and an open bill. */
function createVersion1Database(userData: string): void {
  mkdirSync(join(userData, 'data'));
  const db = new Database(join(userData, 'data', 'orvane-pos.db'));
  db.exec(MIGRATIONS[0] as string);
  // The version counts the migrations already applied, so 1 leaves those after the first to run
  // when the till opens the file.
  db.pragma('user_version = 1');
  const { hash, salt } = hashSecret('1234');
  db.prepare(
    `INSERT INTO users (id, name, role, pin_hash, pin_salt, created_at)
     VALUES ('u', 'Old Hand', 'admin', ?, ?, 1)`,
  ).run(hash, salt);
  db.exec(`
    INSERT INTO products (id, sku, name, price, stock_qty, created_at, updated_at)
    VALUES ('tea', 'OLD-1', 'Tea', 5, 10, 1, 1);
    INSERT INTO orders (id, order_no, business_type, mode, user_id, total, created_at)
    VALUES ('bill', '200101-0001', 'retail', 'retail', 'u', 5, 1);
    INSERT INTO order_items (id, order_id, product_id, name, qty, unit_price, line_total)
    VALUES ('line', 'bill', 'tea', 'Tea', 1, 5, 5);`);
  db.close();
}

it('upgrades a version 1 database, pays its open bill and makes a new sale', async () => {
  const userData = mkdtempSync(join(tmpdir(), 'first-version-'));
  createVersion1Database(userData);
  const till = await startTill({ userData });
  try {
    expect(getDb().pragma('user_version', { simple: true })).toBe(MIGRATIONS.length);
    const token = await signIn(till, '1234');
    const pay = (orderId: string) =>
      till.ask('orders:tender', { orderId, method: 'cash', amount: 50 }, token);
    // The bill totals 5 and 50 is handed over, so 45 comes back.
    expect(await pay('bill')).toMatchObject({ fullyPaid: true, change: 45 });
    const line = { productId: 'tea', name: 'Tea', qty: 2, unitPrice: 5 };
    const ticket = { businessType: 'retail', mode: 'retail' } as const;
    const order = await till.ask('orders:save', { ...ticket, lines: [line] }, token);
    expect(await pay(order.id)).toMatchObject({ fullyPaid: true });
    // Stock began at 10; the old bill takes 1 and the new order 2, which leaves 7.
    expect(await till.ask('catalog:product', { id: 'tea' }, token)).toMatchObject({ stockQty: 7 });
  } finally {
    // The till must let go of its files before their folder is deleted.
    await till.stop();
    rmSync(userData, { recursive: true });
  }
});
