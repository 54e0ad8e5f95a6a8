// A shop after its first year: 200,000 sales in the database of a till that its staff sign in to.
import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { MIGRATIONS } from '../../src/main/database/migrations';
import { backupDir, getDb } from '../../src/main/database/store';
import { appDir } from '../../src/main/platform/app';
import { ASHA, openBusiness, startVendor } from '../../test/online';
import { startTill, type TestTill } from '../../test/till';

const ORDERS = 200_000;
const LINES = 3;
const PRODUCTS = 2_000;

/** One statement each: row by row this would take minutes. */
function fill(): void {
  const db = getDb();
  const since = Date.now() - 365 * 24 * 60 * 60 * 1000;
  const step = Math.floor((Date.now() - since) / ORDERS);
  const numbers = (most: number) =>
    `WITH RECURSIVE n(i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM n WHERE i < ${most - 1})`;
  const [{ id: userId }] = db.prepare('SELECT id FROM users').all() as [{ id: string }];
  const at = `${since} + i * ${step}`;
  db.transaction(() => {
    // These rows count as known to the business's other tills.
    db.exec('UPDATE live_clock SET suppress = 1');
    db.exec(`
      ${numbers(PRODUCTS)} INSERT INTO products (id, sku, name, price, stock_qty, created_at, updated_at)
        SELECT 'p' || i, 'SKU-' || i, 'Product ' || i, 4.5, 1000, ${since}, ${since} FROM n;
      ${numbers(ORDERS)} INSERT INTO orders (id, order_no, business_type, mode, user_id, status, subtotal,
          discount, tax, tip, service_charge, total, paid, created_at, closed_at, sync_state, branch_id)
        SELECT 'o' || i, substr(strftime('%Y%m%d-', (${at}) / 1000, 'unixepoch'), 3) || printf('%06d', i), 'retail',
          'retail', '${userId}', 'paid', 13.5, 0, 1.2, 0, 0, 14.7, 14.7, ${at}, ${at}, 'synced', 'primary'
        FROM n;
      ${numbers(ORDERS * LINES)} INSERT INTO order_items (id, order_id, product_id, name, qty, unit_price,
          tax_rate, modifiers, discount, line_total, voided)
        SELECT 'l' || i, 'o' || (i / ${LINES}), 'p' || (i % ${PRODUCTS}), 'Product ' || (i % ${PRODUCTS}), 1, 4.5,
          0, '[]', 0, 4.5, 0 FROM n;
      ${numbers(ORDERS)} INSERT INTO payments (id, order_id, method, amount, tip, status, created_at, meta)
        SELECT 'm' || i, 'o' || i, 'cash', 14.7, 0, 'captured', ${at}, '{}' FROM n;
      ${numbers(ORDERS)} INSERT INTO audit_log (id, user_id, action, entity, entity_id, meta, created_at)
        SELECT 'a' || i, '${userId}', 'order.tendered', 'order', 'o' || i, '{}', ${at} FROM n;`);
    db.exec('UPDATE live_clock SET suppress = 0');
  })();
}

async function prepare(till: TestTill): Promise<void> {
  await till.ask('account:signup', ASHA);
  const { token } = await openBusiness(till, 'Corner Pantry', 'retail');
  for (const [name, pin] of [
    ['Sam Silva', '1001'],
    ['Ella Brown', '1002'],
  ] as const) {
    await till.ask('staff:create', { name, pin, role: 'cashier' }, token);
  }
  fill();
}

/** The user-data folder of this shop, made once and kept until the database's shape changes. */
export async function yearOfSales(): Promise<string> {
  const folder = join(appDir, '.till', `bench-year-${MIGRATIONS.length}`);
  const whole = join(folder, 'whole');
  if (existsSync(whole)) return folder;
  console.error('Writing a year of sales, once …');
  rmSync(folder, { recursive: true, force: true });
  mkdirSync(folder, { recursive: true });
  const server = await startVendor();
  const till = await startTill({ userData: folder });
  let backups = '';
  try {
    await prepare(till);
    backups = backupDir();
  } finally {
    await till.stop();
    await server.stop();
  }
  // The copy that a till makes at its end would double what this takes of the disk.
  rmSync(backups, { recursive: true, force: true });
  writeFileSync(whole, '');
  return folder;
}
