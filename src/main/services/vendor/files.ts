// Picture files exchanged with the vendor server: safe names, reading, writing and downloading.
import { existsSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { extname, join } from 'node:path';
import { IMAGE_UPLOAD_MAX_BYTES } from '@shared/pictures';
import { textOf } from '@shared/values';
import { mediaDir } from '../../database/store';
import { renameFileSync } from '../../platform/rename';
import { sha256 } from '../core/credentials';
import { pinBusiness } from '../core/pin-business';

export const PICTURE_TYPES: Readonly<Partial<Record<string, string>>> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.webp': 'image/webp',
};

/** Rejects path separators, so a received picture can only be written inside the media folder. */
export const isPictureName = (name: unknown): name is string =>
  typeof name === 'string' && /^[a-z0-9_-]{1,120}\.(png|jpe?g|webp|gif)$/i.test(name);

/** The path's file name, or null if a picture can't travel under it. */
export function pictureName(path: unknown): string | null {
  const name = textOf(path).replaceAll('\\', '/').split('/').pop();
  return isPictureName(name) ? name : null;
}

function isFile(path: string): boolean {
  try {
    return statSync(path).isFile();
  } catch {
    // Also for a path that can't exist: one that is too long or contains a NUL character.
    return false;
  }
}

/** Resolves a stored path, falling back to the same file name in the media folder. */
export function findPicture(path: string): string | null {
  if (isFile(path)) return path;
  // The path may come from a till on another operating system.
  const name = path.replaceAll('\\', '/').split('/').pop();
  const inMediaDir = name && join(mediaDir(), name);
  return inMediaDir && isFile(inMediaDir) ? inMediaDir : null;
}

export const extensionOf = (path: string): string => extname(path).toLowerCase();

/** Returns null for an unsupported file type. */
export function readAsDataUrl(file: string): string | null {
  const type = PICTURE_TYPES[extensionOf(file)];
  return type ? `data:${type};base64,${readFileSync(file, 'base64')}` : null;
}

export function writeFileAtomic(file: string, bytes: string | Uint8Array): void {
  try {
    writeFileSync(`${file}.tmp`, bytes);
    renameFileSync(`${file}.tmp`, file);
  } finally {
    rmSync(`${file}.tmp`, { force: true });
  }
}

/** Returns null unless the URL points into the server's own /uploads/ or /img/ folder. */
export function resolvePublicUrl(server: string, address: string): URL | null {
  if (!URL.canParse(address, server)) return null;
  const url = new URL(address, server);
  const isPublic = url.origin === new URL(server).origin && /^\/(uploads|img)\//.test(url.pathname);
  return isPublic ? url : null;
}

interface DownloadRules {
  types: readonly string[];
  maxBytes: number;
  timeoutMs: number;
  unavailable: string;
  tooLarge: string;
}

/** Streams the body and stops at the size limit, so an endless response can't exhaust memory. */
async function fetchBytes(address: URL, rules: DownloadRules): Promise<Buffer> {
  const controller = new AbortController();
  const fail = (message: string): never => {
    controller.abort();
    throw new Error(message);
  };
  const failUnavailable = (): never => fail(rules.unavailable);
  const signal = AbortSignal.any([controller.signal, AbortSignal.timeout(rules.timeoutMs)]);
  // A redirect could lead to another device in the shop's network.
  const response = await fetch(address, { signal, redirect: 'error' }).catch(failUnavailable);
  const type = response.headers.get('content-type')?.split(';')[0]?.trim() ?? '';
  const reader = response.body?.getReader();
  if (!response.ok || !reader || !rules.types.includes(type)) return failUnavailable();
  if (Number(response.headers.get('content-length')) > rules.maxBytes) fail(rules.tooLarge);
  const chunks: Uint8Array[] = [];
  let size = 0;
  for (;;) {
    const { done, value } = await reader.read().catch(failUnavailable);
    if (done) return Buffer.concat(chunks);
    size += value.length;
    if (size > rules.maxBytes) fail(rules.tooLarge);
    chunks.push(value);
  }
}

/** Downloads into the media folder unless the file exists. `name` must be derived from the URL. */
export async function download(address: URL, name: string, rules: DownloadRules): Promise<string> {
  const file = join(mediaDir(), name);
  if (existsSync(file)) return file;
  const business = pinBusiness();
  const bytes = await fetchBytes(address, rules);
  business.assertOpen(rules.unavailable);
  writeFileAtomic(file, bytes);
  return file;
}

/** Downloads a picture from the vendor server and returns its local path. */
export async function downloadServerImage(
  server: string,
  address: string,
  prefix: string,
): Promise<string> {
  const url = resolvePublicUrl(server, address);
  if (!url) throw new Error('That image is not on this till’s server.');
  const extension = extensionOf(url.pathname);
  const hash = sha256(url.href).slice(0, 32);
  return download(url, `${prefix}-${hash}${PICTURE_TYPES[extension] ? extension : '.webp'}`, {
    types: Object.values(PICTURE_TYPES) as string[],
    maxBytes: IMAGE_UPLOAD_MAX_BYTES,
    timeoutMs: 20_000,
    unavailable: 'The image is not available.',
    tooLarge: 'The image is too large.',
  });
}
