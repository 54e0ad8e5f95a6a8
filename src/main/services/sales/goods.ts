// Stock changes caused by an order: out on payment or pay later, back in on a restocking refund.
import { isStayCharge } from '@shared/kitchen';
import { sql } from '../../database/sql';
import { materialsUsed } from '../catalogue/materials';
import { adjustStock, applyMove, recordMove, type StockMove } from '../catalogue/stock';
import { currentBranch, inBranch } from '../core/active-branch';

interface Goods {
  productId: string;
  /** Null if this till doesn't have the product. */
  tracked: 0 | 1 | null;
  /** The one branch that sells them, or null if all do. */
  ownBranch: string | null;
}

interface SoldLine extends Goods {
  qty: number;
  recipe: string | null;
}

/** Leaves out free text and room charges, which aren't products. */
const soldLines = (orderId: string): SoldLine[] =>
  sql<SoldLine>(
    `SELECT i.product_id AS productId, i.qty, p.track_stock AS tracked, p.branch_id AS ownBranch,
       p.recipe
     FROM order_items i LEFT JOIN products p ON p.id = i.product_id
     WHERE i.order_id = ? AND i.voided = 0 AND i.product_id IS NOT NULL ORDER BY i.rowid`,
  )
    .all(orderId)
    .filter((line) => !isStayCharge(line));

const getGoods = (productId: string): Goods =>
  sql<Goods>(
    `SELECT id AS productId, track_stock AS tracked, branch_id AS ownBranch
     FROM products WHERE id = ?`,
  ).get(productId) ?? { productId, tracked: null, ownBranch: null };

/**
 * Runs `work` in the branch whose stock the goods belong to. That is the active one, except for goods
 * that another branch alone sells: no screen lists them here.
 */
export const inStockBranch = (ownBranch: string | null, work: () => void): void =>
  inBranch(ownBranch ?? currentBranch(), work);

function moveGoods(
  { productId, tracked, ownBranch }: Goods,
  change: Omit<StockMove, 'productId'>,
  soldAt: number | null = null,
): void {
  const { delta, reason, userId, ref } = change;
  // A ticket can arrive from another till before its products. The catalogue sync counts the move
  // once it brings the product.
  if (tracked === null) recordMove({ productId, ...change });
  if (!tracked) return;
  inStockBranch(ownBranch, () => {
    if (reason === 'sale') applyMove({ productId, ...change });
    else adjustStock(productId, delta, reason, userId, ref, { soldAt });
  });
}

/** Deducts the sold products and the materials in their recipes. Call it inside a transaction. */
export function releaseStock(orderId: string, ref: string, userId: string): void {
  for (const { qty, recipe, ...goods } of soldLines(orderId)) {
    moveGoods(goods, { delta: -qty, reason: 'sale', userId, ref });
    for (const material of materialsUsed(recipe, qty)) {
      const used = { delta: -material.qty, reason: 'used', userId, ref };
      moveGoods(getGoods(material.productId), used);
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
export function returnStock(orderId: string, ref: string, userId: string): void {
  const soldAt = getSoldAt(ref);
  for (const { qty, ...goods } of soldLines(orderId)) {
    moveGoods(goods, { delta: qty, reason: 'refund', userId, ref }, soldAt);
  }
}
