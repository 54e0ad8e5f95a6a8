// Migration 4: pay-later bills, and tracking which sales the vendor server hasn't received yet.

// `vendor_dirty` counts changes. Past sales start at 1, so that a till linked later still sends them.
export const payLater = `
ALTER TABLE orders ADD COLUMN credit_phone TEXT;
ALTER TABLE orders ADD COLUMN credit_due_at INTEGER;
ALTER TABLE orders ADD COLUMN credited_at INTEGER;
ALTER TABLE orders ADD COLUMN vendor_dirty INTEGER NOT NULL DEFAULT 0;
CREATE INDEX idx_orders_vendor ON orders(vendor_dirty);
UPDATE orders SET vendor_dirty = 1 WHERE status IN ('paid', 'refunded');

ALTER TABLE vendor_link ADD COLUMN applied_resets TEXT NOT NULL DEFAULT '[]';
`;
