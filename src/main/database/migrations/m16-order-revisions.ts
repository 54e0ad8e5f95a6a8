// Migration 16: an order's revision, and the newest one its receipt destination has acknowledged.
export const orderRevisions = `
ALTER TABLE orders ADD COLUMN sync_revision INTEGER NOT NULL DEFAULT 0;
ALTER TABLE orders ADD COLUMN sync_base_revision INTEGER NOT NULL DEFAULT 0;
`;
