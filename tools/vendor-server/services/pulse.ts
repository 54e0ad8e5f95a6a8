// The tills' regular check-in, and the settings and bill design that they report.
import { isRecord } from '@shared/values';
import type { VendorDb } from '../db';
import { textField } from '../http';
import { type Service, type ShopContext, shopRoute } from '../router';
import { getLogo, getOwnerPhoto } from './pictures';

/** "pulse/…" holds the last check-in of the till with that device id. */
type DocumentName = 'settings' | 'bill-design' | `pulse/${string}`;

/**
 * Returns undefined if the shop has no document of that name, and leaves the default to the
 * caller.
 */
export function getShopDocument(
  db: VendorDb,
  shopId: string,
  name: DocumentName,
): Record<string, unknown> | undefined {
  const row = db.get<{ json: string }>(
    'SELECT json FROM shop_documents WHERE shop_id = ? AND name = ?',
    shopId,
    name,
  );
  return row && JSON.parse(row.json);
}

/**
 * Replaces the whole document, with no merging of old and new fields.
 */
function saveShopDocument(db: VendorDb, shopId: string, name: DocumentName, value: object): void {
  db.run(
    'INSERT INTO shop_documents VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET json = excluded.json',
    shopId,
    name,
    JSON.stringify(value),
  );
}

/** The practice server has no support desk, so it never issues a password reset. */
function checkIn({ db, shop, owner, body: { settings, ...report } }: ShopContext) {
  const deviceId = isRecord(report.device) ? textField(report.device.fingerprint) : '';
  // Each device id has its own report, while the settings are kept apart under one name for the
  // whole shop, so the last till to report them wins.
  saveShopDocument(db, shop.id, `pulse/${deviceId}`, report);
  // A check-in without a settings record leaves the stored settings as they were.
  if (isRecord(settings)) saveShopDocument(db, shop.id, 'settings', settings);
  const photo = getOwnerPhoto(db, owner.id);
  // Only the photo's version is sent. A till can compare it with its own copy and fetch the
  // picture by the owner-photo route.
  return {
    logo: getLogo(db, shop.id) ?? null,
    ownerPhoto: photo ? { updatedAt: photo.updatedAt } : null,
    resets: [],
  };
}

function exchangeDesign({ db, shop, body: { template, overwrite } }: ShopContext) {
  // The first design sent is stored. After that a template is ignored unless `overwrite` is
  // exactly true, and the till gets the stored design back.
  if (isRecord(template) && (overwrite === true || !getShopDocument(db, shop.id, 'bill-design'))) {
    saveShopDocument(db, shop.id, 'bill-design', template);
  }
  // Read after the save, so the answer is the design now in force, or undefined if there is none.
  return { template: getShopDocument(db, shop.id, 'bill-design') };
}

export const pulse: Service = {
  tables: `CREATE TABLE IF NOT EXISTS shop_documents (
    shop_id TEXT NOT NULL REFERENCES shops ON DELETE CASCADE, name TEXT NOT NULL,
    json TEXT NOT NULL, PRIMARY KEY (shop_id, name))`,
  routes: [
    shopRoute('POST /v1/pulse', checkIn),
    shopRoute('POST /v1/shop/bill-design', exchangeDesign),
  ],
};
