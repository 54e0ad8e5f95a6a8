// SKUs: generates unused ones and rejects duplicates.
import { sql } from '../../database/sql';

const isUsed = (sku: string, exceptProductId = ''): boolean =>
  sql('SELECT 1 FROM products WHERE sku = ? AND id <> ?').get(sku, exceptProductId) !== undefined;

/** Returns a function that counts on from the number of products, skipping used and reserved SKUs. */
export function createSkuSequence(reserved: ReadonlySet<string> = new Set()): () => string {
  let counter = sql<number>('SELECT count(*) FROM products').pluck().get() as number;
  return () => {
    for (;;) {
      const sku = `SKU-${String(++counter).padStart(5, '0')}`;
      if (!reserved.has(sku) && !isUsed(sku)) return sku;
    }
  };
}

export const nextSku = (): string => createSkuSequence()();

export function requireUnusedSku(sku: string, productId: string): string {
  if (isUsed(sku, productId)) throw new Error(`SKU "${sku}" is already used by another product.`);
  return sku;
}
