// SQL fragments for per-branch queries. They expect `products p` and a bound @branch.
import { PRIMARY } from '../core/active-branch';

/** True for the products that the branch sells. */
export const SOLD_HERE = '(p.branch_id IS NULL OR p.branch_id = @branch)';

/** True for the products that a scan may put on a ticket in the branch. */
export const SELLABLE_HERE = `p.active = 1 AND p.material = 0 AND ${SOLD_HERE}`;

/** The product's stock in the branch. */
export const stockExpr = (branch: string): string =>
  branch === PRIMARY
    ? 'p.stock_qty'
    : `coalesce((SELECT held.qty FROM branch_stock held
         WHERE held.product_id = p.id AND held.branch_id = @branch), 0)`;

/** True for tracked products and materials at or below their low-stock level, even if that is 0. */
export const lowStockExpr = (branch: string): string =>
  `p.track_stock = 1 AND ${stockExpr(branch)} <= p.low_stock`;
