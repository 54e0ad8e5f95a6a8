// Importing 20,000 spreadsheet rows, against reading the file and writing the same rows directly.
import { randomUUID } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { read, utils, write } from '@e965/xlsx';
import { getDb } from '../../src/main/database/store';
import { openShop } from '../../test/shop';
import { startTill } from '../../test/till';
import { median, report } from './harness';

const ROW_COUNT = 20_000;
const ROUNDS = 3;

const HEADERS = ['SKU', 'Barcode', 'Name', 'Category', 'Price', 'Cost', 'Qty', 'Expiry'];
const rows = Array.from({ length: ROW_COUNT }, (_, i) => [
  `A-${i}`,
  // As text, because the library writes a number of this size to a CSV file as 4.00E+12.
  String(4_000_000_000_000 + i * 7919),
  `Product ${(i * 7919) % ROW_COUNT}`,
  `Shelf ${i % 60}`,
  4.5,
  2,
  10 + (i % 50),
  '2030-01-31',
]);
const workbook = utils.book_new(utils.aoa_to_sheet([HEADERS, ...rows]));

function importDirectly(filePath: string): void {
  const [sheet = {}] = Object.values(read(readFileSync(filePath), { dense: true }).Sheets);
  const db = getDb();
  const product = db.prepare(
    `INSERT INTO products (id, sku, barcode, name, price, cost, stock_qty, expiry_date, created_at,
       updated_at) VALUES (?, ?, ?, ?, ?, ?, ?, ?, 0, 0)`,
  );
  const move = db.prepare(
    `INSERT INTO inventory_moves (id, product_id, delta, reason, created_at)
     VALUES (?, ?, ?, 'import', 0)`,
  );
  const batch = db.prepare(
    `INSERT INTO stock_batches (id, product_id, qty_in, qty_left, expiry_date, received_at)
     VALUES (?, ?, ?, ?, ?, 0)`,
  );
  const outbox = db.prepare(
    `INSERT INTO catalog_outbox (entity, entity_id, op, at) VALUES ('product', ?, 'upsert', 0)`,
  );
  db.transaction(() => {
    for (const row of utils.sheet_to_json<unknown[]>(sheet, { header: 1, range: 1 })) {
      const [sku, barcode, name, , price, cost, qty, expiry] = row;
      const id = randomUUID();
      product.run(id, sku, String(barcode), name, price, cost, qty, expiry);
      move.run(randomUUID(), id, qty);
      batch.run(randomUUID(), id, qty, qty, expiry);
      outbox.run(id);
    }
  })();
}

/** Times one import into a new shop. */
async function timeImport(bookType: 'xlsx' | 'csv', side: 'till' | 'baseline'): Promise<number> {
  const till = await startTill();
  const { manager } = await openShop(till);
  const filePath = join(till.userData, `products.${bookType}`);
  writeFileSync(filePath, write(workbook, { type: 'buffer', bookType, compression: true }));
  const { suggestedMapping: mapping } = await till.ask('import:preview', { filePath }, manager);
  const rules = { updateExisting: true, createCategories: true, defaultTaxRate: 0, dryRun: false };

  const start = performance.now();
  if (side === 'baseline') importDirectly(filePath);
  else {
    const options = {
      ...rules,
      filePath,
      mapping,
      matchOn: 'sku',
      businessType: 'retail',
    } as const;
    await till.ask('import:run', options, manager);
  }
  const elapsed = performance.now() - start;

  const written = getDb().prepare('SELECT count(*) FROM stock_batches').pluck().get();
  if (written !== ROW_COUNT) throw new Error(`The ${side} wrote ${written} rows.`);
  await till.stop();
  return elapsed;
}

for (const bookType of ['xlsx', 'csv'] as const) {
  const times = { till: [] as number[], baseline: [] as number[] };
  for (let round = 0; round < ROUNDS; round++) {
    times.till.push(await timeImport(bookType, 'till'));
    times.baseline.push(await timeImport(bookType, 'baseline'));
  }
  report({
    what: `importing 20,000 rows (${bookType})`,
    till: median(times.till),
    baseline: median(times.baseline),
    unit: 'ms',
    against: 'reading the file and bare inserts',
    target: 3,
  });
}
