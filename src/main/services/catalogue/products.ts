// Product search, listing and archiving.
import type { Product, ProductQuery } from '@shared/routes/catalog';
import { trimmed } from '@shared/values';
import { sql, transaction } from '../../database/sql';
import { currentBranch, PRIMARY } from '../core/active-branch';
import { audit } from '../core/audit';
import { catalogChanged } from '../core/outbox';
import { cleanBarcode } from './barcode';
import { lowStockExpr, SELLABLE_HERE, SOLD_HERE } from './branch-view';
import { getProduct, readProducts, selectProduct } from './product-row';
import { upsertProduct } from './product-save';
import { priced } from './rates';
import { containing, type TextCondition } from './search';

/** SKU of the hidden product that the register uses for manually entered prices. */
const CUSTOM_PRICE_SKU = 'CUSTOM-PRICE';

/** Also hides those of other tills, whose SKUs get a suffix when they sync. */
export const NOT_CUSTOM_PRICE = `p.sku NOT GLOB '${CUSTOM_PRICE_SKU}*'`;

const DEFAULT_PAGE_SIZE = 500;
/**
 * Up to this many matches are found with a table scan and then sorted. Walking the name index
 * instead would visit every product in random order, which takes three times as long.
 */
const MAX_SORTED_MATCHES = 500;

const matching = ({ test }: TextCondition): string => `(
  p.name ${test} OR p.sku ${test} OR p.dealer ${test}
  OR p.barcode IN (@term, @twin, @plain) OR p.sku IN (@twin, @plain)
  OR p.shelf_rack = @term COLLATE NOCASE)`;

/** A 12-digit UPC is the same code as the 13-digit EAN with a 0 before it. Scanners read either. */
const twinCode = (code: string): string | undefined =>
  /^\d{12}$/.test(code) ? `0${code}` : /^0(\d{12})$/.exec(code)?.[1];

/** Spreadsheet programs drop the zeros that a barcode begins with. Short codes can be other goods. */
const plainCode = (code: string): string =>
  /^0+([1-9]\d{6,})$/.exec(code)?.[1] ?? cleanBarcode(code);

const nonNegativeInt = (value: unknown, fallback: number): number => {
  const number = Math.trunc(Number(value ?? fallback));
  return Number.isSafeInteger(number) && number >= 0 ? number : fallback;
};

export function listProducts(query: ProductQuery = {}): { items: Product[]; total: number } {
  const branch = currentBranch();
  const term = trimmed(query.search);
  const text = containing(term, '@like');
  const limit = nonNegativeInt(query.limit, DEFAULT_PAGE_SIZE);
  const offset = nonNegativeInt(query.offset, 0);
  const conditions = [
    // First, because it rules out most rows and SQLite tests the conditions in order.
    term && matching(text),
    SOLD_HERE,
    NOT_CUSTOM_PRICE,
    query.archivedOnly ? 'p.active = 0' : !query.includeInactive && 'p.active = 1',
    query.materials !== 'all' && `p.material = ${query.materials === 'only' ? 1 : 0}`,
    query.categoryId && 'p.category_id = @categoryId',
    query.businessType && `p.business_type IN (@businessType, 'both')`,
    query.lowStockOnly && lowStockExpr(branch),
  ].filter(Boolean);
  const where = `WHERE ${conditions.join(' AND ')}`;
  const values = {
    branch,
    categoryId: query.categoryId,
    businessType: query.businessType,
    term,
    twin: twinCode(term),
    plain: plainCode(term),
    like: text.pattern,
    limit,
    offset,
  };
  const page = 'ORDER BY p.name LIMIT @limit OFFSET @offset';
  if (term || query.lowStockOnly) {
    const found = sql<number>(
      `SELECT p.rowid FROM products p ${where} LIMIT ${MAX_SORTED_MATCHES + 1}`,
    )
      .pluck()
      .all(values);
    if (found.length <= MAX_SORTED_MATCHES) {
      const byRowid = `WHERE p.rowid IN (SELECT value FROM json_each(@found)) ${page}`;
      const items = readProducts(selectProduct(byRowid, branch), {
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

const BY_CODE = `WHERE (p.barcode = @term OR p.sku = @term) AND ${SELLABLE_HERE}`;
/** Built once, because joining and hashing the long text would take a tenth of a look-up. */
const BY_CODE_AT_MAIN = selectProduct(BY_CODE, PRIMARY);

/**
 * Finds a product on sale in the active branch by its barcode or SKU. The branch's own comes before
 * one that all branches sell.
 */
export function findByBarcode(code: unknown): Product | null {
  const branch = currentBranch();
  const select = branch === PRIMARY ? BY_CODE_AT_MAIN : selectProduct(BY_CODE, branch);
  function find(term: string | undefined): Product | undefined {
    const products = term ? readProducts(select, { term, branch }) : [];
    return products.find(({ branchId }) => branchId !== null) ?? products[0];
  }
  const term = trimmed(code);
  const found = find(term) || find(twinCode(term)) || find(plainCode(term));
  return found ? (priced([found])[0] ?? null) : null;
}

/** Archives the product. It keeps its SKU and history, and saving it again reactivates it. */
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
