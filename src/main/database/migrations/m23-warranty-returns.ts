// Migration 23: warranties, the items that customers bring back, and a quick look into the queue.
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

-- Each payment replaces the bill's older copy in the queue, and a till that sends to nobody never empties it.
CREATE INDEX IF NOT EXISTS idx_outbox_entity ON sync_outbox(entity_id);
`;
