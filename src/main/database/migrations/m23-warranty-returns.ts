// Migration 23: warranties, returned items, and an index on the receipt outbox.
export const warrantyAndReturns = `
ALTER TABLE products ADD COLUMN warranty_kind TEXT;
ALTER TABLE products ADD COLUMN warranty_qty INTEGER;
ALTER TABLE products ADD COLUMN warranty_unit TEXT;
ALTER TABLE order_items ADD COLUMN warranty TEXT;

CREATE TABLE IF NOT EXISTS product_returns (
  id TEXT PRIMARY KEY,
  product_id TEXT,
  product_name TEXT NOT NULL,
  dealer TEXT,
  qty REAL NOT NULL,
  unit TEXT NOT NULL DEFAULT 'each',
  reason TEXT NOT NULL,
  note TEXT,
  customer_name TEXT,
  receipt_no TEXT,
  refund REAL NOT NULL DEFAULT 0,
  loss REAL NOT NULL DEFAULT 0,
  restocked INTEGER NOT NULL DEFAULT 0,
  user_id TEXT,
  branch_id TEXT,
  created_at INTEGER NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_returns_created ON product_returns(created_at);
CREATE INDEX IF NOT EXISTS idx_returns_dealer ON product_returns(dealer);

-- Each payment looks up the order's queued row, and without a receipt destination the queue only grows.
CREATE INDEX IF NOT EXISTS idx_outbox_entity ON sync_outbox(entity_id);
`;
