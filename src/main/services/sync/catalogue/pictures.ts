// Pictures of products, categories and staff. They travel under their file name, one per request.
import { existsSync } from 'node:fs';
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { textOf } from '@shared/values';
import { sql } from '../../../database/sql';
import { getDb, mediaDir } from '../../../database/store';
import type { PinnedBusiness } from '../../core/pin-business';
import { extensionOf, PICTURE_TYPES, pictureName, writeFileAtomic } from '../../vendor/files';
import { postAsTill } from '../requests';
import type { Db } from '../rows';

export const TIMEOUT_MS = 30_000;
const PICTURES_PER_ROUND = 30;

const CATALOGUE_PICTURES = `SELECT image_path AS path FROM products WHERE image_path IS NOT NULL
  UNION ALL SELECT image FROM categories WHERE image IS NOT NULL`;

/**
 * The open databases with no picture missing. Looking for missing ones takes long in a large catalogue,
 * and a sync follows every sale.
 */
const complete = new WeakSet<Db>();

/** The path to store for a received picture. A local one that couldn't travel is kept. */
export function receivedPicture(received: unknown, localPath: unknown): string | null {
  const name = pictureName(received);
  if (!name) return pictureName(localPath) ? null : textOf(localPath) || null;
  if (name === pictureName(localPath)) return textOf(localPath);
  complete.delete(getDb());
  return join(mediaDir(), name);
}

const markOnServer = (name: string) =>
  sql('INSERT INTO catalog_media_pushed (name) VALUES (?) ON CONFLICT DO NOTHING').run(name);

/** The pictures to upload: those of the rows being sent, then any that an earlier round missed. */
export function wantedPictures(ofSentRows: unknown[]): string[] {
  const folder = mediaDir();
  const wanted = new Set<string>();
  const want = (path: unknown): void => {
    const name = pictureName(path);
    if (!name || sql('SELECT 1 FROM catalog_media_pushed WHERE name = ?').get(name)) return;
    if (existsSync(join(folder, name))) wanted.add(name);
  };
  ofSentRows.forEach(want);
  // Most paths lie in the media folder, so SQLite can rule out the uploaded ones by itself.
  const candidates = sql<{ path: string }>(
    `SELECT path FROM (${CATALOGUE_PICTURES})
     WHERE substr(path, length(?) + 2) NOT IN (SELECT name FROM catalog_media_pushed)`,
  ).all(folder);
  for (const { path } of candidates) {
    if (wanted.size >= PICTURES_PER_ROUND) break;
    want(path);
  }
  return [...wanted];
}

/** A picture that fails is offered again by a later round. */
export async function uploadPictures(names: string[], business: PinnedBusiness): Promise<void> {
  const folder = mediaDir();
  for (const name of names) {
    const data = await readFile(join(folder, name), 'base64').catch(() => null);
    if (!business.isOpen()) return;
    if (!data) continue;
    const body = { name, mime: PICTURE_TYPES[extensionOf(name)] ?? 'image/gif', data };
    const response = await postAsTill('/v1/sync/media/put', body, TIMEOUT_MS).catch(() => null);
    // Without a connection, the other pictures would each wait for their timeout too.
    if (!response || !business.isOpen()) return;
    if (response.ok) markOnServer(name);
  }
}

/** When each missing picture was last requested, so those the server lacks can't block the rest. */
const lastRequestedAt = new Map<string, number>();

/** Returns whether it made progress and more pictures are missing. */
export async function downloadPictures(business: PinnedBusiness): Promise<boolean> {
  if (complete.has(getDb())) return false;
  const folder = mediaDir();
  const files = new Set(await readdir(folder));
  if (!business.isOpen()) return false;
  const referenced = sql<{ path: string }>(
    `${CATALOGUE_PICTURES} UNION ALL SELECT photo FROM users WHERE role <> 'owner'`,
  ).all();
  const missing = [...new Set(referenced.flatMap(({ path }) => pictureName(path) ?? []))]
    .filter((name) => !files.has(name))
    .sort((a, b) => (lastRequestedAt.get(a) ?? 0) - (lastRequestedAt.get(b) ?? 0));
  if (missing.length === 0) complete.add(getDb());
  let hasReceived = false;
  for (const name of missing.slice(0, PICTURES_PER_ROUND)) {
    lastRequestedAt.set(name, Date.now());
    const response = await postAsTill('/v1/sync/media/get', { name }, TIMEOUT_MS).catch(() => null);
    if (!response || !business.isOpen()) return false;
    const data = textOf(response.json?.data);
    if (!response.ok || !data || response.json?.name !== name) continue;
    writeFileAtomic(join(folder, name), Buffer.from(data, 'base64'));
    markOnServer(name);
    lastRequestedAt.delete(name);
    hasReceived = true;
  }
  return hasReceived && missing.length > PICTURES_PER_ROUND;
}
