// Product look-ups among 20,000, against minimal SQL that returns the same rows.

import type { Product, ProductQuery } from '@shared/routes/catalog';
import { getDb } from '../../src/main/database/store';
import { openShop } from '../../test/shop';
import { startTill } from '../../test/till';
import { compare, report } from './harness';

/**
 * Fills the catalogue with generated products, then times three kinds of look-up through the till
 * against prepared SQL on the same database. Each entry in `LOOKUPS` pairs a till request with its
 * baseline. The loop at the end first checks that both return the same ids in the same order, and
 * only then times them.
 */
const till = await startTill();
const { cashier } = await openShop(till);
const db = getDb();
// 7919 shares no factor with 20,000, so each name number occurs once but out of insertion order:
// row 1 is Product 7919 and row 3 is Product 3757.
db.exec(`
  WITH RECURSIVE n(i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM n WHERE i < 19999)
  INSERT INTO products (id, sku, barcode, name, price, cost, stock_qty, created_at, updated_at)
    SELECT 'p' || i, 'SKU-' || i, printf('40%010d', i * 7919), 'Product ' || (i * 7919 % 20000),
      4.5, 2, 100, 0, 0 FROM n`);

// Every column that a `Product` needs, read as raw array rows.
const COLUMNS = `id, sku, barcode, name, description, category_id, price, cost, tax_rate,
  tax_inclusive, material, recipe, jewel, unit, stock_qty, low_stock, track_stock, image_path,
  business_type, modifier_group_ids, active, created_at, updated_at, shelf_rack, shelf_row, shelf_col,
  expiry_date, dealer, warranty_kind, warranty_qty, warranty_unit, branch_id`;
/**
 * `raw` returns arrays instead of objects. `id` must remain the first column, as the comparison of
 * both sides reads it by position.
 */
const lean = (rest: string) => db.prepare(`SELECT ${COLUMNS} FROM products ${rest}`).raw();

/** The dispatcher re-reads the user on every request, so the baseline does too. */
const userId = db.prepare(`SELECT id FROM users WHERE name = 'Sam'`).pluck().get();
const account = db.prepare('SELECT * FROM users WHERE id = ?').bind(userId);

const ON_SALE = 'active = 1 AND material = 0';
const page = lean(`WHERE ${ON_SALE} ORDER BY name LIMIT 300`);
const total = db
  .prepare(
    `SELECT count(*) FROM products WHERE ${ON_SALE} AND business_type IN ('retail', 'both')
       AND (branch_id IS NULL OR branch_id = 'primary')`,
  )
  .pluck();
const byBarcode = lean(`WHERE barcode = ? AND ${ON_SALE}`);
/**
 * The plus before `name` keeps SQLite from walking a name index to get the order, so it filters
 * first and sorts the few matches.
 */
const search = lean(
  `WHERE (name LIKE @like OR sku LIKE @like OR barcode = @term OR dealer LIKE @like
     OR shelf_rack = @term COLLATE NOCASE) AND ${ON_SALE} ORDER BY +name LIMIT 300`,
);
/**
 * The code of row 10: 10 × 7919 = 79190, padded to ten digits after the prefix 40.
 */
const barcode = '400000079190';

/**
 * `query` is spread last, so a look-up can override the default limit or business type.
 */
const products = async (query: ProductQuery) =>
  (await till.ask('catalog:products', { businessType: 'retail', limit: 300, ...query }, cashier))
    .items;

interface Lookup {
  what: string;
  till: () => Promise<Product[]>;
  baseline: () => unknown[];
  rounds: number;
}

const LOOKUPS: Lookup[] = [
  {
    what: 'a search',
    // Among the generated names this matches Product 1234 and Product 12340 to 12349, eleven rows.
    till: () => products({ search: 'duct 1234' }),
    baseline: () => search.all({ term: 'duct 1234', like: '%duct 1234%' }),
    rounds: 100,
  },
  {
    what: 'a barcode look-up',
    till: async () => {
      const found = await till.ask('catalog:byBarcode', { code: barcode }, cashier);
      // A miss becomes an empty list, which the check before the timing rejects.
      return found ? [found] : [];
    },
    baseline: () => byBarcode.all(barcode),
    rounds: 3000,
  },
  {
    what: 'the first page',
    till: () => products({}),
    baseline: () => {
      total.get();
      return page.all();
    },
    rounds: 300,
  },
];

for (const { what, till: viaTill, baseline, rounds } of LOOKUPS) {
  const ids = (await viaTill()).map(({ id }) => id).join();
  // An empty result is refused as well, since two look-ups that find nothing would otherwise count
  // as equal.
  if (!ids || ids !== (baseline() as string[][]).map(([id]) => id).join()) {
    throw new Error(`Both sides must find the same products: ${what}.`);
  }
  report({
    what: `${what} among 20,000 products`,
    ...(await compare(
      viaTill,
      () => {
        account.get();
        return baseline();
      },
      { rounds },
    )),
    unit: 'ms',
    against: 'minimal SQL plus the user check',
    target: 1.5,
  });
}
await till.stop();
