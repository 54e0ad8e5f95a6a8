// Saving a product. An absent field falls back or stays as it was, each by its own rule.
import { cleanDealer } from '@shared/dealer';
import { cleanExpiry } from '@shared/expiry';
import { jewelJson } from '@shared/jewellery';
import type { Product, ProductInput } from '@shared/routes/catalog';
import { trimmed } from '@shared/values';
import { cleanWarranty } from '@shared/warranty';
import { sql, transaction } from '../../database/sql';
import { currentBranch, PRIMARY } from '../core/active-branch';
import { audit } from '../core/audit';
import { id } from '../core/credentials';
import { catalogChanged } from '../core/outbox';
import { openBatches, reconcileBatches, setBatchExpiry } from './batches';
import { recipeJson } from './materials';
import { getProduct } from './product-row';
import { branchStockOf, moveBranchStock, recordMove } from './stock';

const LONGEST_SHELF_PART = 12;

const COLUMNS = [
  'sku',
  'barcode',
  'name',
  'description',
  'category_id',
  'price',
  'cost',
  'tax_rate',
  'tax_inclusive',
  'unit',
  'stock_qty',
  'low_stock',
  'track_stock',
  'image_path',
  'business_type',
  'modifier_group_ids',
  'active',
  'created_at',
  'updated_at',
  'shelf_rack',
  'shelf_row',
  'shelf_col',
  'branch_id',
  'material',
  'recipe',
  'jewel',
  'expiry_date',
  'dealer',
  'warranty_kind',
  'warranty_qty',
  'warranty_unit',
] as const;

type Columns = Record<(typeof COLUMNS)[number], string | number | null>;

const SAVE = `
  INSERT INTO products (id, ${COLUMNS.join(', ')})
  VALUES (@id, ${COLUMNS.map((column) => `@${column}`).join(', ')})
  ON CONFLICT (id) DO UPDATE SET ${COLUMNS.map((column) => `${column} = excluded.${column}`).join(', ')}`;

const flag = (value: unknown): 0 | 1 => (value ? 1 : 0);

/** Counts rows and looks for no gap: a code that is taken is for the manager to settle. */
function nextSku(): string {
  const rows = sql<number>('SELECT count(*) FROM products').pluck().get() as number;
  return `SKU-${String(rows + 1).padStart(5, '0')}`;
}

function freeSku(sku: string, productId: string): string {
  if (sql('SELECT 1 FROM products WHERE sku = ? AND id <> ?').get(sku, productId)) {
    throw new Error(`SKU "${sku}" is already used by another product.`);
  }
  return sku;
}

/** The fields that only a save that names them changes. */
function optionalColumns(productId: string, input: ProductInput, stored: Columns | undefined) {
  const kept = <Name extends keyof Columns>(
    name: Name,
    given: unknown,
    value: () => Columns[Name],
  ) => (given === undefined ? (stored?.[name] ?? null) : value());
  const shelf = (name: 'shelf_rack' | 'shelf_row' | 'shelf_col', given: unknown) =>
    kept(name, given, () => trimmed(given).slice(0, LONGEST_SHELF_PART) || null);

  const { taxInclusive, warranty } = input;
  const material = kept('material', input.material, () => flag(input.material)) ?? 0;
  const term =
    warranty === undefined ? null : cleanWarranty(warranty?.kind, warranty?.qty, warranty?.unit);
  // A tracked product's date follows its batches.
  const dated = !stored || input.trackStock === false;
  return {
    tax_inclusive: kept('tax_inclusive', taxInclusive, () =>
      taxInclusive === null ? null : flag(taxInclusive),
    ),
    image_path: kept('image_path', input.imagePath, () => input.imagePath || null),
    modifier_group_ids:
      kept('modifier_group_ids', input.modifierGroupIds, () =>
        JSON.stringify(input.modifierGroupIds ?? []),
      ) ?? '[]',
    shelf_rack: shelf('shelf_rack', input.shelfRack),
    shelf_row: shelf('shelf_row', input.shelfRow),
    shelf_col: shelf('shelf_col', input.shelfCol),
    material,
    recipe: material
      ? null
      : kept('recipe', input.recipe, () => recipeJson(input.recipe, productId)),
    jewel: kept('jewel', input.jewel, () => jewelJson(input.jewel)),
    expiry_date: kept('expiry_date', dated ? input.expiryDate : undefined, () =>
      cleanExpiry(input.expiryDate),
    ),
    dealer: kept('dealer', input.dealer, () => cleanDealer(input.dealer)),
    warranty_kind: kept('warranty_kind', warranty, () => term?.kind ?? null),
    warranty_qty: kept('warranty_qty', warranty, () => term?.qty ?? null),
    warranty_unit: kept('warranty_unit', warranty, () => term?.unit ?? null),
  };
}

function owner(shared: boolean | undefined, stored: Columns | undefined): string | null {
  if (shared === undefined) return (stored?.branch_id as string | null | undefined) ?? null;
  return shared ? null : currentBranch();
}

/** Stock that came in with the save is a batch of its own; otherwise the date goes to the one batch there is. */
function dateStock(productId: string, rose: boolean, expiry: string | null, userId: string): void {
  const branch = currentBranch();
  if (rose) {
    reconcileBatches(productId, branch, { expiry, userId });
    return;
  }
  reconcileBatches(productId, branch);
  if (!expiry) return;
  const [batch, ...others] = openBatches(productId, branch);
  if (!batch) {
    // What another branch still holds keeps its own date, and the product with it.
    sql(
      `UPDATE products SET expiry_date = ? WHERE id = ? AND NOT EXISTS
         (SELECT 1 FROM stock_batches b WHERE b.product_id = products.id AND b.qty_left > 0)`,
    ).run(expiry, productId);
  } else if (others.length === 0 && batch.expiryDate !== expiry) {
    setBatchExpiry(batch.id, expiry, userId);
  }
}

export function upsertProduct(input: ProductInput, userId: string): Product {
  const name = trimmed(input.name);
  if (!name) throw new Error('A product needs a name.');
  if (!Number.isFinite(input.price)) throw new Error('A product needs a price.');
  const productId = input.id || id();
  const branch = currentBranch();
  const tracked = input.trackStock !== false;

  const created = transaction(() => {
    const stored = sql<Columns>('SELECT * FROM products WHERE id = ?').get(productId);
    const sku = freeSku(trimmed(input.sku) || trimmed(stored?.sku) || nextSku(), productId);
    const before = branchStockOf(productId);
    const after = input.stockQty ?? before;
    const change = after - before;
    const now = Date.now();
    if (stored) reconcileBatches(productId);

    const row: Columns = {
      ...optionalColumns(productId, input, stored),
      sku,
      barcode: trimmed(input.barcode) || null,
      name,
      description: input.description ?? null,
      category_id: input.categoryId || null,
      price: input.price,
      cost: input.cost ?? 0,
      tax_rate: input.taxRate ?? 0,
      unit: input.unit ?? 'each',
      stock_qty: branch === PRIMARY ? after : (stored?.stock_qty ?? 0),
      low_stock: input.lowStock ?? 0,
      track_stock: flag(tracked),
      business_type: input.businessType ?? 'both',
      active: flag(input.active !== false),
      branch_id: owner(input.sharedAllBranches, stored),
      created_at: stored?.created_at ?? now,
      updated_at: now,
    };
    sql(SAVE).run({ id: productId, ...row });

    if (change !== 0) {
      if (branch !== PRIMARY) moveBranchStock(productId, change);
      if (stored) recordMove({ productId, delta: change, reason: 'edit', userId });
      else if (tracked) {
        // The other tills get this stock with the product itself.
        recordMove({ productId, delta: change, reason: 'opening', userId, syncedAt: now });
      }
    }
    if (tracked) dateStock(productId, change > 0, cleanExpiry(input.expiryDate), userId);
    catalogChanged('product', productId);
    return !stored;
  });

  const { price } = input;
  audit(userId, created ? 'product.created' : 'product.updated', 'product', productId, {
    name: input.name,
    price,
  });
  return getProduct(productId) as Product;
}
