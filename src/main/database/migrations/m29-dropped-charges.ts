// Migration 29: the discounted room charges that a stay's bill no longer has, as JSON. If the stay
// becomes longer again, the discount comes back with them.
export const droppedCharges = `
ALTER TABLE orders ADD COLUMN dropped_charges TEXT;
`;
