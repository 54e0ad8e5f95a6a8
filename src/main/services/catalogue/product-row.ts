// The SELECT that reads products for a branch, and the mapping from its rows to `Product`.
import { parseJewel } from '@shared/jewellery';
import { round6 } from '@shared/numbers';
import type { Product } from '@shared/routes/catalog';
import { parseJson } from '@shared/values';
import { cleanWarranty } from '@shared/warranty';
import { sql } from '../../database/sql';
import { currentBranch } from '../core/active-branch';
import { stockExpr } from './branch-view';
import { parseRecipe } from './materials';
import { priced } from './rates';

/** The columns of `selectProduct`, in its order. */
type ProductRow = [
  id: string,
  sku: string,
  barcode: string | null,
  name: string,
  description: string | null,
  categoryId: string | null,
  categoryName: string | null,
  price: number,
  cost: number,
  taxRate: number,
  taxInclusive: Product['taxInclusive'],
  material: 0 | 1,
  recipe: string | null,
  jewel: string | null,
  unit: string,
  stockQty: number,
  lowStock: number,
  trackStock: 0 | 1,
  imagePath: string | null,
  businessType: Product['businessType'],
  modifierGroupIds: string,
  active: 0 | 1,
  createdAt: number,
  updatedAt: number,
  hasVector: 0 | 1,
  shelfRack: string | null,
  shelfRow: string | null,
  shelfCol: string | null,
  expiryDate: string | null,
  dealer: string | null,
  warrantyKind: string | null,
  warrantyQty: number | null,
  warrantyUnit: string | null,
  branchId: string | null,
  unavailable: 0 | 1,
  prepMinutes: number | null,
];

/** Builds a SELECT over `products p` followed by `clauses`. The caller binds @branch. */
export const selectProduct = (clauses: string, branch: string): string => `
  SELECT p.id, p.sku, p.barcode, p.name, p.description, p.category_id,
    (SELECT c.name FROM categories c WHERE c.id = p.category_id),
    p.price, p.cost, p.tax_rate, p.tax_inclusive, p.material, p.recipe, p.jewel, p.unit,
    ${stockExpr(branch)} AS stock, p.low_stock, p.track_stock, p.image_path, p.business_type,
    p.modifier_group_ids, p.active, p.created_at, p.updated_at,
    EXISTS (SELECT 1 FROM product_vectors v WHERE v.product_id = p.id),
    nullif(p.shelf_rack, ''), nullif(p.shelf_row, ''), nullif(p.shelf_col, ''),
    nullif(p.expiry_date, ''), nullif(p.dealer, ''),
    p.warranty_kind, p.warranty_qty, p.warranty_unit, p.branch_id,
    EXISTS (SELECT 1 FROM menu_availability off
      WHERE off.product_id = p.id AND off.branch_id = @branch),
    (SELECT prep.minutes FROM menu_prep prep
      WHERE prep.product_id = p.id AND prep.branch_id = @branch)
  FROM products p ${clauses}`;

function groupIds(stored: string): string[] {
  if (stored === '[]') return [];
  const ids = parseJson(stored);
  return Array.isArray(ids) ? ids : [];
}

function toProduct([
  id,
  sku,
  barcode,
  name,
  description,
  categoryId,
  categoryName,
  price,
  cost,
  taxRate,
  taxInclusive,
  material,
  recipe,
  jewel,
  unit,
  stockQty,
  lowStock,
  trackStock,
  imagePath,
  businessType,
  modifierGroupIds,
  active,
  createdAt,
  updatedAt,
  hasVector,
  shelfRack,
  shelfRow,
  shelfCol,
  expiryDate,
  dealer,
  warrantyKind,
  warrantyQty,
  warrantyUnit,
  branchId,
  unavailable,
  prepMinutes,
]: ProductRow): Product {
  return {
    id,
    sku,
    barcode,
    name,
    description,
    categoryId,
    categoryName: categoryName ?? undefined,
    price,
    cost,
    taxRate,
    taxInclusive,
    material,
    recipe: recipe ? parseRecipe(recipe) : [],
    jewel: jewel ? parseJewel(jewel) : null,
    unit,
    stockQty: round6(stockQty),
    lowStock,
    trackStock,
    imagePath,
    businessType,
    modifierGroupIds: groupIds(modifierGroupIds),
    active,
    createdAt,
    updatedAt,
    hasVector,
    shelfRack,
    shelfRow,
    shelfCol,
    expiryDate,
    dealer,
    warranty: warrantyKind ? cleanWarranty(warrantyKind, warrantyQty, warrantyUnit) : null,
    branchId,
    unavailable: unavailable === 1,
    prepMinutes,
  };
}

/** Runs a `selectProduct` query. Uses raw array rows, which are twice as fast as object rows. */
export const readProducts = (select: string, values: object): Product[] =>
  sql<ProductRow>(select).raw().all(values).map(toProduct);

/** Also finds archived products, materials and products of other branches. */
export function getProduct(id: string): Product | null {
  const branch = currentBranch();
  return priced(readProducts(selectProduct('WHERE p.id = @id', branch), { id, branch }))[0] ?? null;
}
