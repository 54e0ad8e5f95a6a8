// A sale of five lines, saved and paid in cash, against bare statements that write the same rows.
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { getDb } from '../../src/main/database/store';
import { openShop } from '../../test/shop';
import { startTill } from '../../test/till';
import { fiveProducts, sell } from './goods';
import { compare, report } from './harness';

/**
 * Rings up the same sale through the till and through prepared statements on a copy of its
 * database, and compares the times. One sale is made before the copy, because it supplies the user
 * id and the outbox payload that the baseline reuses. The baseline commits twice per sale, once
 * for the order with its lines and once for the payment with its side effects. Afterwards the row
 * counts of both databases must agree, otherwise the bench throws instead of reporting.
 */
const till = await startTill();
const tokens = await openShop(till);
const products = await fiveProducts(till, tokens);
const { userId } = await sell(till, tokens.cashier, products);

// Copy the till's database so the baseline has the same tables, indexes and triggers.
const file = join(till.userData, 'bare.db');
// Taken after the first sale, so both databases start the timing with equal row counts.
await getDb().backup(file);
const bare = new Database(file);
bare.pragma('journal_mode = WAL');
// `synchronous` and `foreign_keys` belong to the connection, so the copied file doesn't bring them
// along. With FULL, the log is synced to disk at each commit, a cost that would be missing from
// the baseline under a laxer setting.
bare.pragma('synchronous = FULL');
bare.pragma('foreign_keys = ON');

/**
 * The amounts are those of five lines of 2 × 4.5 = 9: a subtotal of 45, plus 3.99 tax, is 48.99.
 * `paid` stays 0 until the payment's transaction.
 */
const order = bare.prepare(`INSERT INTO orders (id, order_no, business_type, mode, user_id, status,
    subtotal, discount, tax, tip, service_charge, total, paid, created_at, sync_state, branch_id)
  VALUES (?, ?, 'retail', 'retail', ?, 'tendering', 45, 0, 3.99, 0, 0, 48.99, 0, ?, 'pending', 'primary')`);
const line = bare.prepare(`INSERT INTO order_items (id, order_id, product_id, name, qty, unit_price,
    tax_rate, modifiers, discount, line_total, voided) VALUES (?, ?, ?, ?, 2, 4.5, 0, '[]', 0, 9, 0)`);
const payment = bare.prepare(`INSERT INTO payments (id, order_id, method, amount, tip, status,
    created_at, meta) VALUES (?, ?, 'cash', 50, 0, 'captured', ?, '{}')`);
/**
 * `paid` is copied from `total`, so the order records 48.99 while the payment row keeps the 50
 * handed over.
 */
const settled = bare.prepare(`UPDATE orders SET paid = total, status = 'paid', closed_at = ?,
    vendor_dirty = vendor_dirty + 1 WHERE id = ?`);
const taxRate = bare.prepare(
  'UPDATE order_items SET tax_rate = 9.75 WHERE order_id = ? AND tax_rate = 0',
);
const stock = bare.prepare(
  'UPDATE products SET stock_qty = stock_qty - 2, updated_at = ? WHERE id = ?',
);
const batch = bare.prepare('UPDATE stock_batches SET qty_left = qty_left - 2 WHERE product_id = ?');
const move = bare.prepare(`INSERT INTO inventory_moves (id, product_id, delta, reason, ref, user_id,
    created_at) VALUES (?, ?, -2, 'sale', ?, ?, ?)`);
const log = bare.prepare(`INSERT INTO audit_log (id, user_id, action, entity, entity_id, meta,
    created_at) VALUES (?, ?, 'order.tendered', 'order', ?, '{"method":"cash","amount":50}', ?)`);
const outbox = bare.prepare(`INSERT INTO sync_outbox (id, entity, entity_id, op, payload, attempts,
    created_at) VALUES (?, 'order', ?, 'upsert', ?, 0, ?)`);
/**
 * Reuses the JSON that the till queued for the first sale, so the baseline writes a payload of
 * realistic size without building one.
 */
const payload = bare.prepare('SELECT payload FROM sync_outbox').pluck().get();

/**
 * Incremented before use, so the first baseline order is `bare-2`.
 */
let running = 1;
const save = bare.transaction((id: string, orderNo: string) => {
  order.run(id, orderNo, userId, Date.now());
  for (const product of products) line.run(randomUUID(), id, product.id, product.name);
});
const pay = bare.transaction((id: string, orderNo: string) => {
  const now = Date.now();
  payment.run(randomUUID(), id, now);
  settled.run(now, id);
  taxRate.run(id);
  for (const product of products) {
    stock.run(now, product.id);
    batch.run(product.id);
    move.run(randomUUID(), product.id, orderNo, userId, now);
  }
  log.run(randomUUID(), userId, id, now);
  outbox.run(randomUUID(), id, payload, now);
});

const times = await compare(
  () => sell(till, tokens.cashier, products),
  () => {
    const id = randomUUID();
    const orderNo = `bare-${++running}`;
    // `immediate` takes the write lock when the transaction begins, not at its first write. Saving
    // and paying stay separate transactions, because merging them would spare the baseline a
    // commit.
    save.immediate(id, orderNo);
    pay.immediate(id, orderNo);
  },
  { rounds: 500 },
);

const TABLES = [
  'orders',
  'order_items',
  'payments',
  'inventory_moves',
  'stock_batches',
  'audit_log',
  'sync_outbox',
  'live_pending',
];
// The counts agree only if both sides made the same number of sales and wrote the same number of
// rows for them. A till that skipped one of the five lines would leave `order_items` short and
// fail here.
for (const table of TABLES) {
  const count = `SELECT count(*) FROM ${table}`;
  const [actual, baseline] = [getDb(), bare].map((db) => db.prepare(count).pluck().get());
  if (actual !== baseline)
    throw new Error(`The till wrote ${actual} ${table}, the baseline ${baseline}.`);
}
report({
  what: 'a sale of five lines, saved and paid in cash',
  ...times,
  unit: 'ms',
  against: 'bare SQLite, the same rows and commits',
  target: 1.5,
});
bare.close();
await till.stop();
