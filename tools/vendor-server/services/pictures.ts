// Public files, each shop's logo and each owner's photo.
import type { VendorDb } from '../db';
import { HttpError, textField } from '../http';
import {
  type Context,
  file,
  publicRoute,
  type Service,
  type ShopContext,
  shopRoute,
} from '../router';

/**
 * Pictures are kept in the database and served back from it. Public ones sit in `files` under
 * their full path, and both public routes look up that path. A logo takes two rows, its bytes in
 * `files` and its current path and version in `logos`, and setLogo keeps the two in step. An
 * owner's photo stays out of `files`, so it is reached through a shop route instead.
 */
interface Picture {
  mime: string;
  bytes: Buffer;
}

/** Publishes a file at a path under /uploads/ or /img/. */
export function saveFile(db: VendorDb, path: string, { mime, bytes }: Picture): void {
  db.run(
    `INSERT INTO files VALUES (?, ?, ?)
     ON CONFLICT (path) DO UPDATE SET mime = excluded.mime, bytes = excluded.bytes`,
    path,
    mime,
    bytes,
  );
}

function serveFile({ db, path }: Context) {
  const picture = db.get<Picture>('SELECT mime, bytes FROM files WHERE path = ?', path);
  if (!picture) throw new HttpError(404, 'There is no such file.');
  return file(picture.mime, picture.bytes);
}

/** `path` is empty once the logo has been removed. */
export const getLogo = (db: VendorDb, shopId: string) =>
  db.get<{ path: string; updatedAt: number }>(
    'SELECT path, updated_at AS updatedAt FROM logos WHERE shop_id = ?',
    shopId,
  );

/** `data` is base64. */
export const getOwnerPhoto = (db: VendorDb, ownerId: string) =>
  db.get<{ mime: string; data: string; updatedAt: number }>(
    'SELECT mime, data, updated_at AS updatedAt FROM owner_photos WHERE owner_id = ?',
    ownerId,
  );

function parseDataUrl(value: unknown): { mime: string; data: string } {
  // On a mismatch `exec` returns null, and the empty array leaves both names undefined for the
  // check below. "data:image/png;base64,AAAA" gives "image/png" and "AAAA".
  const [, mime, data] =
    /^data:(image\/(?:png|jpeg|webp));base64,(.+)$/.exec(textField(value)) ?? [];
  if (!mime || !data) throw new HttpError(400, 'Send a PNG, JPG or WebP picture.');
  return { mime, data };
}

/** Increases even when two changes fall within one millisecond. */
const nextVersion = (previous = 0): number => Math.max(Date.now(), previous + 1);

function setLogo({ db, shop, body }: ShopContext) {
  const previous = getLogo(db, shop.id);
  // The row outlives a removed logo, so the version goes on rising from it. If the last version is
  // 1000 and the clock still reads 1000, this gives 1001.
  const updatedAt = nextVersion(previous?.updatedAt);
  // The old file has to be deleted here: its path holds the old version, so saving the new logo
  // under another path would not replace it.
  if (previous) db.run('DELETE FROM files WHERE path = ?', previous.path);
  let path = '';
  // A request without `logoData` removes the logo: `path` stays empty and only the version moves
  // on.
  if (body.logoData) {
    const { mime, data } = parseDataUrl(body.logoData);
    // Shop "s1" at version 1001 with "image/png" gets "/uploads/logo-s1-1001.png", so each change
    // of logo also changes its address.
    path = `/uploads/logo-${shop.id}-${updatedAt}.${mime.slice('image/'.length)}`;
    saveFile(db, path, { mime, bytes: Buffer.from(data, 'base64') });
  }
  db.run(
    `INSERT INTO logos VALUES (?, ?, ?)
     ON CONFLICT (shop_id) DO UPDATE SET path = excluded.path, updated_at = excluded.updated_at`,
    shop.id,
    path,
    updatedAt,
  );
  return { logoUpdatedAt: updatedAt };
}

function setOwnerPhoto({ db, owner, body }: ShopContext) {
  // The old version must be read before the next statement deletes its row.
  const updatedAt = nextVersion(getOwnerPhoto(db, owner.id)?.updatedAt);
  db.run('DELETE FROM owner_photos WHERE owner_id = ?', owner.id);
  if (body.data) {
    const { mime, data } = parseDataUrl(body.data);
    db.run('INSERT INTO owner_photos VALUES (?, ?, ?, ?)', owner.id, mime, data, updatedAt);
  }
  return { updatedAt };
}

export const pictures: Service = {
  tables: `
    CREATE TABLE IF NOT EXISTS files (
      path TEXT PRIMARY KEY, mime TEXT NOT NULL, bytes BLOB NOT NULL);
    CREATE TABLE IF NOT EXISTS logos (
      shop_id TEXT PRIMARY KEY REFERENCES shops ON DELETE CASCADE,
      path TEXT NOT NULL, updated_at INTEGER NOT NULL);
    CREATE TABLE IF NOT EXISTS owner_photos (
      owner_id TEXT PRIMARY KEY REFERENCES owners ON DELETE CASCADE,
      mime TEXT NOT NULL, data TEXT NOT NULL, updated_at INTEGER NOT NULL)`,
  routes: [
    publicRoute('GET /uploads/:name', serveFile),
    publicRoute('GET /img/:name', serveFile),
    shopRoute('POST /v1/shop/logo', setLogo),
    shopRoute('POST /v1/shop/owner-photo', setOwnerPhoto),
    shopRoute('POST /v1/shop/owner-photo/get', ({ db, owner }) => ({
      photo: getOwnerPhoto(db, owner.id) ?? null,
    })),
  ],
};
