// The products of the shop: finding them, listing them, taking them off sale.
import type { Product, ProductQuery } from '@shared/routes/catalog';
import { trimmed } from '@shared/values';
import { sql, transaction } from '../../database/sql';
import { currentBranch } from '../core/active-branch';
import { audit } from '../core/audit';
import { catalogChanged } from '../core/outbox';
import { SOLD_HERE, stockExpr } from './branch-view';
import { getProduct, readProducts, selectProduct } from './product-row';
import { upsertProduct } from './product-save';
import { priced } from './rates';
import { containing } from './search';

/** The hidden product against which the register rings up a price typed by hand. */
export const CUSTOM_PRICE_SKU = 'CUSTOM-PRICE';

const PAGE = 500;
/**
 * Up to this many matches are picked out by one pass over the table and then put in order. Following
 * the name index to them would look at every product in a scattered order, which takes three times as long.
 */
const FEW = 500;

const MATCHES = `(p.name LIKE @like ESCAPE '\\' OR p.sku LIKE @like ESCAPE '\\'
  OR p.barcode = @term OR p.dealer LIKE @like ESCAPE '\\' OR p.shelf_rack = @term COLLATE NOCASE)`;

const whole = (value: unknown, otherwise: number): number => {
  const number = Math.trunc(Number(value ?? otherwise));
  return Number.isSafeInteger(number) && number >= 0 ? number : otherwise;
};

export function listProducts(query: ProductQuery = {}): { items: Product[]; total: number } {
  const branch = currentBranch();
  const term = trimmed(query.search);
  const limit = whole(query.limit, PAGE);
  const offset = whole(query.offset, 0);
  const conditions = [
    SOLD_HERE,
    `p.sku <> '${CUSTOM_PRICE_SKU}'`,
    !query.includeInactive && 'p.active = 1',
    query.materials !== 'all' && `p.material = ${query.materials === 'only' ? 1 : 0}`,
    query.categoryId && 'p.category_id = @categoryId',
    query.businessType && `p.business_type IN (@businessType, 'both')`,
    query.lowStockOnly && `p.track_stock = 1 AND ${stockExpr(branch)} <= p.low_stock`,
    term && MATCHES,
  ].filter(Boolean);
  const where = `WHERE ${conditions.join(' AND ')}`;
  const values = {
    branch,
    categoryId: query.categoryId,
    businessType: query.businessType,
    term,
    like: containing(term),
    limit,
    offset,
  };
  const page = 'ORDER BY p.name LIMIT @limit OFFSET @offset';
  if (term || query.lowStockOnly) {
    const found = sql<number>(`SELECT p.rowid FROM products p ${where} LIMIT ${FEW + 1}`)
      .pluck()
      .all(values);
    if (found.length <= FEW) {
      const these = `WHERE p.rowid IN (SELECT value FROM json_each(@found)) ${page}`;
      const items = readProducts(selectProduct(these, branch), {
        ...values,
        found: JSON.stringify(found),
      });
      return { items: priced(items), total: found.length };
    }
  }
  const items = readProducts(selectProduct(`${where} ${page}`, branch), values);
  const total = sql<number>(`SELECT count(*) FROM products p ${where}`).pluck().get(values);
  return { items: priced(items), total: total as number };
}

const BY_CODE = `WHERE (p.barcode = @term OR p.sku = @term) AND p.active = 1 AND p.material = 0
  AND ${SOLD_HERE} LIMIT 1`;

/** The product on sale in the branch whose barcode, or else whose SKU, is this code. */
export function findByBarcode(code: unknown): Product | null {
  const branch = currentBranch();
  const found = readProducts(selectProduct(BY_CODE, branch), { term: trimmed(code), branch });
  return priced(found)[0] ?? null;
}

/** Takes the product off sale; it keeps its SKU and its past, and a later save brings it back. */
export function deleteProduct(productId: string, userId: string): void {
  transaction(() => {
    sql('UPDATE products SET active = 0, updated_at = ? WHERE id = ?').run(Date.now(), productId);
    catalogChanged('product', productId);
  });
  audit(userId, 'product.archived', 'product', productId);
}

export function customPriceProduct(userId: string): Product {
  const found = sql<{ id: string }>('SELECT id FROM products WHERE sku = ?').get(CUSTOM_PRICE_SKU);
  if (found) return getProduct(found.id) as Product;
  return upsertProduct(
    {
      name: 'Custom price',
      sku: CUSTOM_PRICE_SKU,
      price: 0,
      cost: 0,
      unit: 'each',
      trackStock: false,
      material: true,
      sharedAllBranches: true,
    },
    userId,
  );
}
