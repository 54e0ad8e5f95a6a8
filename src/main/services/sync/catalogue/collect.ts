// Gathers what one catalogue round sends: queued entries, stock moves, staff and menu rows.
import { sql } from '../../../database/sql';
import { pictureName } from '../../vendor/files';
import { getRow, type Row } from '../rows';
import { getCatalogCursor } from './cursor';
import { collectMenu, type WireMenu } from './menu';
import { collectStaff, type StaffSection } from './staff';

export const MAX_ENTRIES = 300;
export const MOVE_BATCH = 2000;

interface QueuedEntry {
  entity: string;
  id: string;
  op: string;
  /** Also the entry's version: it changes with every further edit. */
  at: number;
}

export interface CatalogSyncRequest extends StaffSection {
  since: number;
  categories: Row[];
  modifierGroups: object[];
  products: Record<string, unknown>[];
  deleted: { entity: string; id: string }[];
  moves: Row[];
  menu: WireMenu[];
}

export interface Round {
  request: CatalogSyncRequest;
  entries: QueuedEntry[];
}

const withPictureName = (row: Row): Row => ({ ...row, image: pictureName(row.image) });

function productOut(id: string): Record<string, unknown> | undefined {
  const product = sql<Row>(
    `SELECT id, sku, barcode, name, description, category_id, price, cost, tax_rate, tax_inclusive,
       material, recipe, jewel, unit, stock_qty, low_stock, track_stock, image_path AS image,
       business_type, modifier_group_ids, active, created_at, updated_at, shelf_rack, shelf_row,
       shelf_col, expiry_date, dealer, warranty_kind, warranty_qty, warranty_unit, branch_id
     FROM products WHERE id = ?`,
  ).get(id);
  if (!product) return undefined;
  const stock = sql<{ branch: string; qty: number }>(
    'SELECT branch_id AS branch, qty FROM branch_stock WHERE product_id = ?',
  ).all(id);
  const branchStock = Object.fromEntries(stock.map(({ branch, qty }) => [branch, qty]));
  return { ...withPictureName(product), branch_stock: branchStock };
}

const modifiersOf = (groupId: string): Row[] =>
  sql<Row>(
    `SELECT id, name, price_delta, is_default, sort FROM modifiers
     WHERE group_id = ? ORDER BY sort, rowid`,
  ).all(groupId);

/**
 * Marks the moves that the stock figures of products new to the server already include. This can't
 * wait for the response: if that is lost, the server has the figures and would count the moves again.
 * The index by product would walk each product's whole history.
 */
const markMovesInsideStock = (productIds: unknown[]) =>
  sql(
    `UPDATE inventory_moves INDEXED BY idx_moves_unsynced SET synced_at = ?
     WHERE synced_at IS NULL AND product_id IN (SELECT value FROM json_each(?))
       AND product_id NOT IN (SELECT entity_id FROM catalog_known)`,
  ).run(Date.now(), JSON.stringify(productIds));

const uncountedMoves = (): Row[] =>
  sql<Row>(
    `SELECT id, product_id, delta, reason, ref, user_id, created_at, branch_id
     FROM inventory_moves INDEXED BY idx_moves_unsynced
     WHERE synced_at IS NULL AND product_id IN (SELECT entity_id FROM catalog_known)
     ORDER BY created_at, rowid LIMIT ${MOVE_BATCH}`,
  ).all();

export function collect(): Round {
  const entries = sql<QueuedEntry>(
    `SELECT entity, entity_id AS id, op, at FROM catalog_outbox
     ORDER BY at, rowid LIMIT ${MAX_ENTRIES}`,
  ).all();
  const request: CatalogSyncRequest = {
    since: getCatalogCursor() ?? 0,
    categories: [],
    modifierGroups: [],
    products: [],
    deleted: [],
    moves: uncountedMoves(),
    ...collectStaff(),
    menu: collectMenu(),
  };
  for (const { entity, id, op } of entries) {
    if (entity === 'product') {
      const product = productOut(id);
      if (product) request.products.push(product);
    } else if (entity === 'category' || entity === 'modifier_group') {
      const row = getRow(entity === 'category' ? 'categories' : 'modifier_groups', id);
      if (!row || op === 'delete') request.deleted.push({ entity, id });
      else if (entity === 'category') request.categories.push(withPictureName(row));
      else request.modifierGroups.push({ ...row, modifiers: modifiersOf(id) });
    }
  }
  markMovesInsideStock(request.products.map(({ id }) => id));
  return { request, entries };
}
