// Saves a product. Omitted fields are reset to a default, except those in `optionalColumns`.
import { cleanDealer } from '@shared/dealer';
import { cleanExpiry } from '@shared/expiry';
import { isPiece, jewelJson } from '@shared/jewellery';
import { INVALID_NUMBER, MAX_AMOUNT } from '@shared/money';
import { round6 } from '@shared/numbers';
import type { Product, ProductInput } from '@shared/routes/catalog';
import { MAX_SHELF_PART_LENGTH } from '@shared/shelf';
import { textOrNull, trimmed } from '@shared/values';
import { cleanWarranty } from '@shared/warranty';
import { sql, transaction } from '../../database/sql';
import { currentBranch, PRIMARY } from '../core/active-branch';
import { audit } from '../core/audit';
import { newId } from '../core/new-id';
import { catalogChanged } from '../core/outbox';
import { applyExpiry, reconcileBatches, refreshExpiry } from './batches';
import { recipeJson } from './materials';
import { getProduct } from './product-row';
import { nextSku, requireUnusedSku } from './sku';
import { branchStockOf, moveBranchStock, recordMove } from './stock';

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

const UPSERT = `
  INSERT INTO products (id, ${COLUMNS.join(', ')})
  VALUES (@id, ${COLUMNS.map((column) => `@${column}`).join(', ')})
  ON CONFLICT (id) DO UPDATE SET ${COLUMNS.map((column) => `${column} = excluded.${column}`).join(', ')}`;

const flag = (value: unknown): 0 | 1 => (value ? 1 : 0);

/** Columns that keep their stored value when the input omits them. */
function optionalColumns(productId: string, input: ProductInput, stored: Columns | undefined) {
  const givenOrStored = <Name extends keyof Columns>(
    name: Name,
    given: unknown,
    value: () => Columns[Name],
  ) => (given === undefined ? (stored?.[name] ?? null) : value());
  const shelf = (name: 'shelf_rack' | 'shelf_row' | 'shelf_col', given: unknown) =>
    givenOrStored(name, given, () => textOrNull(given, MAX_SHELF_PART_LENGTH));

  const { taxInclusive, warranty } = input;
  const material = givenOrStored('material', input.material, () => flag(input.material)) ?? 0;
  const term =
    warranty === undefined ? null : cleanWarranty(warranty?.kind, warranty?.qty, warranty?.unit);
  // A tracked product's expiry is derived from its batches, so only new or untracked ones set it here.
  const acceptsExpiry = !stored || input.trackStock === false;
  return {
    tax_inclusive: givenOrStored('tax_inclusive', taxInclusive, () =>
      taxInclusive === null ? null : flag(taxInclusive),
    ),
    image_path: givenOrStored('image_path', input.imagePath, () => input.imagePath || null),
    modifier_group_ids:
      givenOrStored('modifier_group_ids', input.modifierGroupIds, () =>
        JSON.stringify(input.modifierGroupIds ?? []),
      ) ?? '[]',
    shelf_rack: shelf('shelf_rack', input.shelfRack),
    shelf_row: shelf('shelf_row', input.shelfRow),
    shelf_col: shelf('shelf_col', input.shelfCol),
    material,
    recipe: material
      ? null
      : givenOrStored('recipe', input.recipe, () => recipeJson(input.recipe, productId)),
    jewel: givenOrStored('jewel', input.jewel, () => jewelJson(input.jewel)),
    expiry_date: givenOrStored('expiry_date', acceptsExpiry ? input.expiryDate : undefined, () =>
      cleanExpiry(input.expiryDate),
    ),
    dealer: givenOrStored('dealer', input.dealer, () => cleanDealer(input.dealer)),
    warranty_kind: givenOrStored('warranty_kind', warranty, () => term?.kind ?? null),
    warranty_qty: givenOrStored('warranty_qty', warranty, () => term?.qty ?? null),
    warranty_unit: givenOrStored('warranty_unit', warranty, () => term?.unit ?? null),
  };
}

function owningBranch(shared: boolean | undefined, stored: Columns | undefined): string | null {
  if (shared === undefined) return (stored?.branch_id as string | null | undefined) ?? null;
  return shared ? null : currentBranch();
}

/** Storing the piece would drop the charge, and the piece would sell for less than was shown. */
function assertStorable(jewel: unknown): void {
  const charges = isPiece(jewel) ? [jewel.making, jewel.stoneCharge] : [];
  if (charges.some((charge) => Number(charge) > MAX_AMOUNT)) throw new Error(INVALID_NUMBER);
}

/** Another till may have deleted the category while the product was being edited. */
function checkedCategoryId(categoryId: string | null | undefined): string | null {
  if (categoryId && !sql('SELECT 1 FROM categories WHERE id = ?').get(categoryId)) {
    throw new Error('That category no longer exists. Choose another one.');
  }
  return categoryId || null;
}

export function upsertProduct(input: ProductInput, userId: string): Product {
  const name = trimmed(input.name);
  if (!name) throw new Error('A product needs a name.');
  if (!Number.isFinite(input.price)) throw new Error('A product needs a price.');
  assertStorable(input.jewel);
  const productId = input.id || newId();
  const branch = currentBranch();
  const tracked = input.trackStock !== false;

  const created = transaction(() => {
    const stored = sql<Columns>('SELECT * FROM products WHERE id = ?').get(productId);
    const sku = requireUnusedSku(
      trimmed(input.sku) || trimmed(stored?.sku) || nextSku(),
      productId,
    );
    const before = branchStockOf(productId);
    const movedSince = round6(before - (input.stockWas ?? before));
    const after = typeof input.stockQty === 'number' ? input.stockQty + movedSince : before;
    const change = after - before;
    const now = Date.now();
    if (stored) reconcileBatches(productId);

    const row: Columns = {
      ...optionalColumns(productId, input, stored),
      sku,
      barcode: trimmed(input.barcode) || null,
      name,
      description: input.description ?? null,
      category_id: checkedCategoryId(input.categoryId),
      price: input.price,
      cost: input.cost ?? 0,
      tax_rate: input.taxRate ?? 0,
      unit: input.unit ?? 'each',
      stock_qty: branch === PRIMARY ? after : (stored?.stock_qty ?? 0),
      low_stock: input.lowStock ?? 0,
      track_stock: flag(tracked),
      business_type: input.businessType ?? 'both',
      active: flag(input.active !== false),
      branch_id: owningBranch(input.sharedAllBranches, stored),
      created_at: stored?.created_at ?? now,
      updated_at: now,
    };
    sql(UPSERT).run({ id: productId, ...row });

    if (change !== 0) {
      if (branch !== PRIMARY) moveBranchStock(productId, change);
      if (stored) recordMove({ productId, delta: change, reason: 'edit', userId });
      else if (tracked) {
        // Marked as synced, because other tills receive the opening stock with the product itself.
        recordMove({ productId, delta: change, reason: 'opening', userId, syncedAt: now });
      }
    }
    if (tracked) {
      const expiry = cleanExpiry(input.expiryDate);
      reconcileBatches(productId, branch, change > 0 ? { expiry, userId } : {});
      // While stock wasn't tracked, the product had a date of its own.
      if (stored && !stored.track_stock) refreshExpiry(productId);
      if (change <= 0) applyExpiry(productId, expiry, userId);
    }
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
