// Migration 10: the sync state of the catalogue and of stock movements.
export const sharedCatalogue = `
CREATE TABLE catalog_outbox (
  entity TEXT NOT NULL,
  entity_id TEXT NOT NULL,
  op TEXT NOT NULL DEFAULT 'upsert',
  at REAL NOT NULL,
  PRIMARY KEY (entity, entity_id)
);

CREATE TABLE catalog_known (
  entity_id TEXT PRIMARY KEY
);

CREATE TABLE catalog_media_pushed (
  name TEXT PRIMARY KEY
);

ALTER TABLE inventory_moves ADD COLUMN synced_at INTEGER;
CREATE INDEX idx_moves_unsynced ON inventory_moves(synced_at);
`;
