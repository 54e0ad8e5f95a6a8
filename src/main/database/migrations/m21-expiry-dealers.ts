// Migration 21: when a product expires and whom the shop buys it from.
export const expiryAndDealers = `
ALTER TABLE products ADD COLUMN expiry_date TEXT;
ALTER TABLE products ADD COLUMN dealer TEXT;
CREATE INDEX IF NOT EXISTS idx_products_dealer ON products(dealer);
`;
