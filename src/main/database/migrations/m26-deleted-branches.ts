// Migration 26: removes the batches that deleted branches left behind, which kept products "expired".
const DELETED_BRANCHES = `SELECT id FROM staff_synced WHERE entity = 'branch_deleted'`;

export const deletedBranches = `
UPDATE products SET expiry_date = (
    SELECT min(b.expiry_date) FROM stock_batches b
    WHERE b.product_id = products.id AND round(b.qty_left, 3) > 0
      AND (b.branch_id IS NULL OR b.branch_id NOT IN (${DELETED_BRANCHES})))
  WHERE track_stock = 1 AND id IN (
    SELECT product_id FROM stock_batches WHERE branch_id IN (${DELETED_BRANCHES}));
DELETE FROM stock_batches WHERE branch_id IN (${DELETED_BRANCHES});
DELETE FROM branch_stock WHERE branch_id IN (${DELETED_BRANCHES});
`;
