// Keeps this till's batches in line with the stock and the expiry dates that arrive. Batches themselves
// don't travel.
import { cleanExpiry } from '@shared/expiry';
import { sql } from '../../../database/sql';
import {
  type BatchOptions,
  reconcileBatches,
  refreshExpiry,
  replaceExpiry,
} from '../../catalogue/batches';
import { PRIMARY } from '../../core/active-branch';
import { requireText } from '../../vendor/fields';

/** Notes that the server has the product, and with which expiry date. */
export function markKnown(productId: unknown, expiry: unknown): void {
  sql(
    `INSERT INTO catalog_known (entity_id, expiry_date) VALUES (?, ?)
     ON CONFLICT DO UPDATE SET expiry_date = excluded.expiry_date
     WHERE expiry_date IS NOT excluded.expiry_date`,
  ).run(requireText(productId), cleanExpiry(expiry) ?? '');
}

export function reconcileAllBranches(productId: string, options?: BatchOptions): void {
  const others = sql<string>('SELECT branch_id FROM branch_stock WHERE product_id = ?')
    .pluck()
    .all(productId);
  for (const branch of [PRIMARY, ...others]) reconcileBatches(productId, branch, options);
}

/** Null if none was recorded, and empty if the product had none. */
const getKnownExpiry = (productId: string): string | null =>
  sql<{ expiry: string | null }>(
    'SELECT expiry_date AS expiry FROM catalog_known WHERE entity_id = ?',
  ).get(productId)?.expiry ?? null;

const setExpiry = (productId: string, expiry: string | null) =>
  sql('UPDATE products SET expiry_date = ? WHERE id = ?').run(expiry, productId);

/**
 * Every sale brings the product back with the date it was last saved with, which may be that of goods
 * long sold. Only a date that has changed since is news: it belongs to the goods that arrived with it,
 * or else to some in stock. `previous` is undefined for a product new to this till.
 */
export function takeExpiry(
  productId: string,
  received: string | null,
  previous: string | null | undefined,
): void {
  const known = previous === undefined ? '' : getKnownExpiry(productId);
  const isNews = received !== null && known !== null && received !== known;
  reconcileAllBranches(productId, { expiry: isNews ? received : null });
  if (isNews) replaceExpiry(productId, known || null, received);
  else if (received !== previous) {
    // Without any batch, nothing would correct the old date, and the next delivery would take it over.
    if (received === known) setExpiry(productId, previous ?? null);
    refreshExpiry(productId);
  }
}
