// Finds freely licensed product photos online and stores them with their credits.
import { randomBytes } from 'node:crypto';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { PhotoCredit, PhotoQuery, ProductPhoto } from '@shared/routes/media';
import { parseJson, trimmed } from '@shared/values';
import { sql } from '../../../database/sql';
import { mediaDir } from '../../../database/store';
import { onWhite, readPicture } from '../../../platform/pictures';
import { type PinnedBusiness, pinBusiness } from '../../core/pin-business';
import { getSettings } from '../../core/settings';
import { fitImage } from '../picture-fit';
import { type Candidate, download, type Http, lookUpBarcode, search } from './sources';

const SIZE = 640;
const JPEG_QUALITY = 88;
const MAX_PIXELS = 20_000_000;
const MAX_OPTIONS = 12;

const STRENGTH = /\d\s*(?:mg|mcg)\b/i;
const NOT_A_PRODUCT = /\b(?:seedling|tree|leaves|flower|logo|map|diagram|chart|advertisement)\b/i;
const FREE_LICENCE = /^(?:CC0|Public domain|CC[ -]BY)/i;
const PHOTO_EXTENSION = /\.(?:jpe?g|png|webp)$/i;

/** Splits into lower-case words, keeping an amount with its unit: "500 mg" gives "500mg". */
const words = (text: string): string[] =>
  text
    .toLowerCase()
    .replace(/(\d)\s+(mg|mcg|ml|g)\b/g, '$1$2')
    .match(/[\p{L}\p{N}]+/gu) ?? [];

/** A medicine needs every word, because a photo of another strength would mislead. */
function photoNameMatches(name: string, title: string, isMedical: boolean): boolean {
  const wanted = words(name);
  const inTitle = new Set(words(title));
  const hits = wanted.filter((word) => inTitle.has(word)).length;
  return hits > 0 && hits >= (isMedical ? wanted.length : Math.ceil((wanted.length * 3) / 5));
}

function isSuitable({ title, licence }: Candidate, name: string, isMedical: boolean): boolean {
  return (
    photoNameMatches(name, title, isMedical) &&
    (!NOT_A_PRODUCT.test(title) || NOT_A_PRODUCT.test(name)) &&
    PHOTO_EXTENSION.test(title) &&
    FREE_LICENCE.test(licence)
  );
}

/** Returns the candidates worth downloading, best first. */
async function findCandidates(query: PhotoQuery, limit: number, http: Http): Promise<Candidate[]> {
  const name = trimmed(query.name).slice(0, 120);
  if (name.length < 2) throw new Error('Enter the product name first.');
  const isMedical = getSettings().businessType === 'pharmacy' || STRENGTH.test(name);
  const terms = [
    name,
    trimmed(query.category).slice(0, 60),
    trimmed(query.description).slice(0, 80),
  ];
  const queries = [`${terms.filter(Boolean).join(' ')} white background`, name];
  if (limit > 1 && !isMedical) queries.push(`${name} product`);

  const responses = await Promise.allSettled([
    lookUpBarcode(http, trimmed(query.barcode), name),
    ...queries.map((text) => search(http, text)),
  ]);
  const candidates = responses.flatMap((one) => (one.status === 'fulfilled' ? one.value : []));
  if (candidates.length === 0 && responses.slice(1).every(({ status }) => status === 'rejected')) {
    throw new Error('Photo search provider is unavailable. Try again later.');
  }
  const isOnWhite = ({ title }: Candidate) => Number(/white background/i.test(title));
  return candidates
    .filter((candidate) => isSuitable(candidate, name, isMedical))
    .sort((a, b) => isOnWhite(b) - isOnWhite(a) || a.rank - b.rank);
}

async function storePhoto(
  candidate: Candidate,
  http: Http,
  business: PinnedBusiness,
): Promise<ProductPhoto> {
  const original = await download(http, candidate.url);
  const { width, height } = await readPicture(original);
  if (width * height > MAX_PIXELS) throw new Error('Product photo is too large.');
  const { bytes } = await fitImage(await onWhite(original, SIZE, JPEG_QUALITY), 'image/jpeg');

  business.assertOpen();
  const path = join(mediaDir(), `product-web-${Date.now()}-${randomBytes(4).toString('hex')}.jpg`);
  const { source, title, artist, licence, licenceUrl } = candidate;
  const modifications = 'Resized and padded on white.';
  const credit: PhotoCredit = { source, title, artist, licence, licenceUrl, modifications };
  writeFileSync(path, bytes);
  sql(
    `INSERT INTO product_photo_credits (path, credit, created_at) VALUES (?, ?, ?)
     ON CONFLICT (path) DO UPDATE SET credit = excluded.credit`,
  ).run(path, JSON.stringify(credit), Date.now());
  return { path, credit };
}

async function findPhotos(query: PhotoQuery, limit: number, http: Http): Promise<ProductPhoto[]> {
  const business = pinBusiness();
  const photos: ProductPhoto[] = [];
  const tried = new Set<string>();
  for (const candidate of await findCandidates(query, limit, http)) {
    if (photos.length === limit || !business.isOpen()) break;
    if (tried.has(candidate.url)) continue;
    tried.add(candidate.url);
    try {
      photos.push(await storePhoto(candidate, http, business));
    } catch {
      // Unusable results are common in an open collection; the next candidate takes its place.
    }
  }
  return photos;
}

export const findProductPhotos = (query: PhotoQuery, http: Http = fetch): Promise<ProductPhoto[]> =>
  findPhotos(query, MAX_OPTIONS, http);

export async function findProductPhoto(
  query: PhotoQuery,
  http: Http = fetch,
): Promise<ProductPhoto | null> {
  return (await findPhotos(query, 1, http))[0] ?? null;
}

export function productPhotoCredit(path: unknown): PhotoCredit | null {
  const credit = sql<string>('SELECT credit FROM product_photo_credits WHERE path = ?')
    .pluck()
    .get(String(path ?? '').slice(0, 1024));
  return parseJson(credit) as PhotoCredit | null;
}
