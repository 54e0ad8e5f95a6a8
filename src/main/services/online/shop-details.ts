// What the owner typed about a new business, kept until it is set up.
import type { LinkedShop, ShopDetails } from '@shared/routes/account';
import { isSameJson, recordOf } from '@shared/values';
import { readStored, writeStored } from '../core/settings';
import { deleteSecret, NEW_BUSINESS, setSecret } from '../core/vault';
import { ensureSession, readSecret } from '../vendor/session';

export const SHOP_DETAILS_KEY = 'internal:shopDetails';

/**
 * Keeps them for the whole installation: the business has no database here yet, and another one may be
 * opened first. Call before the request, because the till may be closed before the response arrives;
 * `shop` is what is known of the business by then.
 */
export function keepDetails(shop: Partial<LinkedShop>, details?: ShopDetails): void {
  if (!details) return;
  const ownerId = ensureSession()?.owner.id;
  setSecret(NEW_BUSINESS, JSON.stringify({ ownerId, shop, details }));
}

/** Call once the business is open, to move its details into its own database. */
export function takeDetails(shop: LinkedShop, ownerId: string): ShopDetails | undefined {
  const kept = recordOf(readSecret(NEW_BUSINESS));
  if (kept.ownerId === ownerId && isSameJson({ ...shop, ...recordOf(kept.shop) }, shop)) {
    writeStored(SHOP_DETAILS_KEY, kept.details);
    deleteSecret(NEW_BUSINESS);
  }
  return readStored(SHOP_DETAILS_KEY) as ShopDetails | undefined;
}
