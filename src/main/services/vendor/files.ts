// Pictures on their way between this till and the vendor server: their names, files and download.
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { extname, join } from 'node:path';
import { IMAGE_UPLOAD_MAX_BYTES } from '@shared/pictures';
import { mediaDir } from '../../database/store';
import { pinBusiness } from '../core/pin-business';

export const PICTURE_TYPES: Readonly<Partial<Record<string, string>>> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.webp': 'image/webp',
};

/** Only such a name travels, so a picture received always lands inside the media folder. */
export const isPictureName = (name: unknown): name is string =>
  typeof name === 'string' && /^[a-z0-9_-]{1,120}\.(png|jpe?g|webp|gif)$/i.test(name);

const isFile = (path: string): boolean =>
  statSync(path, { throwIfNoEntry: false })?.isFile() ?? false;

/** The file of a stored path: there, or under its name in the business's media folder. */
export function findPicture(path: string): string | null {
  if (isFile(path)) return path;
  // The path may come from a till with another system.
  const name = path.replaceAll('\\', '/').split('/').pop();
  const moved = name && join(mediaDir(), name);
  return moved && isFile(moved) ? moved : null;
}

export const extensionOf = (path: string): string => extname(path).toLowerCase();

/** The picture as it travels; null for a kind of file that doesn't. */
export function pictureData(file: string): string | null {
  const type = PICTURE_TYPES[extensionOf(file)];
  return type ? `data:${type};base64,${readFileSync(file, 'base64')}` : null;
}

/** Writes the file whole or not at all. */
export function writeWhole(file: string, bytes: string | Uint8Array): void {
  try {
    writeFileSync(`${file}.tmp`, bytes);
    renameSync(`${file}.tmp`, file);
  } finally {
    rmSync(`${file}.tmp`, { force: true });
  }
}

/** The full address, when it is the server's own and public; otherwise null. */
export function publicAddress(server: string, address: string): URL | null {
  if (!URL.canParse(address, server)) return null;
  const full = new URL(address, server);
  const open = full.origin === new URL(server).origin && /^\/(uploads|img)\//.test(full.pathname);
  return open ? full : null;
}

interface Download {
  types: readonly string[];
  limit: number;
  patience: number;
  unavailable: string;
  tooLarge: string;
}

/** Fetches a file piece by piece, so that an endless answer can't fill the memory. */
async function fetchBytes(address: URL, rules: Download): Promise<Buffer> {
  const stop = new AbortController();
  const refuse = (message: string): never => {
    stop.abort();
    throw new Error(message);
  };
  const lost = (): never => refuse(rules.unavailable);
  const signal = AbortSignal.any([stop.signal, AbortSignal.timeout(rules.patience)]);
  const response = await fetch(address, { signal }).catch(lost);
  const type = response.headers.get('content-type')?.split(';')[0]?.trim() ?? '';
  const reader = response.body?.getReader();
  if (!response.ok || !reader || !rules.types.includes(type)) return lost();
  if (Number(response.headers.get('content-length')) > rules.limit) refuse(rules.tooLarge);
  const pieces: Uint8Array[] = [];
  let size = 0;
  for (;;) {
    const { done, value } = await reader.read().catch(lost);
    if (done) return Buffer.concat(pieces);
    size += value.length;
    if (size > rules.limit) refuse(rules.tooLarge);
    pieces.push(value);
  }
}

/** Fetches a file into the media folder once; the name stands for its address. */
export async function download(address: URL, name: string, rules: Download): Promise<string> {
  const file = join(mediaDir(), name);
  if (existsSync(file)) return file;
  const business = pinBusiness();
  const bytes = await fetchBytes(address, rules);
  business.assertOpen(rules.unavailable);
  writeWhole(file, bytes);
  return file;
}

/** A local copy of a picture that the vendor server names. */
export async function downloadServerImage(
  server: string,
  address: string,
  prefix: string,
): Promise<string> {
  const full = publicAddress(server, address);
  if (!full) throw new Error('That image is not on this till’s server.');
  const ending = extensionOf(full.pathname);
  const hash = createHash('sha256').update(full.href).digest('hex').slice(0, 32);
  return download(full, `${prefix}-${hash}${PICTURE_TYPES[ending] ? ending : '.webp'}`, {
    types: Object.values(PICTURE_TYPES) as string[],
    limit: IMAGE_UPLOAD_MAX_BYTES,
    patience: 20_000,
    unavailable: 'The image is not available.',
    tooLarge: 'The image is too large.',
  });
}
