// The two public photo sources: Wikimedia Commons by name, and Open Food Facts by barcode.
import type { PhotoCredit } from '@shared/routes/media';
import { isRecord, listOf, recordOf, textOf } from '@shared/values';

export type Http = (url: string, init: RequestInit) => Promise<Response>;

export interface Candidate extends Omit<PhotoCredit, 'modifications'> {
  url: string;
  /** The position among its search's results; lower is better. */
  rank: number;
}

const COMMONS_API = 'https://commons.wikimedia.org/w/api.php';
const FOOD_FACTS = 'https://world.openfoodfacts.org';
const IMAGE_HOSTS = ['upload.wikimedia.org', 'thumb.wikimedia.org', 'images.openfoodfacts.org'];
const IMAGE_TYPES = ['image/jpeg', 'image/png', 'image/webp'];

const headers = { 'User-Agent': 'Pelluvo/2.0 (product catalogue image lookup)' };
const TIMEOUT_MS = 12_000;
const BARCODE_TIMEOUT_MS = 8000;
const MAX_BYTES = 8 * 1024 * 1024;
const UNRANKED = 99;

/** Follows a path into a response whose shape can't be trusted. */
const at = (value: unknown, ...path: string[]): unknown =>
  path.reduce((inner, key) => (isRecord(inner) ? inner[key] : undefined), value);

const plain = (html: unknown): string =>
  textOf(html)
    .replace(/<[^>]*>/g, '')
    .slice(0, 500);

function toCandidate(page: unknown): Candidate {
  const [info] = listOf(at(page, 'imageinfo'));
  const meta = (name: string) => at(info, 'extmetadata', name, 'value');
  const rank = at(page, 'index');
  return {
    title: textOf(at(page, 'title')).replace(/^File:/, ''),
    url: textOf(at(info, 'thumburl')) || textOf(at(info, 'url')),
    source: textOf(at(info, 'descriptionurl')),
    artist: plain(meta('Artist')),
    licence: plain(meta('LicenseShortName')),
    licenceUrl: textOf(meta('LicenseUrl')),
    rank: typeof rank === 'number' ? rank : UNRANKED,
  };
}

export async function search(http: Http, query: string): Promise<Candidate[]> {
  const parameters = new URLSearchParams({
    action: 'query',
    generator: 'search',
    gsrsearch: query,
    gsrnamespace: '6',
    gsrlimit: '8',
    prop: 'imageinfo',
    iiprop: 'url|extmetadata',
    iiurlwidth: '640',
    format: 'json',
  });
  const signal = AbortSignal.timeout(TIMEOUT_MS);
  const response = await http(`${COMMONS_API}?${parameters}`, { headers, signal });
  if (!response.ok) throw new Error('Product photo search is unavailable.');
  const pages = at(await response.json(), 'query', 'pages');
  return Object.values(recordOf(pages)).map(toCandidate);
}

/** Returns the product's front photo, if the barcode is known. */
export async function lookUpBarcode(
  http: Http,
  barcode: string,
  name: string,
): Promise<Candidate[]> {
  if (!/^\d{8,14}$/.test(barcode)) return [];
  const address = `${FOOD_FACTS}/api/v2/product/${barcode}?fields=product_name,image_front_url`;
  const response = await http(address, {
    headers,
    signal: AbortSignal.timeout(BARCODE_TIMEOUT_MS),
  });
  const body: unknown = await response.json();
  const url = textOf(at(body, 'product', 'image_front_url'));
  if (at(body, 'status') !== 1 || !url) return [];
  return [
    {
      title: `${textOf(at(body, 'product', 'product_name')) || name}.jpg`,
      url,
      source: `${FOOD_FACTS}/product/${barcode}`,
      artist: 'Open Food Facts contributors',
      licence: 'CC BY-SA 3.0',
      licenceUrl: 'https://creativecommons.org/licenses/by-sa/3.0/',
      rank: UNRANKED,
    },
  ];
}

async function boundedBody(response: Response): Promise<Buffer> {
  const chunks: Uint8Array[] = [];
  let size = 0;
  // Leaving the loop early cancels the download.
  for await (const chunk of response.body ?? []) {
    size += chunk.length;
    if (size > MAX_BYTES) throw new Error('Product photo is too large.');
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

/** The address comes from outside, so it must be on a known host and may not redirect. */
export async function download(http: Http, address: string): Promise<Buffer> {
  const url = new URL(address);
  if (url.protocol !== 'https:' || !IMAGE_HOSTS.includes(url.host)) {
    throw new Error('Product photo is not on a known host.');
  }
  const signal = AbortSignal.timeout(TIMEOUT_MS);
  const response = await http(url.href, { headers, signal, redirect: 'error' });
  const type = response.headers.get('content-type')?.split(';')[0]?.trim() ?? '';
  const length = Number(response.headers.get('content-length'));
  if (!response.ok || !IMAGE_TYPES.includes(type) || length > MAX_BYTES) {
    await response.body?.cancel();
    throw new Error('Product photo could not be downloaded.');
  }
  return boundedBody(response);
}
