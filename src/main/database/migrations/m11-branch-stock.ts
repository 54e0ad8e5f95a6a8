// Migration 11: branches own products and count their own stock.
export const branchStock = `
ALTER TABLE products ADD COLUMN branch_id TEXT;
ALTER TABLE inventory_moves ADD COLUMN branch_id TEXT;

CREATE TABLE branch_stock (
  product_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  qty REAL NOT NULL DEFAULT 0,
  PRIMARY KEY (product_id, branch_id)
);
`;
