// The owner's photo, the same on every till of the business.
import { join } from 'node:path';
import { isRecord } from '@shared/values';
import { sql } from '../../database/sql';
import { mediaDir } from '../../database/store';
import { pinBusiness } from '../core/pin-business';
import { findPicture, pictureData, writeWhole } from './files';
import { PENDING, PHOTO_VERSION, readVersion, writeVersion } from './picture-versions';
import { type Json, sendAsTill, textOf } from './requests';

const PATIENCE = 30_000;

/** Shares the photo, or (null) its removal. What fails now is shared at the next check-in. */
export async function pushOwnerPhoto(photo: string | null): Promise<void> {
  const file = photo && findPicture(photo);
  const data = file ? pictureData(file) : null;
  if (photo && !data) return;
  const business = pinBusiness();
  // A connection that fails says as much as a refusal: the change still waits.
  const answer = await sendAsTill('/v1/shop/owner-photo', { data }, PATIENCE).catch(() => null);
  if (!business.isOpen()) return;
  const version = answer?.json?.updatedAt;
  writeVersion(PHOTO_VERSION, answer?.ok ? (version as number | undefined) : PENDING);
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

/** Takes up the photo that the server reports, unless a change made here still waits to be shared. */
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
  const answer = await sendAsTill('/v1/shop/owner-photo/get', {}, PATIENCE);
  const photo = answer?.ok ? answer.json?.photo : null;
  // The owner may have chosen another photo meanwhile; that one goes up instead.
  if (!business.isOpen() || firstOwner()?.photo !== owner.photo) return;
  if (!isRecord(photo) || !textOf(photo.data)) return;
  const updatedAt = Number(photo.updatedAt) || 0;
  const ending = { 'image/png': '.png', 'image/jpeg': '.jpg' }[textOf(photo.mime)] ?? '.webp';
  // Restored accounts have ids of the server's making.
  const name = owner.id.replace(/[^a-z0-9_-]/gi, '');
  const file = join(mediaDir(), `staff-${name}-${updatedAt}${ending}`);
  writeWhole(file, Buffer.from(textOf(photo.data), 'base64'));
  setPhoto(owner.id, file);
  writeVersion(PHOTO_VERSION, updatedAt);
}
