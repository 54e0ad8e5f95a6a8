// The till's link to the vendor server: server URL, shop id and shop key.

import type { VendorLinkState } from '@shared/routes/account';
import { sql } from '../../database/sql';
import { buildSettings, isPackaged } from '../../platform/app';
import { audit } from '../core/audit';
import { deleteSecret, getSecret, hasSecret, setSecret } from '../core/vault';

export const PELLUVO_SERVER = buildSettings?.vendorUrl ?? 'https://cloud.pelluvo.invalid';
const SHOP_KEY = 'vendor.shop_key';
export const FIXED_SERVER_MESSAGE =
  'This till always works with the Pelluvo server. Its address cannot be changed.';

export const normalizeUrl = (address: string): string => address.trim().replace(/\/+$/, '');

export const isPelluvoServer = (address: string): boolean =>
  normalizeUrl(address) === PELLUVO_SERVER;

/** A till is linked exactly when it holds a shop key; the key itself stays in the secret store. */
export function getVendorLink(): VendorLinkState {
  const row = sql<{ url: string | null; shopId: string | null }>(
    'SELECT vendor_url AS url, shop_id AS shopId FROM vendor_link WHERE id = 1',
  ).get();
  return { url: row?.url ?? '', hasKey: hasSecret(SHOP_KEY), shopId: row?.shopId ?? null };
}

/** The URL and key for shop-key requests, or null if the till is not linked. */
export function vendorCredentials(): { url: string; key: string } | null {
  const { url } = getVendorLink();
  const key = getSecret(SHOP_KEY);
  if (!url || !key || (isPackaged() && !isPelluvoServer(url))) return null;
  return { url, key };
}

/** A null key changes only the URL; an empty key unlinks the till. */
export function saveVendorLink(
  address: string,
  shopKey: string | null,
  userId: string | null,
  shopId: string | null = null,
): void {
  if (isPackaged() && !isPelluvoServer(address)) throw new Error(FIXED_SERVER_MESSAGE);
  if (shopKey) setSecret(SHOP_KEY, shopKey);
  else if (shopKey === '' && hasSecret(SHOP_KEY)) deleteSecret(SHOP_KEY);
  sql(
    `INSERT INTO vendor_link (id, vendor_url, shop_id) VALUES (1, ?, ?)
     ON CONFLICT (id) DO UPDATE SET vendor_url = excluded.vendor_url,
       shop_id = COALESCE(excluded.shop_id, shop_id)`,
  ).run(normalizeUrl(address), shopId);
  audit(userId, 'account.vendor_linked', 'account', '1', { url: address });
}

/** The vendor server URL. Only a development build can override the built-in one. */
export function serverUrl(): string {
  if (isPackaged()) return PELLUVO_SERVER;
  return normalizeUrl(getVendorLink().url || process.env.ORVANE_VENDOR_URL || PELLUVO_SERVER);
}
