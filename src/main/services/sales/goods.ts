// The goods of a bill: out of stock when it is settled, back when they are returned with a refund.
import { sql } from '../../database/sql';
import { materialsUsed } from '../catalogue/materials';
import { adjustStock } from '../catalogue/stock';

interface Sold {
  productId: string;
  qty: number;
  tracked: 0 | 1;
  recipe: string | null;
}

/** The lines whose product still exists; room charges have none. */
const soldProducts = (orderId: string): Sold[] =>
  sql<Sold>(
    `SELECT i.product_id AS productId, i.qty, p.track_stock AS tracked, p.recipe
     FROM order_items i JOIN products p ON p.id = i.product_id
     WHERE i.order_id = ? AND i.voided = 0 ORDER BY i.rowid`,
  ).all(orderId);

const isTracked = (productId: string): boolean =>
  sql('SELECT 1 FROM products WHERE id = ? AND track_stock = 1').get(productId) !== undefined;

/** Takes out what was sold, and the materials that the sold services used up. */
export function releaseStock(orderId: string, orderNo: string, userId: string): void {
  for (const { productId, qty, tracked, recipe } of soldProducts(orderId)) {
    if (tracked) adjustStock(productId, -qty, 'sale', userId, orderNo);
    for (const material of materialsUsed(recipe, qty)) {
      if (isTracked(material.productId)) {
        adjustStock(material.productId, -material.qty, 'used', userId, orderNo);
      }
    }
  }
}

/** Puts back what `releaseStock` took out, except the materials: they are used up. */
export function returnStock(orderId: string, orderNo: string, userId: string): void {
  for (const { productId, qty, tracked } of soldProducts(orderId)) {
    if (tracked) adjustStock(productId, qty, 'refund', userId, orderNo);
  }
}
