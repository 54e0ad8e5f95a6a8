// Migration 22: stock batches with their own quantity and expiry, and GST payments.
export const batchesAndGst = `
CREATE INDEX IF NOT EXISTS idx_moves_created ON inventory_moves(created_at);

CREATE TABLE IF NOT EXISTS stock_batches (
  id TEXT PRIMARY KEY,
  product_id TEXT NOT NULL,
  branch_id TEXT,
  qty_in REAL NOT NULL,
  qty_left REAL NOT NULL,
  expiry_date TEXT,
  received_at INTEGER NOT NULL,
  user_id TEXT,
  note TEXT
);
CREATE INDEX IF NOT EXISTS idx_batches_product ON stock_batches(product_id, branch_id);

CREATE TABLE IF NOT EXISTS gst_payments (
  id TEXT PRIMARY KEY,
  paid_on TEXT NOT NULL,
  period_from TEXT,
  period_to TEXT,
  cgst REAL NOT NULL DEFAULT 0,
  sgst REAL NOT NULL DEFAULT 0,
  igst REAL NOT NULL DEFAULT 0,
  reference TEXT,
  note TEXT,
  user_id TEXT,
  created_at INTEGER NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_gst_paid_on ON gst_payments(paid_on);
`;
