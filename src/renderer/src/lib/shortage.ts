// Whether a product's stock is running out. The main process has the same rule as `lowStockExpr`.
import type { Product } from '@shared/routes/catalog';

/** Null when the product has enough stock or isn't counted. */
export function shortageOf({ trackStock, stockQty, lowStock }: Product): 'out' | 'low' | null {
  if (!trackStock) return null;
  if (stockQty <= 0) return 'out';
  return stockQty <= lowStock ? 'low' : null;
}
