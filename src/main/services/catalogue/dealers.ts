// Stock and sales per dealer. A dealer is only a name on products; it has no table of its own.
import { cleanDealer } from '@shared/dealer';
import type { DealerProductRow, DealerReport, DealerRow } from '@shared/routes/dealers';
import { sql } from '../../database/sql';
import { currentBranch } from '../core/active-branch';
import { SOLD_HERE, stockExpr } from './branch-view';
import { NOT_CUSTOM_PRICE } from './products';

/** Lines of paid and pay-later orders between @from and @to. */
const SOLD = `orders o JOIN order_items i ON i.order_id = o.id
  AND o.status IN ('paid', 'credit') AND i.voided = 0 AND o.created_at BETWEEN @from AND @to`;

const IS_LISTED = `p.active = 1 AND ${NOT_CUSTOM_PRICE} AND ${SOLD_HERE}`;

export const dealerNames = (): string[] =>
  sql<string>(`SELECT DISTINCT dealer FROM products WHERE dealer <> '' ORDER BY dealer`)
    .pluck()
    .all() as string[];

export function dealerReport(from: number, to: number): DealerReport {
  const branch = currentBranch();
  const stock = stockExpr(branch);
  const rows = new Map<string, DealerRow>();
  const add = (part: Partial<DealerRow> & { dealer: string }) => {
    const empty = {
      products: 0,
      stockQty: 0,
      stockValue: 0,
      soldQty: 0,
      sales: 0,
      cost: 0,
      bills: 0,
    };
    rows.set(part.dealer, { ...empty, ...rows.get(part.dealer), ...part });
  };
  sql<Pick<DealerRow, 'dealer' | 'products' | 'stockQty' | 'stockValue'>>(
    `SELECT coalesce(p.dealer, '') AS dealer, count(*) AS products,
       total(iif(p.track_stock, ${stock}, 0)) AS stockQty,
       total(iif(p.track_stock, ${stock} * p.cost, 0)) AS stockValue
     FROM products p WHERE ${IS_LISTED} GROUP BY 1`,
  )
    .all({ branch })
    .forEach(add);
  sql<Pick<DealerRow, 'dealer' | 'soldQty' | 'sales' | 'cost' | 'bills'>>(
    `SELECT coalesce(p.dealer, '') AS dealer, total(i.qty) AS soldQty, total(i.line_total) AS sales,
       total(i.qty * p.cost) AS cost, count(DISTINCT o.id) AS bills
     FROM ${SOLD} JOIN products p ON p.id = i.product_id GROUP BY 1`,
  )
    .all({ from, to })
    .forEach(add);
  const dealers = [...rows.values()].sort(
    (a, b) =>
      Number(a.dealer === '') - Number(b.dealer === '') ||
      b.sales - a.sales ||
      a.dealer.localeCompare(b.dealer),
  );
  return { from, to, dealers };
}

/**
 * The dealer's products, with the active branch's stock and all branches' sales.
 * An empty name selects the products without a dealer.
 */
export function dealerProducts(dealer: unknown, from: number, to: number): DealerProductRow[] {
  const branch = currentBranch();
  return sql<DealerProductRow>(
    `WITH sold AS (
       SELECT i.product_id, sum(i.qty) AS qty, sum(i.line_total) AS sales
       FROM ${SOLD} GROUP BY i.product_id
     )
     SELECT p.id, p.name, p.unit, iif(p.track_stock, ${stockExpr(branch)}, 0) AS stockQty,
       coalesce(sold.qty, 0) AS soldQty, coalesce(sold.sales, 0) AS sales,
       coalesce(sold.qty, 0) * p.cost AS cost
     FROM products p LEFT JOIN sold ON sold.product_id = p.id
     WHERE ${IS_LISTED} AND coalesce(p.dealer, '') = @dealer
     ORDER BY sales DESC, p.name LIMIT 1000`,
  ).all({ branch, from, to, dealer: cleanDealer(dealer) ?? '' });
}
