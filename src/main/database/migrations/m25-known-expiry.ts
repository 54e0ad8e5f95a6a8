// Migration 25: the expiry date that each product had on the vendor server when it last came or went.
export const knownExpiry = `
-- NULL: not recorded yet. An empty text: no date.
ALTER TABLE catalog_known ADD COLUMN expiry_date TEXT;
`;
