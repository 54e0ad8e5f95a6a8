// Migration 12: dishes switched off in a branch, dishes the kitchen sent back, an order's branch.
export const menuAvailability = `
ALTER TABLE orders ADD COLUMN branch_id TEXT;
ALTER TABLE kitchen_tickets ADD COLUMN return_note TEXT;

CREATE TABLE menu_availability (
  product_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  user_id TEXT,
  at INTEGER NOT NULL,
  PRIMARY KEY (product_id, branch_id)
);
`;
