// Prices jewellery from the day's metal rates, which are stored as "rate card" products.
import { applyRates, isPiece, rateMap } from '@shared/jewellery';
import type { Product } from '@shared/routes/catalog';
import { sql } from '../../database/sql';

/** Recomputes jewellery prices. If two cards have the same purity, the last one saved wins. */
export function priced(products: Product[]): Product[] {
  if (!products.some(({ jewel }) => isPiece(jewel))) return products;
  const cards = sql<{ price: number; jewel: string }>(
    `SELECT price, jewel FROM products WHERE active = 1 AND instr(jewel, 'rateOf')
     ORDER BY updated_at, rowid`,
  ).all();
  return applyRates(products, rateMap(cards));
}
