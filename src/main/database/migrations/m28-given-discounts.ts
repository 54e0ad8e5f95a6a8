// Migration 28: how much a discount came to when it was given, and the amount that it was given on.
// Only the discount itself is shared with other tills.
export const givenDiscounts = `
ALTER TABLE order_items ADD COLUMN discount_given REAL;
ALTER TABLE order_items ADD COLUMN discount_on REAL;
ALTER TABLE orders ADD COLUMN discount_given REAL;
ALTER TABLE orders ADD COLUMN discount_on REAL;
`;
