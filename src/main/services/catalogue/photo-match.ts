// Bulk photo import: matches files to products by file name and attaches them.
import type { Product } from '@shared/routes/catalog';
import type { ImageApplyResult, ImageMatch, ImagePair } from '@shared/routes/media';
import { plural } from '@shared/words';
import { sql, transaction } from '../../database/sql';
import { currentBranch } from '../core/active-branch';
import { audit } from '../core/audit';
import { failureText } from '../core/failure';
import { catalogChanged } from '../core/outbox';
import { pinBusiness } from '../core/pin-business';
import { SELLABLE_HERE } from './branch-view';
import { removeImage, saveProductImage } from './picture-files';
import { getProduct } from './product-row';
import { findByBarcode, listProducts } from './products';

const MAX_PRODUCTS = 5000;
const MIN_SCORE = 0.3;

/** Normalises a name: drops the extension, punctuation, and noise such as "IMG" or "copy". */
const norm = (name: string): string =>
  name
    .toLowerCase()
    // macOS writes "é" as two characters, and not every keyboard types invisible joiners.
    .normalize('NFC')
    .replace(/\p{Cf}/gu, '')
    .replace(/\.[a-z0-9]+$/, '')
    .replace(/[_.-]+/g, ' ')
    .replace(/\(\d+\)|\b(?:copy|img|image|photo|dsc)\b/g, ' ')
    .replace(/[^\p{L}\p{M}\p{N} ]/gu, ' ')
    .replace(/\s+/g, ' ')
    .trim();

interface Match {
  product: Product;
  score: number;
  reason: string;
}

interface Name {
  text: string;
  words: string[];
}

/** Split up front, because every file is compared with thousands of products. */
function toName(name: string): Name {
  const text = norm(name);
  return { text, words: text.split(' ') };
}

function compare(file: Name, product: Name): Omit<Match, 'product'> {
  if (file.text === product.text) return { score: 0.98, reason: 'Exact name' };
  if (file.text.startsWith(product.text) || product.text.startsWith(file.text)) {
    return { score: 0.85, reason: 'Name prefix' };
  }
  const hits = file.words.filter((word) => word.length > 2 && product.words.includes(word)).length;
  return {
    score: (hits / Math.max(file.words.length, product.words.length)) * 0.8,
    reason: `${plural(hits, 'word')} in common`,
  };
}

/** The ids of all products on sale by a code in lower case: there can be more than are listed. */
function loadCodes(column: 'sku' | 'barcode'): ReadonlyMap<string, string> {
  const rows = sql<[code: string, id: string]>(
    `SELECT p.${column}, p.id FROM products p WHERE p.${column} <> '' AND ${SELLABLE_HERE}`,
  );
  const codes = rows.raw().all({ branch: currentBranch() });
  return new Map(codes.map(([code, id]) => [code.toLowerCase(), id]));
}

function createMatcher(products: Product[]): (fileName: string) => Match | null {
  const skus = loadCodes('sku');
  const barcodes = loadCodes('barcode');
  const named = products
    .map((product) => ({ product, name: toName(product.name) }))
    .filter(({ name }) => name.text);

  return (fileName) => {
    const code = fileName.replace(/\.[^.]+$/, '').toLowerCase();
    const bySku = getProduct(skus.get(code) ?? '');
    if (bySku) return { product: bySku, score: 1, reason: 'SKU match' };
    const byBarcode = getProduct(barcodes.get(code) ?? '') ?? findByBarcode(code);
    if (byBarcode) return { product: byBarcode, score: 1, reason: 'Barcode match' };
    const cleaned = toName(fileName);
    if (!cleaned.text) return null;
    let best: Match | null = null;
    for (const { product, name } of named) {
      const result = compare(cleaned, name);
      if (result.score > (best?.score ?? 0)) best = { product, ...result };
    }
    return best && best.score >= MIN_SCORE ? best : null;
  };
}

export function matchImages(files: string[]): ImageMatch[] {
  const match = createMatcher(listProducts({ limit: MAX_PRODUCTS }).items);
  return files.map((file) => {
    const fileName = file.split(/[\\/]/).at(-1) ?? '';
    const found = match(fileName);
    return {
      file,
      fileName,
      productId: found?.product.id ?? null,
      productName: found?.product.name ?? null,
      score: Math.round((found?.score ?? 0) * 100) / 100,
      reason: found?.reason ?? 'No product matched this filename',
      alreadyHasImage: Boolean(found?.product.imagePath),
    };
  });
}

async function attach(file: string, productId: string): Promise<void> {
  const business = pinBusiness();
  const product = getProduct(productId);
  if (!product) throw new Error('That product no longer exists.');
  const path = await saveProductImage(productId, file);
  business.assertOpen('Another business was opened. Attach the photos again.');
  transaction(() => {
    sql('UPDATE products SET image_path = ?, updated_at = ? WHERE id = ?').run(
      path,
      Date.now(),
      productId,
    );
    catalogChanged('product', productId);
  });
  removeImage(product.imagePath);
}

/** Attaches each photo to its product. Failures are collected in the result and don't stop the rest. */
export async function applyImages(pairs: ImagePair[], userId: string): Promise<ImageApplyResult> {
  const business = pinBusiness();
  const result: ImageApplyResult = { applied: 0, skipped: 0, errors: [] };
  for (const { file, productId } of pairs) {
    if (!productId) {
      result.skipped++;
      continue;
    }
    try {
      await attach(file, productId);
      result.applied++;
    } catch (error) {
      result.errors.push({ file, message: failureText(error) });
    }
  }
  // Don't write this audit entry into a business that was opened in the meantime.
  if (!business.isOpen()) return result;
  const { applied, skipped, errors } = result;
  audit(userId, 'product.images_bulk_applied', 'product', null, {
    applied,
    skipped,
    errors: errors.length,
  });
  return result;
}
