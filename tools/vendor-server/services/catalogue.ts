// A shop's shared catalogue and its pictures. The last write of an entry wins, except for stock,
// which only moves change. Each write gets the shop's next sequence number, which is the cursor.
import { isRecord, type Json, recordsOf } from '@shared/values';
import { isPictureName } from '../../../src/main/services/vendor/files';
import type { VendorDb } from '../db';
import { HttpError, textField } from '../http';
import { type Service, type ShopContext, shopRoute } from '../router';
import { digest } from '../secrets';
import { exchangeStaff } from './staff';

const PAGE_PRODUCTS = 500;
/** The key of the main branch in a `Stock`. */
const MAIN = '';

type Stock = Record<string, number>;

interface StoredProduct {
  fields: Json;
  stock: Stock;
  /** The request that brought the product, and the stock figures in it. */
  origin: { request: string; stock: Stock; updatedAt: number };
}

type Shop = Pick<ShopContext, 'db'> & { shopId: string };

function lastSeq({ db, shopId }: Shop): number {
  const last = db.get<{ seq: number | null }>(
    'SELECT max(seq) AS seq FROM catalogue WHERE shop_id = ?',
    shopId,
  );
  return last?.seq ?? 0;
}

/** Null for a deleted entry. */
function getEntry<Value>({ db, shopId }: Shop, entity: string, id: string): Value | null {
  const row = db.get<{ json: string }>(
    'SELECT json FROM catalogue WHERE shop_id = ? AND entity = ? AND id = ?',
    shopId,
    entity,
    id,
  );
  return row ? JSON.parse(row.json) : null;
}

function putEntry(shop: Shop, entity: string, id: string, value: object | null): void {
  if (!id) throw new HttpError(400, 'A catalogue entry needs an id.');
  shop.db.run(
    `INSERT INTO catalogue (shop_id, entity, id, seq, json) VALUES (?, ?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET seq = excluded.seq, json = excluded.json`,
    shop.shopId,
    entity,
    id,
    lastSeq(shop) + 1,
    JSON.stringify(value),
  );
}

const getProduct = (shop: Shop, id: string) => getEntry<StoredProduct>(shop, 'product', id);

function putCategory(shop: Shop, category: Json): void {
  const id = textField(category.id);
  const isNew = !getEntry(shop, 'category', id);
  putEntry(shop, 'category', id, category);
  if (!isNew) return;
  // Tills that got these products first have stored them without a category.
  const products = shop.db.all<{ id: string }>(
    'SELECT id FROM catalogue WHERE shop_id = ? AND category_id = ?',
    shop.shopId,
    id,
  );
  for (const { id } of products) putEntry(shop, 'product', id, getProduct(shop, id));
}

function addStock(stock: Stock, branch: string, delta: unknown): void {
  stock[branch] = Math.round(((stock[branch] ?? 0) + (Number(delta) || 0)) * 1e6) / 1e6;
}

/** Two tills that work offline generate the same SKUs. The later product gets a suffix. */
function unusedSku({ db, shopId }: Shop, wanted: string, id: string): string {
  for (let attempt = 1; ; attempt++) {
    const sku = attempt === 1 ? wanted : `${wanted}-${attempt}`;
    const isUsed = db.get(
      'SELECT 1 FROM catalogue WHERE shop_id = ? AND sku = ? AND id <> ?',
      shopId,
      sku,
      id,
    );
    if (!isUsed) return sku;
  }
}

/** Returns the SKU under which the product is stored. */
function putProduct(
  shop: Shop,
  { stock_qty, branch_stock, ...fields }: Json,
  request: string,
): string {
  const id = textField(fields.id);
  const sku = unusedSku(shop, textField(fields.sku), id);
  const updatedAt = Number(fields.updated_at) || 0;
  const product = getProduct(shop, id) ?? { stock: {}, origin: { request, stock: {}, updatedAt } };
  // A till that missed the response sends the product as new again, with the sales made since then
  // inside its figures instead of as moves.
  if (product.origin.request === request && updatedAt >= product.origin.updatedAt) {
    const stock = { ...(isRecord(branch_stock) && branch_stock), [MAIN]: stock_qty } as Stock;
    for (const [branch, qty] of Object.entries(product.origin.stock))
      addStock(product.stock, branch, -Number(qty));
    for (const [branch, qty] of Object.entries(stock)) addStock(product.stock, branch, qty);
    product.origin = { request, stock, updatedAt };
  }
  putEntry(shop, 'product', id, { ...product, fields: { ...fields, sku } });
  return sku;
}

/** Counts a move only once, but returns its product again each time: the till needs the figure. */
function applyMove(shop: Shop, move: Json): string {
  const moveId = textField(move.id);
  const productId = textField(move.product_id);
  const product = getProduct(shop, productId);
  if (product) {
    const isNew = shop.db.run(
      'INSERT OR IGNORE INTO stock_moves VALUES (?, ?)',
      shop.shopId,
      moveId,
    );
    if (isNew) addStock(product.stock, textField(move.branch_id), move.delta);
    putEntry(shop, 'product', productId, product);
  }
  return moveId;
}

function wireProduct({ fields, stock }: StoredProduct, deletedBranches: string[]): Json {
  const branches = Object.entries(stock).filter(
    ([id]) => id !== MAIN && !deletedBranches.includes(id),
  );
  return { ...fields, stock_qty: stock[MAIN], branch_stock: Object.fromEntries(branches) };
}

/** Only products are paged, so that none arrives before its category. */
function changesSince(shop: Shop, since: number, deletedBranches: string[]) {
  const changed = (entity: string, limit = -1) =>
    shop.db
      .all<{ id: string; seq: number; json: string }>(
        'SELECT id, seq, json FROM catalogue WHERE shop_id = ? AND entity = ? AND seq > ? ORDER BY seq LIMIT ?',
        shop.shopId,
        entity,
        since,
        limit,
      )
      .map(({ id, seq, json }) => ({ entity, id, seq, value: JSON.parse(json) }));
  const categories = changed('category');
  const groups = changed('modifier_group');
  const products = changed('product', PAGE_PRODUCTS);
  const pageEnd = products[PAGE_PRODUCTS - 1]?.seq;
  return {
    categories: categories.flatMap(({ value }) => value ?? []),
    modifierGroups: groups.flatMap(({ value }) => value ?? []),
    deleted: [...categories, ...groups].flatMap(({ entity, id, value }) =>
      value ? [] : { entity, id },
    ),
    products: products.map(({ value }) => wireProduct(value, deletedBranches)),
    cursor: pageEnd ?? lastSeq(shop),
    more: pageEnd !== undefined,
  };
}

function exchange({ db, shop: { id: shopId }, body, headers }: ShopContext) {
  const shop = { db, shopId };
  const since = Number(body.since) || 0;
  // A till's cursor stays the same until it has applied a response.
  const request = `${digest(textField(headers['x-shop-key']))}/${since}`;
  for (const category of recordsOf(body.categories)) putCategory(shop, category);
  for (const group of recordsOf(body.modifierGroups))
    putEntry(shop, 'modifier_group', textField(group.id), group);
  for (const { entity, id } of recordsOf(body.deleted)) {
    if (entity === 'category' || entity === 'modifier_group')
      putEntry(shop, entity, textField(id), null);
  }
  const skus: Record<string, string> = {};
  for (const product of recordsOf(body.products)) {
    const sku = putProduct(shop, product, request);
    if (sku !== product.sku) skus[textField(product.id)] = sku;
  }
  const appliedMoves = recordsOf(body.moves).map((move) => applyMove(shop, move));
  const { staff, menu } = exchangeStaff(db, shopId, body);
  return { skus, appliedMoves, staff, menu, ...changesSince(shop, since, staff.deletedBranches) };
}

/** `data` is base64. */
export const getMedia = (db: VendorDb, shopId: string, name: string) =>
  db.get<{ name: string; data: string }>(
    'SELECT name, data FROM catalogue_media WHERE shop_id = ? AND name = ?',
    shopId,
    name,
  );

export const catalogue: Service = {
  tables: `
    CREATE TABLE IF NOT EXISTS catalogue (
      shop_id TEXT NOT NULL REFERENCES shops ON DELETE CASCADE, entity TEXT NOT NULL,
      id TEXT NOT NULL, seq INTEGER NOT NULL, json TEXT NOT NULL,
      sku TEXT AS (json ->> '$.fields.sku'), category_id TEXT AS (json ->> '$.fields.category_id'),
      PRIMARY KEY (shop_id, entity, id));
    CREATE INDEX IF NOT EXISTS catalogue_seq ON catalogue (shop_id, seq);
    CREATE INDEX IF NOT EXISTS catalogue_entity_seq ON catalogue (shop_id, entity, seq);
    CREATE INDEX IF NOT EXISTS catalogue_sku ON catalogue (shop_id, sku);
    CREATE INDEX IF NOT EXISTS catalogue_category ON catalogue (shop_id, category_id);
    CREATE TABLE IF NOT EXISTS stock_moves (
      shop_id TEXT NOT NULL REFERENCES shops ON DELETE CASCADE, id TEXT NOT NULL,
      PRIMARY KEY (shop_id, id));
    CREATE TABLE IF NOT EXISTS catalogue_media (
      shop_id TEXT NOT NULL REFERENCES shops ON DELETE CASCADE, name TEXT NOT NULL,
      data TEXT NOT NULL, PRIMARY KEY (shop_id, name))`,
  routes: [
    shopRoute('POST /v1/sync/catalog', exchange),
    shopRoute('POST /v1/sync/media/put', ({ db, shop, body: { name, data } }) => {
      if (!isPictureName(name) || !textField(data))
        throw new HttpError(400, 'Send a picture and its file name.');
      db.run(
        'INSERT INTO catalogue_media VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET data = excluded.data',
        shop.id,
        name,
        textField(data),
      );
      return { ok: true };
    }),
    shopRoute('POST /v1/sync/media/get', ({ db, shop, body }) => {
      const picture = getMedia(db, shop.id, textField(body.name));
      if (!picture) throw new HttpError(404, 'There is no such picture.');
      return picture;
    }),
  ],
};
