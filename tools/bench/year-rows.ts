// The rows of the benchmark's year, generated in SQL: inserting them one by one would take minutes.
// Everything derives from row numbers, so only the dates differ between two builds.
import type Database from 'better-sqlite3';

/**
 * Builds a year of trade as SQL text and runs it in one transaction. `masterData` creates the
 * catalogue along with temporary staff and goods tables, `plan` derives the sales, their lines and
 * their bills from these, and `SALES` copies the bills into the real tables. The parts must
 * therefore run in that order on one connection. Ids are computed from row numbers, so related
 * rows can name each other without a look-up. Temporary tables last as long as the connection, so
 * a second run on the same one would fail.
 */
const ORDER_COUNT = 200_000;
/**
 * Lines multiply a pick below this count by two picks below 1,000 and divide by 1,000,000. The
 * highest result is 19,999 × 999 × 999 / 1,000,000 = 19,959, so a line can't point past the last
 * product.
 */
const PRODUCT_COUNT = 20_000;
const MEMBER_COUNT = 2_000;
/**
 * An order's table is its number modulo this count. The six open covers, orders 199,988 to 199,998
 * in steps of two, fall on tables 20, 22, 0, 2, 4 and 6, so no table has two of them.
 */
const TABLE_COUNT = 24;
/** The newest orders are unpaid: half are parked, half belong to open covers. */
const OPEN_COUNT = 12;
/**
 * Applied after the discount and before the tip. A subtotal of 20 with 2 off is taxed on 18, which
 * gives 1.60 and a total of 19.60 without a tip.
 */
const TAX_RATE = 0.08875;

const HOUR_MS = 60 * 60 * 1000;
const DAY_MS = 24 * HOUR_MS;
/**
 * 200,000 / 365 rounds up to 548, so the orders fit into a year with some slots to spare.
 */
const ORDERS_PER_DAY = Math.ceil(ORDER_COUNT / 365);
const OPENS_AT_MS = 8 * HOUR_MS;
/**
 * 12 hours / 548 is 78,832 ms. The last slot of a day starts 547 intervals after opening, still
 * within the 12 hours.
 */
const ORDER_INTERVAL_MS = Math.floor((12 * HOUR_MS) / ORDERS_PER_DAY);

/** A subquery with the column `i`, from 0 to count - 1. */
const numbers = (count: number) =>
  `(WITH RECURSIVE n(i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM n WHERE i < ${count - 1})
    SELECT i FROM n)`;

/** A repeatable pseudo-random integer below `limit`. Different salts give unrelated values. */
function pick(n: string, salt: number, limit: number | string): string {
  // Row numbers stay below 1,000,000, under this modulus, so no two rows of a table share a mixed
  // value for the same salt.
  const mixed = `(((${n}) * 48271 + ${salt * 7919}) % 1000003)`;
  // SQLite evaluates `*` and `%` from left to right. For n = 0, salt 1 and limit 10, the mixed
  // value 7919 squared leaves 711,615, tripled it leaves 134,879, and the result is 9. The
  // reduction after each product keeps the numbers well within 64 bits.
  return `(${mixed} * ${mixed} % 999983 * ${salt * 2 + 1} % 999983 % ${limit})`;
}

/** Shaped and scattered like a real UUID: sequential ids would make joins unrealistically fast. */
const uuid = (n: string, kind: number) =>
  `printf('%08x-0000-4000-800${kind}-%012x', (${n}) * 2654435761 % 4294967296, ${n})`;

/**
 * Rowids in `staff` run from 1 without gaps, hence the 1 added to a pick that starts at 0. Without
 * staff the modulo by zero yields NULL, and the sales would have no user.
 */
const staffId = (n: string) =>
  `(SELECT id FROM staff WHERE rowid = 1 + ${pick(n, 1, '(SELECT count(*) FROM staff)')})`;

/**
 * `since` must lie before the first sale, as it dates the products and customers. Prices run from
 * 0.50 to 20.25 in steps of 0.25, and every tenth product has no dealer.
 */
const masterData = (since: number) => `
  CREATE TEMP TABLE staff AS SELECT id FROM users ORDER BY name;

  INSERT INTO categories (id, name, sort) SELECT 'c' || i, 'Category ' || i, i FROM ${numbers(20)};

  CREATE TEMP TABLE goods (n INTEGER PRIMARY KEY, id, name, price);
  INSERT INTO goods SELECT i, ${uuid('i', 0)}, 'Product ' || i, 0.5 + ${pick('i', 2, 80)} * 0.25
    FROM ${numbers(PRODUCT_COUNT)};
  INSERT INTO products (id, sku, barcode, name, category_id, price, cost, stock_qty, low_stock,
      dealer, created_at, updated_at)
    SELECT id, 'SKU-' || n, printf('40%010d', n * 7919), name, 'c' || (n % 20), price,
      round(price * 0.6, 2), ${pick('n', 3, 400)}, 5,
      iif(n % 10 = 0, NULL, 'Dealer ' || ${pick('n', 4, 30)}), ${since}, ${since} FROM goods;

  INSERT INTO customers (id, name, phone, created_at)
    SELECT 'm' || i, 'Member ' || i, printf('077%07d', i * 4999), ${since}
    FROM ${numbers(MEMBER_COUNT)};

  INSERT INTO tables (id, code, name, seats, sort)
    SELECT 't' || i, printf('T%02d', i + 1), 'Table ' || (i + 1), 4, i FROM ${numbers(TABLE_COUNT)};`;

/** `slot` numbers the times of day that orders are made at; 0 is today's opening time. */
const plan = (midnight: number, firstSlot: number) => `
  CREATE TEMP TABLE sale (n INTEGER PRIMARY KEY, id, at, running, user_id, status, method, member,
    table_no);
  INSERT INTO sale
    SELECT i, ${uuid('i', 1)},
      ${midnight + OPENS_AT_MS} + (slot - running) / ${ORDERS_PER_DAY} * ${DAY_MS}
        + running * ${ORDER_INTERVAL_MS},
      running + 1, ${staffId('i')},
      CASE WHEN is_open THEN iif(i % 2, 'held', 'open') WHEN outcome < 20 THEN 'void'
        WHEN outcome < 30 THEN 'refunded' WHEN outcome < 32 THEN 'credit' ELSE 'paid' END,
      CASE WHEN method < 45 THEN 'cash' WHEN method < 85 THEN 'card' WHEN method < 97 THEN 'upi'
        ELSE 'paypal' END,
      iif(${pick('i', 5, 5)} = 0 OR outcome IN (30, 31), ${pick('i', 6, MEMBER_COUNT)}, NULL),
      iif(iif(is_open, i % 2 = 0, ${pick('i', 7, 3)} = 0), i % ${TABLE_COUNT}, NULL)
    FROM (SELECT i, i + ${firstSlot} AS slot,
        (i + ${firstSlot} + ${366 * ORDERS_PER_DAY}) % ${ORDERS_PER_DAY} AS running,
        i >= ${ORDER_COUNT - OPEN_COUNT} AS is_open,
        ${pick('i', 8, 1000)} AS outcome, ${pick('i', 9, 100)} AS method
      FROM ${numbers(ORDER_COUNT)});

  -- One to five lines per order. Multiplying two picks makes low product numbers the best sellers.
  CREATE TEMP TABLE line (n INTEGER PRIMARY KEY, sale_n, goods_n, qty);
  INSERT INTO line
    SELECT i, i / 5,
      ${pick('i', 10, PRODUCT_COUNT)} * ${pick('i', 11, 1000)} * ${pick('i', 12, 1000)} / 1000000,
      max(1, ${pick('i', 13, 8)} - 4)
    FROM ${numbers(ORDER_COUNT * 5)} WHERE i % 5 <= ${pick('i / 5', 14, 5)};

  CREATE TEMP TABLE bill AS
    SELECT *, round(subtotal - discount + tax + tip, 2) AS total,
      substr(strftime('%Y%m%d-', at / 1000, 'unixepoch', 'localtime'), 3)
        || printf('%04d', running) AS order_no,
      status IN ('paid', 'refunded') AS is_paid
    FROM (SELECT *, round((subtotal - discount) * ${TAX_RATE}, 2) AS tax
      FROM (SELECT sale.*, subtotal,
          iif(${pick('sale.n', 15, 12)} = 0, round(subtotal * 0.1, 2), 0) AS discount,
          iif(table_no IS NOT NULL AND method = 'card', round(subtotal * 0.15, 2), 0) AS tip
        FROM (SELECT sale_n, sum(qty * price) AS subtotal
            FROM line JOIN goods ON goods.n = goods_n GROUP BY sale_n)
          JOIN sale ON sale.n = sale_n));
  CREATE UNIQUE INDEX temp.bill_n ON bill (n);`;

/**
 * CROSS JOIN makes SQLite scan the lines and look up bill and goods for each. `bill` gets its
 * unique index for this look-up, since a table created from a SELECT has no key.
 */
const LINES = 'line CROSS JOIN bill ON bill.n = sale_n CROSS JOIN goods ON goods.n = goods_n';

/**
 * Sessions come before the orders that refer to them, and both compute the same id from `n`.
 * Joining text to a NULL `member` gives NULL, so sales without a member get no customer. Cash is
 * rounded up to a multiple of 5: a total of 12.30 is recorded as 15, which leaves 2.70 change. A
 * refund adds a second, negative payment and keeps the first.
 */
const SALES = `
  INSERT INTO table_sessions (id, table_id, opened_at, closed_at, guests, server_id, status)
    SELECT ${uuid('n', 2)}, 't' || table_no, at, iif(status = 'open', NULL, at), 1 + n % 4, user_id,
      iif(status = 'open', 'open', 'closed')
    FROM bill WHERE table_no IS NOT NULL;
  UPDATE tables SET status = 'occupied'
    WHERE id IN (SELECT table_id FROM table_sessions WHERE status = 'open');

  INSERT INTO orders (id, order_no, business_type, mode, table_session_id, customer_id,
      customer_name, user_id, status, subtotal, discount, tax, tip, total, paid, created_at,
      closed_at, credited_at, credit_due_at, sync_state, branch_id)
    SELECT id, order_no, 'retail', iif(table_no IS NULL, 'retail', 'dine_in'),
      iif(table_no IS NULL, NULL, ${uuid('n', 2)}), 'm' || member, 'Member ' || member, user_id,
      status, subtotal, discount, tax, tip, total, iif(is_paid, total, 0), at,
      iif(is_paid OR status = 'void', at, NULL), iif(status = 'credit', at, NULL),
      iif(status = 'credit', at + ${14 * DAY_MS}, NULL), 'synced', 'primary'
    FROM bill;

  INSERT INTO order_items (id, order_id, product_id, name, qty, unit_price, line_total)
    SELECT ${uuid('line.n', 3)}, bill.id, goods.id, name, qty, price, qty * price FROM ${LINES};

  -- Cash is recorded as handed over, change included.
  INSERT INTO payments (id, order_id, method, amount, tip, created_at)
    SELECT ${uuid('n', 4)}, id, method, iif(method = 'cash', ceil(total / 5) * 5, total), tip, at
    FROM bill WHERE is_paid;
  INSERT INTO payments (id, order_id, method, amount, reference, status, created_at, meta)
    SELECT ${uuid('n', 5)}, id, method, -total, 'Faulty', 'refunded', at + 1,
      '{"reason":"Faulty","restock":false}'
    FROM bill WHERE status = 'refunded';

  INSERT INTO audit_log (id, user_id, action, entity, entity_id, meta, created_at)
    SELECT ${uuid('n', 6)}, user_id,
      CASE status WHEN 'void' THEN 'order.voided' WHEN 'refunded' THEN 'order.refunded'
        WHEN 'credit' THEN 'order.put_on_credit' ELSE 'order.tendered' END,
      'order', id, json_object('method', method, 'amount', total), at
    FROM bill WHERE status NOT IN ('open', 'held');

  INSERT INTO inventory_moves (id, product_id, delta, reason, ref, user_id, created_at, synced_at)
    SELECT ${uuid('line.n', 7)}, goods.id, -qty, 'sale', order_no, user_id, at, at
    FROM ${LINES} WHERE is_paid OR status = 'credit';
  INSERT INTO inventory_moves (id, product_id, delta, reason, user_id, created_at, synced_at)
    SELECT ${uuid('line.n', 8)}, goods.id, iif(line.n % 700, 48, -1),
      iif(line.n % 700, 'delivery', 'waste'), user_id, at - 1, at
    FROM ${LINES} WHERE line.n % 50 = 0;`;

/** Fills a business that has staff but no sales. The year runs up to the present hour. */
export function insertYear(db: Database.Database): void {
  const midnight = new Date().setHours(0, 0, 0, 0);
  // Full intervals since opening. The value is negative before opening and exceeds a day's slots
  // late in the evening, so the next line clamps it.
  const slotsToday = Math.floor((Date.now() - midnight - OPENS_AT_MS) / ORDER_INTERVAL_MS);
  // Places the newest order in the last slot that has passed. At noon 182 intervals are over, so
  // the first slot is -199,818 and the last order gets slot 181, at about 11:57. Before opening,
  // the last order gets slot -1, the final slot of the previous day.
  const firstSlot = Math.max(0, Math.min(slotsToday, ORDERS_PER_DAY)) - ORDER_COUNT;
  // A negative size is in KiB, so this allows about 500 MB of cache while the rows and indexes are
  // built.
  db.pragma('cache_size = -500000');
  // One transaction spares a commit per statement. If a step fails, the dropped indexes and the
  // `suppress` flag are rolled back together with the rows.
  db.transaction(() => {
    // Keeps these rows out of the live-sync queue.
    db.exec('UPDATE live_clock SET suppress = 1');
    // Building an index once is much faster than updating it for every row.
    const indexes = db
      .prepare<[], { name: string; sql: string }>(
        `SELECT name, sql FROM sqlite_master WHERE type = 'index' AND sql IS NOT NULL
           AND tbl_name IN ('orders', 'order_items', 'payments', 'inventory_moves')`,
      )
      .all();
    // Indexes behind PRIMARY KEY and UNIQUE constraints have no SQL in the schema table, so the
    // query skips them, and SQLite wouldn't allow dropping them. The list is fetched in full
    // first, because the schema can't be changed while a query on it is still open.
    for (const { name } of indexes) db.exec(`DROP INDEX ${name}`);
    // The catalogue is dated 366 days back, a day before the earliest possible sale.
    db.exec(masterData(midnight - 366 * DAY_MS) + plan(midnight, firstSlot) + SALES);
    // Recreates the indexes from their saved SQL, so the schema ends up as it was before.
    for (const { sql } of indexes) db.exec(sql);
    // Must follow the last insert, and lets rows written from now on be queued again.
    db.exec('UPDATE live_clock SET suppress = 0');
  })();
}
