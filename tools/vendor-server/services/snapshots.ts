// Each business's staff, branches and settings, from which a new till restores it.
import { requireShop, type Shop } from '../auth';
import type { VendorDb } from '../db';
import { textField } from '../http';
import { ownerRoute, type Service, shopRoute } from '../router';
import { getMedia } from './catalogue';
import { getShopDocument } from './pulse';
import { getStaff } from './staff';

export interface Snapshot {
  /** Rows of the till's `users` table. */
  users: Record<string, unknown>[];
  branches: object[];
  settings: Record<string, unknown>;
  /** Staff photos in base64. */
  media: { name: string; data: string }[];
}

/** Undefined until a till has synced the owner's staff record. */
function fromSyncedData(db: VendorDb, shop: Shop): Snapshot | undefined {
  const { users, branches } = getStaff(db, shop.id);
  if (!users.some(({ role }) => role === 'owner')) return undefined;
  const { name: storeName, businessType, currency } = shop;
  // Two tills may each have added a branch of one name, which no till can store twice.
  const byName = new Map(branches.map((branch) => [textField(branch.name).toLowerCase(), branch]));
  return {
    users,
    branches: [...byName.values()],
    settings: {
      storeName,
      businessType,
      currency,
      currencySymbol: currency,
      taxRate: 0,
      ...getShopDocument(db, shop.id, 'settings'),
      receiptTemplate: getShopDocument(db, shop.id, 'bill-design'),
    },
    media: users.flatMap(({ photo }) => getMedia(db, shop.id, textField(photo)) ?? []),
  };
}

export function getSnapshot(db: VendorDb, shop: Shop): Snapshot | undefined {
  const row = db.get<{ json: string }>('SELECT json FROM snapshots WHERE shop_id = ?', shop.id);
  return row ? JSON.parse(row.json) : fromSyncedData(db, shop);
}

/** For tests: serves this snapshot in place of what the tills have synced. */
export function saveSnapshot(db: VendorDb, shopId: string, snapshot: Snapshot): void {
  db.run(
    'INSERT INTO snapshots VALUES (?, ?) ON CONFLICT (shop_id) DO UPDATE SET json = excluded.json',
    shopId,
    JSON.stringify(snapshot),
  );
}

function bootstrap(db: VendorDb, shop: Shop) {
  const snapshot = getSnapshot(db, shop);
  if (!snapshot) return { configured: false };
  return { configured: true, shopId: shop.id, ownerAccountId: shop.ownerId, ...snapshot };
}

export const snapshots: Service = {
  tables: `CREATE TABLE IF NOT EXISTS snapshots (
    shop_id TEXT PRIMARY KEY REFERENCES shops ON DELETE CASCADE, json TEXT NOT NULL)`,
  routes: [
    ownerRoute('GET /v1/owner/shops/:id/bootstrap', ({ db, owner, params: [shopId] }) =>
      bootstrap(db, requireShop(db, owner, shopId)),
    ),
    shopRoute('POST /v1/shop/bootstrap', ({ db, shop }) => bootstrap(db, shop)),
  ],
};
