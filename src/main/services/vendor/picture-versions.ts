// The server-side version numbers of the shop logo and owner photo that this till holds.
import { sql } from '../../database/sql';
import { readStored, writeStored } from '../core/settings';

/** Marks a local change that has not been uploaded yet. */
export const PENDING = 'pending';

export type PictureVersion = number | typeof PENDING | undefined;

export const LOGO_VERSION = 'internal:vendorLogoVersion';
export const PHOTO_VERSION = 'internal:ownerPhotoVersion';

export const readVersion = (key: string): PictureVersion =>
  (readStored(key) ?? undefined) as PictureVersion;

export function writeVersion(key: string, version: PictureVersion): void {
  if (version === undefined) sql('DELETE FROM settings WHERE key = ?').run(key);
  else writeStored(key, version);
}
