// Keeps the owner's photo in sync across the business's tills.
import { join } from 'node:path';
import { isRecord, type Json, textOf } from '@shared/values';
import { sql } from '../../database/sql';
import { mediaDir } from '../../database/store';
import { pinBusiness } from '../core/pin-business';
import { findPicture, readAsDataUrl, writeFileAtomic } from './files';
import { PENDING, PHOTO_VERSION, readVersion, writeVersion } from './picture-versions';
import { sendAsTill } from './requests';

const TIMEOUT_MS = 30_000;

/** Uploads the photo, or removes it (null). A failed upload is retried at the next pulse. */
export async function pushOwnerPhoto(photo: string | null): Promise<void> {
  const file = photo && findPicture(photo);
  const data = file ? readAsDataUrl(file) : null;
  if (photo && !data) return;
  const business = pinBusiness();
  // Marked before the upload, so that neither a pulse nor a crash during it loses the change.
  writeVersion(PHOTO_VERSION, PENDING);
  const response = await sendAsTill('/v1/shop/owner-photo', { data }, TIMEOUT_MS).catch(() => null);
  if (!response?.ok || !business.isOpen()) return;
  writeVersion(PHOTO_VERSION, response.json?.updatedAt as number | undefined);
}

interface Owner {
  id: string;
  photo: string | null;
}

const firstOwner = (): Owner | undefined =>
  sql<Owner>(
    `SELECT id, photo FROM users WHERE role = 'owner' AND active = 1 ORDER BY created_at, rowid`,
  ).get();

const setPhoto = (userId: string, photo: string | null): void => {
  sql('UPDATE users SET photo = ? WHERE id = ?').run(photo, userId);
};

/** Applies the photo that the server reports. A pending local change is uploaded instead. */
export async function followOwnerPhoto(reported: Json | null): Promise<void> {
  const owner = firstOwner();
  if (!owner) return;
  const version = readVersion(PHOTO_VERSION);
  if (version === PENDING) return pushOwnerPhoto(owner.photo);
  if (!reported) {
    if (version === undefined) {
      if (owner.photo && findPicture(owner.photo)) await pushOwnerPhoto(owner.photo);
      return;
    }
    setPhoto(owner.id, null);
    writeVersion(PHOTO_VERSION, undefined);
    return;
  }
  if ((Number(reported.updatedAt) || 0) === version) return;
  const business = pinBusiness();
  const response = await sendAsTill('/v1/shop/owner-photo/get', {}, TIMEOUT_MS);
  const photo = response?.ok ? response.json?.photo : null;
  // If the owner chose another photo during the download, the local one wins.
  if (!business.isOpen() || firstOwner()?.photo !== owner.photo) return;
  if (!isRecord(photo) || !textOf(photo.data)) return;
  const updatedAt = Number(photo.updatedAt) || 0;
  const extension = { 'image/png': '.png', 'image/jpeg': '.jpg' }[textOf(photo.mime)] ?? '.webp';
  // A restored account's id comes from the server, so it may not be safe in a file name.
  const name = owner.id.replace(/[^a-z0-9_-]/gi, '');
  const file = join(mediaDir(), `staff-${name}-${updatedAt}${extension}`);
  writeFileAtomic(file, Buffer.from(textOf(photo.data), 'base64'));
  setPhoto(owner.id, file);
  writeVersion(PHOTO_VERSION, updatedAt);
}
