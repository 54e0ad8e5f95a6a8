// New and old databases reach the newest schema, and every shared change is captured.
import Database from 'better-sqlite3';
import { beforeEach, describe, expect, it } from 'vitest';
import { runMigrations } from '../store';
import { MIGRATIONS } from '.';
import { agreedCopies } from './m24-agreed-copies';
import { deletedBranches } from './m26-deleted-branches';
import { LIVE_TABLES, type LiveTable, rootFor } from './shared-tables';

/**
 * Runs the real migration list on in-memory databases and checks the resulting data, constraints
 * and triggers. Tests of older databases execute the first migrations by hand, set `user_version`
 * to the number applied, insert rows and let `runMigrations` do the rest. The other tests start
 * from an empty database at the newest version. Expected values mostly follow from the rows in
 * `SALES`, so changing a status or a link there changes what several tests must expect.
 */
let db: Database.Database;

beforeEach(() => {
  db = new Database(':memory:');
  // The setting belongs to the connection, so a new database needs it again. The cascade, refusal
  // and SET NULL checks below depend on it.
  db.pragma('foreign_keys = ON');
  // Vitest runs a function returned from `beforeEach` as the cleanup after the test.
  return () => db.close();
});

const rows = (text: string) => db.prepare(text).all();
/**
 * Gives the first column of the first row, or undefined if there is no row.
 */
const value = (text: string) => db.prepare(text).pluck().get();
/**
 * Rank 1 makes FTS5 compare the index with the rows of `products` as well as checking its own
 * structure. A mismatch throws, which fails the test.
 */
const checkSearch = () =>
  db.exec(`INSERT INTO products_fts(products_fts, rank) VALUES ('integrity-check', 1)`);
/**
 * Looks up matches through `products`, so an index entry left behind by a deleted product would
 * not show here. `checkSearch` catches that case.
 */
const search = (word: string) =>
  db
    .prepare(
      'SELECT id FROM products WHERE rowid IN (SELECT rowid FROM products_fts WHERE products_fts MATCH ?)',
    )
    .pluck()
    .all(word);

/**
 * Uses only columns of the first migration, so it can be inserted at any schema version. Parents
 * come before the rows that refer to them, because foreign keys are enforced. The paid, refunded
 * and open orders give the migrations both finished and unfinished records to tell apart.
 */
const SALES = `
INSERT INTO users (id, name, pin_hash, pin_salt, created_at) VALUES ('u1', 'Asha', 'h', 's', 1);
INSERT INTO customers (id, name, created_at) VALUES ('c1', 'Ravi', 1);
INSERT INTO categories (id, name) VALUES ('k1', 'Drinks');
INSERT INTO products (id, sku, name, category_id, created_at, updated_at)
  VALUES ('p1', 'TEA', 'Green tea', 'k1', 1, 1), ('p2', 'CUP', 'Blue cup', NULL, 1, 1);
INSERT INTO product_vectors (id, product_id, vector, dims, created_at) VALUES ('v1', 'p1', x'00', 1, 1);
INSERT INTO tables (id, code, name) VALUES ('t1', '1', 'Window');
INSERT INTO table_sessions (id, table_id, opened_at, server_id) VALUES ('s1', 't1', 1, 'u1');
INSERT INTO orders
  (id, order_no, business_type, mode, table_session_id, customer_id, user_id, status, created_at)
  VALUES ('o1', '1', 'cafe', 'dine_in', 's1', 'c1', 'u1', 'paid', 1),
    ('o2', '2', 'cafe', 'takeaway', NULL, NULL, 'u1', 'refunded', 1),
    ('o3', '3', 'cafe', 'takeaway', NULL, NULL, 'u1', 'open', 1);
INSERT INTO order_items (id, order_id, product_id, name) VALUES ('i1', 'o1', 'p1', 'Green tea');
INSERT INTO payments (id, order_id, method, amount, created_at) VALUES ('m1', 'o1', 'cash', 5, 1);
`;

describe('a database of the first version', () => {
  it('keeps its data through every migration and stays writable', () => {
    db.exec(MIGRATIONS[0] as string);
    // One migration has been applied, so `runMigrations` must continue with the second.
    db.pragma('user_version = 1');
    db.exec(SALES);
    // The table list is taken before migrating, so it holds the first version's tables only.
    const snapshots = rows(`SELECT name FROM sqlite_master WHERE type = 'table'`).map((row) => {
      const { name } = row as { name: string };
      return { name, before: rows(`SELECT * FROM ${name}`) };
    });

    runMigrations(db);

    expect(db.pragma('user_version', { simple: true })).toBe(MIGRATIONS.length);
    // `toMatchObject` accepts columns added later, but still requires the same number of rows, in
    // the same order, with the old values.
    for (const { name, before } of snapshots)
      expect(rows(`SELECT * FROM ${name}`)).toMatchObject(before);
    expect(db.pragma('foreign_key_check')).toEqual([]);
    // Paid and refunded sales are marked as unsent; the open order keeps the column's default of
    // 0.
    expect(rows('SELECT id, vendor_dirty FROM orders ORDER BY id')).toEqual([
      { id: 'o1', vendor_dirty: 1 },
      { id: 'o2', vendor_dirty: 1 },
      { id: 'o3', vendor_dirty: 0 },
    ]);
    // The order line and the payment have no entries of their own, because they travel with order
    // o1.
    expect(rows('SELECT entity, entity_id AS id, generation FROM live_pending')).toEqual(
      [
        ['customers', 'c1'],
        ['tables', 't1'],
        ['table_sessions', 's1'],
        ['orders', 'o1'],
        ['orders', 'o2'],
        ['orders', 'o3'],
      ].map(([entity, id]) => ({ entity, id, generation: 1 })),
    );

    // p1 was inserted before the index existed, so only the rebuild at the end of migration 2 can
    // make it searchable.
    expect(search('green')).toEqual(['p1']);
    db.exec(`
      UPDATE products SET name = 'Black tea' WHERE id = 'p1';
      DELETE FROM products WHERE id = 'p2';
      UPDATE orders SET status = 'paid' WHERE id = 'o3';
    `);
    expect([search('green'), search('black'), search('cup')]).toEqual([[], ['p1'], []]);
    checkSearch();
  });
});

it('copies the unfinished records that were agreed on before copies were kept', () => {
  // The index equals the number of migrations before this one: it is 24th, so 23 are run by hand
  // and `user_version` becomes 23.
  const version = MIGRATIONS.indexOf(agreedCopies);
  for (const migration of MIGRATIONS.slice(0, version)) db.exec(migration);
  db.pragma(`user_version = ${version}`);
  // The capture triggers already exist here, so `SALES` fills `live_pending` by itself. Its
  // records are then given a server revision, and only t1 keeps an unsent change.
  db.exec(`${SALES}
    INSERT INTO live_records SELECT entity, entity_id, 7 FROM live_pending;
    DELETE FROM live_pending WHERE entity_id <> 't1'`);
  runMigrations(db);
  const copied = rows('SELECT entity_id AS id FROM live_records WHERE agreed IS NOT NULL');
  // Orders o1 and o2 are finished, and t1 still has an unsent change, so these three get no copy.
  expect(copied).toEqual([{ id: 'c1' }, { id: 'o3' }, { id: 's1' }]);
  const agreed = value(`SELECT agreed FROM live_records WHERE entity_id = 's1'`);
  // The copy is keyed by table name and holds a list of rows. For a session it must match the full
  // row, including NULL columns.
  expect(JSON.parse(String(agreed))).toEqual({
    table_sessions: rows('SELECT * FROM table_sessions'),
  });
});

it('removes the batches of deleted branches, and the expiry dates that came from them', () => {
  const version = MIGRATIONS.indexOf(deletedBranches);
  for (const migration of MIGRATIONS.slice(0, version)) db.exec(migration);
  db.pragma(`user_version = ${version}`);
  // p1 has a batch in the deleted branch and one without a branch. The batch of p2 is in a branch
  // that still exists.
  db.exec(`${SALES}
    UPDATE products SET expiry_date = '2020-01-01';
    INSERT INTO staff_synced VALUES ('branch_deleted', 'north', 'sent');
    INSERT INTO stock_batches (id, product_id, branch_id, qty_in, qty_left, expiry_date, received_at)
      VALUES ('b1', 'p1', 'north', 3, 3, '2020-01-01', 1), ('b2', 'p1', NULL, 2, 2, '2090-01-01', 1),
        ('b3', 'p2', 'south', 1, 1, '2020-01-01', 1)`);
  runMigrations(db);
  // For p1 the earliest date left is that of b2. p2 has no batch in a deleted branch, so its date
  // stays, even though it is in the past.
  expect(rows('SELECT id, expiry_date FROM products ORDER BY id')).toEqual([
    { id: 'p1', expiry_date: '2090-01-01' },
    { id: 'p2', expiry_date: '2020-01-01' },
  ]);
  expect(rows('SELECT id FROM stock_batches')).toEqual([{ id: 'b2' }, { id: 'b3' }]);
});

describe('a new database', () => {
  beforeEach(() => {
    runMigrations(db);
    db.exec(SALES);
  });

  it('keeps the search index current for products without a barcode', () => {
    // Removing an FTS5 entry requires exactly the values that were indexed. A NULL barcode is
    // indexed as an empty text, so going from NULL to '890' and back tests both directions.
    db.exec(`
      UPDATE products SET barcode = '890', description = 'Loose leaves' WHERE id = 'p1';
      UPDATE products SET barcode = NULL WHERE id = 'p1';
    `);
    expect([search('890'), search('leaves')]).toEqual([[], ['p1']]);
    checkSearch();
  });

  it('cascades the deletion of an order, but refuses it while a kitchen ticket exists', () => {
    db.exec(`
      INSERT INTO invoice_outbox (order_id, recipient, created_at) VALUES ('o1', 'a@b.example', 1);
      INSERT INTO kitchen_tickets (order_id, state, content_hash, updated_at)
        VALUES ('o1', 'queued', 'h', 1);
    `);
    // The ticket's reference has no ON DELETE action, so it blocks the deletion. The failed
    // statement is undone as a whole, cascaded rows included.
    expect(() => db.exec(`DELETE FROM orders WHERE id = 'o1'`)).toThrow(/FOREIGN KEY/);
    db.exec(`DELETE FROM kitchen_tickets; DELETE FROM orders WHERE id = 'o1'`);
    // Only o1 has rows in these tables, so they must end up empty.
    for (const table of ['order_items', 'payments', 'invoice_outbox']) {
      expect(rows(`SELECT * FROM ${table}`)).toEqual([]);
    }
  });

  it('refuses a second branch whose name differs in case only', () => {
    const add = db.prepare('INSERT INTO branches (id, name, created_at) VALUES (?, ?, 1)');
    add.run('b1', 'Harbour');
    expect(() => add.run('b2', 'HARBOUR')).toThrow(/UNIQUE/);
  });
});

describe('change capture for live sync', () => {
  const clock = () => value('SELECT revision FROM live_clock') as number;
  const generation = (entity: string, id: string) =>
    db
      .prepare('SELECT generation FROM live_pending WHERE entity = ? AND entity_id = ?')
      .pluck()
      .get(entity, id);
  const orderRevision = () => value(`SELECT sync_revision FROM orders WHERE id = 'o1'`) as number;

  // No sample rows are added here, because the column test expects its own row to be the only one
  // in the table.
  beforeEach(() => runMigrations(db));

  // SQLite resolves a trigger's columns only when it fires, so every trigger must be fired.
  it.each(Object.keys(LIVE_TABLES) as LiveTable[])(
    'captures every synced column of %s',
    (table) => {
      // The row below has 'a' in its reference columns too, and no such parents exist.
      db.pragma('foreign_keys = OFF');
      const columns = db.pragma(`table_info(${table})`) as { name: string }[];
      const names = columns.map((column) => column.name);
      const { entity, key } = rootFor(table);
      const shared: readonly string[] = LIVE_TABLES[table];
      let expected = clock();

      // SQLite stores text in INTEGER and REAL columns as well, so one value fits them all.
      db.exec(`INSERT INTO ${table} (${names}) VALUES (${names.map(() => `'a'`)})`);
      expect(clock()).toBe(++expected);
      expect(generation(entity, 'a')).toBe(expected);
      for (const name of names) {
        const change = db.prepare(`UPDATE ${table} SET ${name} = ?`);
        // The first write changes the value and the second repeats it, so a synced column must
        // raise the clock once, not twice. With two synced columns and a clock at 1, the insert
        // gives 2, the updates 3 and 4, and the delete 5.
        for (const next of ['b', 'b']) change.run(next);
        if (shared.includes(name)) expected++;
        expect(clock(), name).toBe(expected);
      }
      // The loop has changed the key column too, so the deletion must be queued under 'b'.
      expect(value(`SELECT ${key} FROM ${table}`)).toBe('b');
      db.exec(`DELETE FROM ${table}`);
      expect(clock()).toBe(++expected);
      expect(generation(entity, 'b')).toBe(expected);
    },
  );

  it('leaves out only the columns that are meant to stay on their till', () => {
    const columns = Object.entries(LIVE_TABLES).flatMap(
      ([table, shared]: [string, readonly string[]]) =>
        (db.pragma(`table_info(${table})`) as { name: string }[])
          .filter(({ name }) => !shared.includes(name))
          .map(({ name }) => `${table}.${name}`),
    );
    // The whole list is compared, so a new column on a synced table fails here until it is added
    // to `LIVE_TABLES` or to this list.
    expect(columns).toEqual([
      'orders.sync_state',
      'orders.vendor_dirty',
      'orders.sync_revision',
      'orders.sync_base_revision',
      'orders.discount_given',
      'orders.discount_on',
      'orders.dropped_charges',
      'order_items.warranty',
      'order_items.discount_given',
      'order_items.discount_on',
    ]);
  });

  it("bumps an order's revision for its lines, payments, ticket and cover, unless suppressed", () => {
    db.exec(SALES);
    // o1 is already pending from `SALES`, so the INSERT OR IGNORE also meets an existing
    // `live_pending` row. Deleting the sessions reaches the order through ON DELETE SET NULL on
    // `table_session_id`.
    const changes = [
      `INSERT OR IGNORE INTO order_items (id, order_id, name) VALUES ('i2', 'o1', 'Cup')`,
      `UPDATE payments SET reference = 'r'`,
      `INSERT INTO kitchen_tickets (order_id, state, content_hash, updated_at)
        VALUES ('o1', 'queued', 'h', 1)`,
      'DELETE FROM kitchen_tickets',
      `UPDATE orders SET note = 'No sugar' WHERE id = 'o1'`,
      `UPDATE orders SET note = NULL WHERE id = 'o1'`,
      `DELETE FROM table_sessions`,
    ];
    for (const change of changes) {
      const before = { clock: clock(), order: orderRevision() };
      db.exec(change);
      // The clock may rise by more than one: deleting the session captures both the session and
      // the order. The order's own revision must still rise by exactly one.
      expect(clock(), change).toBeGreaterThan(before.clock);
      expect(generation('orders', 'o1'), change).toBeGreaterThan(before.clock);
      expect(orderRevision(), change).toBe(before.order + 1);
    }

    const pending = rows('SELECT * FROM live_pending');
    const before = { clock: clock(), order: orderRevision() };
    // These statements would normally be captured. With `suppress` set, they must change the data
    // without moving the clock, the order's revision or the pending list.
    db.exec(`
      UPDATE live_clock SET suppress = 1;
      INSERT INTO order_items (id, order_id, name) VALUES ('i3', 'o1', 'Cup');
      UPDATE orders SET note = 'From another till';
      DELETE FROM payments;
    `);
    expect({ clock: clock(), order: orderRevision() }).toEqual(before);
    expect(rows('SELECT * FROM live_pending')).toEqual(pending);
  });
});
