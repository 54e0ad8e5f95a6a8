// Migration 18: whether a product's price includes tax; NULL uses the shop's setting.
export const taxInclusive = `
ALTER TABLE products ADD COLUMN tax_inclusive INTEGER;
`;
