// Migration 31: finds a product's open batches without reading the empty ones, which are kept forever.
export const openBatches = `
CREATE INDEX IF NOT EXISTS idx_batches_open ON stock_batches(product_id, branch_id, expiry_date)
  WHERE qty_left > 0.0005;
`;
