// Writes one spreadsheet row to the catalogue: the product, its stock move and its batches.
import { cleanDealer } from '@shared/dealer';
import type { ImportField, ImportOptions } from '@shared/routes/import';
import { sql } from '../../../database/sql';
import { currentBranch, PRIMARY } from '../../core/active-branch';
import { id } from '../../core/credentials';
import { catalogChanged } from '../../core/outbox';
import { openBatches, reconcileBatches, setBatchExpiry } from '../batches';
import { stockExpr } from '../branch-view';
import { requireUnusedSku } from '../sku';
import { moveBranchStock, recordMove } from '../stock';
import { num, sheetDate } from './cells';

/** A row's trimmed text by field. Fields that the file doesn't have are missing. */
export type Cells = Partial<Record<ImportField, string>>;

export interface ImportRun extends ImportOptions {
  userId: string;
  fileName: string;
}

/** What an import can change on a product. `stockQty` is the active branch's. */
interface Values {
  name: string;
  barcode: string | null;
  description: string | null;
  categoryId: string | null;
  price: number;
  cost: number;
  taxRate: number;
  unit: string;
  stockQty: number;
  lowStock: number;
  expiryDate: string | null;
  dealer: string | null;
}

export interface StoredProduct extends Values {
  id: string;
}

const EMPTY: Values = {
  name: '',
  barcode: null,
  description: null,
  categoryId: null,
  price: 0,
  cost: 0,
  taxRate: 0,
  unit: 'each',
  stockQty: 0,
  lowStock: 0,
  expiryDate: null,
  dealer: null,
};

const VALUE_KEYS = Object.keys(EMPTY) as (keyof Values)[];

const MATCHES = {
  sku: 'p.sku = @value',
  barcode: 'p.barcode = @value',
  name: 'p.name = @value COLLATE NOCASE',
};

/** Finds the product that the row describes. An archived one counts only if no active one matches. */
export function findProduct(cells: Cells, { matchOn }: ImportRun): StoredProduct | undefined {
  const value = cells[matchOn];
  if (!value) return undefined;
  const branch = currentBranch();
  return sql<StoredProduct>(
    `SELECT p.id, p.name, p.barcode, p.description, p.category_id AS categoryId, p.price, p.cost,
       p.tax_rate AS taxRate, p.unit, ${stockExpr(branch)} AS stockQty, p.low_stock AS lowStock,
       p.expiry_date AS expiryDate, p.dealer
     FROM products p WHERE ${MATCHES[matchOn]} ORDER BY p.active DESC LIMIT 1`,
  ).get({ value, branch });
}

/** A column that the file doesn't have leaves its field as it is in `base`. */
function applyCells(base: Values, cells: Cells, categoryId: string | null, run: ImportRun): Values {
  const read = <Field extends keyof Cells & keyof Values>(
    field: Field,
    parse: (cell: string) => Values[Field],
  ) => {
    const cell = cells[field];
    return cell === undefined ? base[field] : parse(cell);
  };
  return {
    name: cells.name ?? base.name,
    barcode: cells.barcode || base.barcode,
    description: cells.description || base.description,
    categoryId: categoryId ?? base.categoryId,
    price: read('price', num),
    cost: read('cost', num),
    taxRate: read('taxRate', (cell) => num(cell, run.defaultTaxRate)),
    unit: read('unit', (cell) => cell || 'each'),
    stockQty: read('stockQty', num),
    lowStock: read('lowStock', num),
    expiryDate: read('expiryDate', sheetDate),
    dealer: read('dealer', cleanDealer),
  };
}

/** Logs the change and updates the batches. The caller has already written the main branch's stock. */
function recordStockChange(
  productId: string,
  delta: number,
  expiry: string | null | undefined,
  { userId, fileName }: ImportRun,
  syncedAt: number | null = null,
): void {
  if (delta === 0) return;
  const branch = currentBranch();
  if (branch !== PRIMARY) moveBranchStock(productId, delta);
  recordMove({ productId, delta, reason: 'import', ref: fileName, userId, syncedAt });
  reconcileBatches(productId, branch, { expiry, userId, note: `Excel upload: ${fileName}` });
}

const batchExpiry = (cells: Cells, values: Values) =>
  cells.expiryDate === undefined ? undefined : values.expiryDate;

const mainStock = ({ stockQty }: Values) => (currentBranch() === PRIMARY ? stockQty : null);

export function createProduct(
  sku: string,
  cells: Cells,
  categoryId: string | null,
  run: ImportRun,
): void {
  const productId = id();
  const now = Date.now();
  const values = applyCells({ ...EMPTY, taxRate: run.defaultTaxRate }, cells, categoryId, run);
  sql(
    `INSERT INTO products (id, sku, barcode, name, description, category_id, price, cost, tax_rate,
       unit, stock_qty, low_stock, expiry_date, dealer, business_type, created_at, updated_at)
     VALUES (@productId, @sku, @barcode, @name, @description, @categoryId, @price, @cost, @taxRate,
       @unit, coalesce(@mainStock, 0), @lowStock, @expiryDate, @dealer, @businessType, @now, @now)`,
  ).run({
    ...values,
    productId,
    sku: requireUnusedSku(sku, productId),
    mainStock: mainStock(values),
    businessType: run.businessType,
    now,
  });
  // Marked as synced, because other tills receive the opening stock with the product itself.
  recordStockChange(productId, values.stockQty, batchExpiry(cells, values), run, now);
  catalogChanged('product', productId);
}

export function updateProduct(
  stored: StoredProduct,
  cells: Cells,
  categoryId: string | null,
  run: ImportRun,
): void {
  const productId = stored.id;
  const values = applyCells(stored, cells, categoryId, run);
  // Rewriting an unchanged product would send it to every other till again.
  if (VALUE_KEYS.every((key) => values[key] === stored[key])) return;

  reconcileBatches(productId);
  sql(
    `UPDATE products SET name = @name, barcode = @barcode, description = @description,
       category_id = @categoryId, price = @price, cost = @cost, tax_rate = @taxRate, unit = @unit,
       stock_qty = coalesce(@mainStock, stock_qty), low_stock = @lowStock,
       expiry_date = @expiryDate, dealer = @dealer, updated_at = @now
     WHERE id = @productId`,
  ).run({ ...values, productId, mainStock: mainStock(values), now: Date.now() });
  const delta = values.stockQty - stored.stockQty;
  recordStockChange(productId, delta, batchExpiry(cells, values), run);

  // The product's date follows its batches, so the next sale would bring the old one back.
  if (delta <= 0 && values.expiryDate && values.expiryDate !== stored.expiryDate) {
    const [batch, ...others] = openBatches(productId, currentBranch());
    if (batch && others.length === 0) setBatchExpiry(batch.id, values.expiryDate, run.userId);
  }
  catalogChanged('product', productId);
}
