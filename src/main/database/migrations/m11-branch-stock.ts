// Migration 11: products owned by one branch, and stock per branch.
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
