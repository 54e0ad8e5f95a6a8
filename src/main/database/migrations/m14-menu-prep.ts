// Migration 14: a dish's preparation minutes in a branch.
export const menuPrep = `
CREATE TABLE menu_prep (
  product_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  minutes INTEGER NOT NULL,
  user_id TEXT,
  at INTEGER NOT NULL,
  PRIMARY KEY (product_id, branch_id)
);
`;
