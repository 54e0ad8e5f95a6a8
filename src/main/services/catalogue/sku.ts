// SKUs: generates unused ones and rejects duplicates.
import { sql } from '../../database/sql';

const findUser = (sku: string, exceptProductId = '') =>
  sql<{ active: 0 | 1 }>('SELECT active FROM products WHERE sku = ? AND id <> ?').get(
    sku,
    exceptProductId,
  );

/** Returns a function that counts on from the number of products, skipping used and reserved SKUs. */
export function createSkuSequence(reserved: ReadonlySet<string> = new Set()): () => string {
  let counter = sql<number>('SELECT count(*) FROM products').pluck().get() as number;
  return () => {
    for (;;) {
      const sku = `SKU-${String(++counter).padStart(5, '0')}`;
      if (!reserved.has(sku) && !findUser(sku)) return sku;
    }
  };
}

export const nextSku = (): string => createSkuSequence()();

export function requireUnusedSku(sku: string, productId: string): string {
  const user = findUser(sku, productId);
  if (!user) return sku;
  // The stock list doesn't show archived products unless asked to.
  const product = user.active ? 'another product' : 'an archived product';
  throw new Error(`SKU "${sku}" is already used by ${product}.`);
}
