// Migration 20: a jewellery piece's purity and weights, or the rate card of a purity.
export const jewellery = `
ALTER TABLE products ADD COLUMN jewel TEXT;
`;
