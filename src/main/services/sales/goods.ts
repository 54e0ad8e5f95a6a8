// Stock changes caused by an order: out on payment or pay later, back in on a restocking refund.
import { sql } from '../../database/sql';
import { materialsUsed } from '../catalogue/materials';
import { adjustStock, applyMove } from '../catalogue/stock';

interface SoldLine {
  productId: string;
  qty: number;
  tracked: 0 | 1;
  recipe: string | null;
}

/** The join drops lines without a product: deleted products, free text and room charges. */
const soldLines = (orderId: string): SoldLine[] =>
  sql<SoldLine>(
    `SELECT i.product_id AS productId, i.qty, p.track_stock AS tracked, p.recipe
     FROM order_items i JOIN products p ON p.id = i.product_id
     WHERE i.order_id = ? AND i.voided = 0 ORDER BY i.rowid`,
  ).all(orderId);

const isTracked = (productId: string): boolean =>
  sql('SELECT 1 FROM products WHERE id = ? AND track_stock = 1').get(productId) !== undefined;

/** Deducts the sold products and the materials in their recipes. Call it inside a transaction. */
export function releaseStock(orderId: string, orderNo: string, userId: string): void {
  for (const { productId, qty, tracked, recipe } of soldLines(orderId)) {
    if (tracked) applyMove({ productId, delta: -qty, reason: 'sale', userId, ref: orderNo });
    for (const material of materialsUsed(recipe, qty)) {
      if (isTracked(material.productId)) {
        adjustStock(material.productId, -material.qty, 'used', userId, orderNo);
      }
    }
  }
}

/** When the order's goods left stock: on pay later, or else on payment. Null for an unknown number. */
export function getSoldAt(orderNo: string): number | null {
  const order = sql<{ soldAt: number | null }>(
    'SELECT COALESCE(credited_at, closed_at) AS soldAt FROM orders WHERE order_no = ?',
  ).get(orderNo);
  return order?.soldAt ?? null;
}

/** Reverses `releaseStock`, except for materials, which have been consumed. */
export function returnStock(orderId: string, orderNo: string, userId: string): void {
  const soldAt = getSoldAt(orderNo);
  for (const { productId, qty, tracked } of soldLines(orderId)) {
    if (tracked) adjustStock(productId, qty, 'refund', userId, orderNo, { soldAt });
  }
}
