// Jewellery pieces priced at the day's rates, which the shop keeps on products of their own.
import { applyRates, isPiece, rateMap } from '@shared/jewellery';
import type { Product } from '@shared/routes/catalog';
import { sql } from '../../database/sql';

/** Prices the pieces of the list. Of two cards for one purity the one saved last counts. */
export function priced(products: Product[]): Product[] {
  if (!products.some(({ jewel }) => isPiece(jewel))) return products;
  const cards = sql<{ price: number; jewel: string }>(
    `SELECT price, jewel FROM products WHERE active = 1 AND instr(jewel, 'rateOf')
     ORDER BY updated_at, rowid`,
  ).all();
  return applyRates(products, rateMap(cards));
}
