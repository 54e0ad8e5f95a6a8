// Migration 3: the business that the till is linked to. The shop key is in the secret store.
export const vendorLink = `
ALTER TABLE vendor_link ADD COLUMN shop_id TEXT;
ALTER TABLE vendor_link ADD COLUMN vendor_url TEXT;
`;
