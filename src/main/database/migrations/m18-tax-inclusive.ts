// Migration 18: whether a product's price includes its tax; empty follows the shop.
export const taxInclusive = `
ALTER TABLE products ADD COLUMN tax_inclusive INTEGER;
`;
