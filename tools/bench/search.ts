// Finding products among 20,000, against the leanest statements that answer the same.

import type { Product, ProductQuery } from '@shared/routes/catalog';
import { getDb } from '../../src/main/database/store';
import { openShop } from '../../test/shop';
import { startTill } from '../../test/till';
import { compare, report } from './harness';

const till = await startTill();
const { cashier } = await openShop(till);
const db = getDb();
db.exec(`
  WITH RECURSIVE n(i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM n WHERE i < 19999)
  INSERT INTO products (id, sku, barcode, name, price, cost, stock_qty, created_at, updated_at)
    SELECT 'p' || i, 'SKU-' || i, printf('40%010d', i * 7919), 'Product ' || (i * 7919 % 20000),
      4.5, 2, 100, 0, 0 FROM n`);

// Every column that the record of a product is made of, as plain lists.
const COLUMNS = `id, sku, barcode, name, description, category_id, price, cost, tax_rate,
  tax_inclusive, material, recipe, jewel, unit, stock_qty, low_stock, track_stock, image_path,
  business_type, modifier_group_ids, active, created_at, updated_at, shelf_rack, shelf_row, shelf_col,
  expiry_date, dealer, warranty_kind, warranty_qty, warranty_unit, branch_id`;
const lean = (rest: string) => db.prepare(`SELECT ${COLUMNS} FROM products ${rest}`).raw();

/** An answer leaves the till only for somebody whose account still allows it, so both sides look. */
const asker = db.prepare(`SELECT id FROM users WHERE name = 'Sam'`).pluck().get();
const account = db.prepare('SELECT * FROM users WHERE id = ?').bind(asker);

const ON_SALE = 'active = 1 AND material = 0';
const page = lean(`WHERE ${ON_SALE} ORDER BY name LIMIT 300`);
const total = db
  .prepare(
    `SELECT count(*) FROM products WHERE ${ON_SALE} AND business_type IN ('retail', 'both')
       AND (branch_id IS NULL OR branch_id = 'primary')`,
  )
  .pluck();
const byBarcode = lean(`WHERE barcode = ? AND ${ON_SALE}`);
const search = lean(
  `WHERE (name LIKE @like OR sku LIKE @like OR barcode = @term OR dealer LIKE @like
     OR shelf_rack = @term COLLATE NOCASE) AND ${ON_SALE} ORDER BY +name LIMIT 300`,
);
const barcode = '400000079190';

const products = async (query: ProductQuery) =>
  (await till.ask('catalog:products', { businessType: 'retail', limit: 300, ...query }, cashier))
    .items;

interface Question {
  what: string;
  till: () => Promise<Product[]>;
  least: () => unknown[];
  rounds: number;
}

const QUESTIONS: Question[] = [
  {
    what: 'a search',
    till: () => products({ search: 'duct 1234' }),
    least: () => search.all({ term: 'duct 1234', like: '%duct 1234%' }),
    rounds: 100,
  },
  {
    what: 'a barcode look-up',
    till: async () => {
      const found = await till.ask('catalog:byBarcode', { code: barcode }, cashier);
      return found ? [found] : [];
    },
    least: () => byBarcode.all(barcode),
    rounds: 3000,
  },
  {
    what: 'the first page',
    till: () => products({}),
    least: () => {
      total.get();
      return page.all();
    },
    rounds: 300,
  },
];

for (const { what, till: own, least, rounds } of QUESTIONS) {
  const ids = (await own()).map(({ id }) => id).join();
  if (!ids || ids !== (least() as string[][]).map(([id]) => id).join()) {
    throw new Error(`Both sides must find the same products: ${what}.`);
  }
  report({
    what: `${what} among 20,000 products`,
    ...(await compare(
      own,
      () => {
        account.get();
        return least();
      },
      { rounds },
    )),
    unit: 'ms',
    against: 'the leanest SQL, with a look at who asks',
    reach: 1.5,
  });
}
await till.stop();
