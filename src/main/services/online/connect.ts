// Makes this till a till of one of the owner's businesses, and opens that business's data.
import { hostname } from 'node:os';
import type {
  ConnectResult,
  LinkedShop,
  OwnerAccount,
  OwnerPinNeeded,
} from '@shared/routes/account';
import { isRecord } from '@shared/values';
import { activeShopIdentity, selectShopData } from '../../database/store';
import { appVersion } from '../../platform/app';
import { authorizeOverride } from '../accounts/override';
import { clearSessions } from '../accounts/sessions';
import { audit } from '../core/audit';
import { singleFlight } from '../core/background';
import { deviceId } from '../core/outbox';
import { pinBusiness } from '../core/pin-business';
import { getSettings, readStored } from '../core/settings';
import { requireEncryption } from '../core/vault';
import { saveVendorLink, serverUrl, vendorCredentials } from '../vendor/link';
import { AccountError, type Json, textOf } from '../vendor/requests';
import { asTill, isOwner, ownerRequest, ownerSession } from '../vendor/session';
import { askBusinesses } from './owner';
import { RESTORED_SHOP, restoreBusiness } from './restore';

const device = (): object => ({
  device: {
    fingerprint: deviceId(),
    label: hostname(),
    appVersion: appVersion(),
    platform: process.platform,
  },
});

/** Sales made before the till belonged to a business: which of the owner's businesses made them? */
async function matchOldData(): Promise<string | null> {
  const { onboarded, storeName, businessType } = getSettings();
  if (activeShopIdentity() || onboarded !== 1) return null;
  const restored = readStored(RESTORED_SHOP);
  const { shops } = await askBusinesses();
  if (shops.some(({ id }) => id === restored)) return restored as string;
  const alike = shops.filter(
    (shop) => shop.name === storeName && shop.businessType === businessType,
  );
  if (alike.length === 1 && alike[0]) return alike[0].id;
  throw new AccountError(
    'The old local data cannot be matched safely to a shop. It has been retained; contact the owner before switching.',
  );
}

interface Admission {
  shop: LinkedShop;
  key: string;
  owner: OwnerAccount;
}

/** Checks the server's answer before anything on this till depends on it. */
function requireAdmission(answer: Json, shopId: string, signedIn?: OwnerAccount): Admission {
  const { shop, key } = answer;
  if (!isRecord(shop) || shop.id !== shopId) {
    throw new AccountError('The server returned a different business. No local shop was changed.');
  }
  const owner = signedIn ?? answer.owner;
  if (!isOwner(owner)) {
    throw new AccountError(
      'The server did not say who owns this business. No local shop was changed.',
    );
  }
  if (!textOf(key)) {
    throw new AccountError('The server gave this till no key. No local shop was changed.');
  }
  return { shop: shop as unknown as LinkedShop, key: textOf(key), owner };
}

async function link(shopId: string, userId: string | null): Promise<ConnectResult> {
  const session = ownerSession();
  if (!session && !vendorCredentials()) {
    throw new AccountError('Sign in as the account owner first.');
  }
  // The shop key has to be stored later, when the till has already changed over.
  requireEncryption();
  const server = session?.server ?? serverUrl();
  const business = pinBusiness();
  const oldShopId = await matchOldData();
  business.assertOpen();
  const place = encodeURIComponent(shopId);
  const answer = session
    ? await ownerRequest('POST', `/v1/owner/shops/${place}/connect`, device())
    : await asTill(`/v1/shop/owner-businesses/${place}/connect`, device());
  const { shop, key, owner } = requireAdmission(answer, shopId, session?.owner);
  business.assertOpen();

  await selectShopData(shop.id, server, owner.id, oldShopId);
  clearSessions();
  saveVendorLink(server, key, userId, shop.id);
  if (getSettings().onboarded !== 1) await restoreBusiness(shop.id, owner, session !== null);
  audit(userId, 'account.till_connected', 'account', null, {
    shop: shop.name,
    mode: shop.businessType,
  });
  return { ok: true, shop };
}

const linkOnce = singleFlight(link);

export async function connect(shopId: string, userId: string | null): Promise<ConnectResult> {
  if (linkOnce.isRunning()) {
    throw new AccountError('Another business is being opened. Please wait.');
  }
  return linkOnce(shopId, userId);
}

/** Opens another of the owner's businesses: on the online account's word, or on the owner's PIN. */
export async function chooseBusiness(
  shopId: string,
  ownerPin?: string,
): Promise<ConnectResult | OwnerPinNeeded> {
  if (!ownerSession()) {
    const asked = 'Enter the owner PIN to switch business.';
    if (!ownerPin) return { ok: false, needsOwnerPin: true, error: asked };
    const word = authorizeOverride(ownerPin, 'owner');
    if (!word.ok) return { ok: false, needsOwnerPin: true, error: word.error || asked };
  }
  return connect(shopId, null);
}
