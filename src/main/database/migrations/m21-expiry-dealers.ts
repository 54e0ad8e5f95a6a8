// Migration 21: a product's expiry date and dealer.
export const expiryAndDealers = `
ALTER TABLE products ADD COLUMN expiry_date TEXT;
ALTER TABLE products ADD COLUMN dealer TEXT;
CREATE INDEX IF NOT EXISTS idx_products_dealer ON products(dealer);
`;
