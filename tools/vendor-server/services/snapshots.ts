// Each business's staff, branches and settings, from which a new till restores it.
import { requireShop, type Shop } from '../auth';
import type { VendorDb } from '../db';
import { ownerRoute, type Service, shopRoute } from '../router';

export interface Snapshot {
  /** Rows of the till's `users` table. */
  users: Record<string, unknown>[];
  branches: object[];
  settings: Record<string, unknown>;
  /** Staff photos in base64. */
  media: { name: string; data: string }[];
}

export function getSnapshot(db: VendorDb, shopId: string): Snapshot | undefined {
  const row = db.get<{ json: string }>('SELECT json FROM snapshots WHERE shop_id = ?', shopId);
  return row && JSON.parse(row.json);
}

export function saveSnapshot(db: VendorDb, shopId: string, snapshot: Snapshot): void {
  db.run(
    'INSERT INTO snapshots VALUES (?, ?) ON CONFLICT (shop_id) DO UPDATE SET json = excluded.json',
    shopId,
    JSON.stringify(snapshot),
  );
}

function bootstrap(db: VendorDb, shop: Shop) {
  const snapshot = getSnapshot(db, shop.id);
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
