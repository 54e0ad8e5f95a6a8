// Opens one of the owner's businesses on this till, restoring its data if it was never here.
import { hostname } from 'node:os';
import type {
  ConnectResult,
  LinkedShop,
  OwnerAccount,
  OwnerPinNeeded,
  ShopDetails,
} from '@shared/routes/account';
import { isRecord, type Json, textOf } from '@shared/values';
import { backUpIfSetUp } from '../../database/backup';
import { activeShopIdentity, selectShopData } from '../../database/store';
import { appVersion } from '../../platform/app';
import { authorizeOverride } from '../accounts/override';
import { clearSessions, userCount } from '../accounts/sessions';
import { audit } from '../core/audit';
import { inBackground, singleFlight } from '../core/background';
import { deviceId } from '../core/outbox';
import { pinBusiness } from '../core/pin-business';
import { getSettings, RESTORED_SHOP_KEY, readStored } from '../core/settings';
import { requireEncryption } from '../core/vault';
import { isTerminalBusy } from '../terminal/terminal';
import { saveVendorLink, serverUrl, vendorCredentials } from '../vendor/link';
import { AccountError } from '../vendor/requests';
import {
  asTill,
  consumeFreshSignIn,
  ensureSession,
  isOwnerAccount,
  ownerRequest,
} from '../vendor/session';
import { fetchBusinesses } from './owner';
import { restoreExistingProfile } from './restore';
import { keepDetails, takeDetails } from './shop-details';

const deviceInfo = (): object => ({
  device: {
    fingerprint: deviceId(),
    label: hostname(),
    appVersion: appVersion(),
    platform: process.platform,
  },
});

/** If the till was set up before it was ever linked, finds the business that its data belongs to. */
async function findLegacyShopId(): Promise<string | null> {
  const { onboarded, storeName, businessType } = getSettings();
  if (activeShopIdentity() || onboarded !== 1) return null;
  const restored = readStored(RESTORED_SHOP_KEY);
  const { shops } = await fetchBusinesses();
  if (shops.some(({ id }) => id === restored)) return restored as string;
  const matches = shops.filter(
    (shop) => shop.name === storeName && shop.businessType === businessType,
  );
  if (matches.length === 1 && matches[0]) return matches[0].id;
  throw new AccountError(
    'The old local data cannot be matched safely to a shop. It has been retained; contact the owner before switching.',
  );
}

interface ConnectReply {
  shop: LinkedShop;
  key: string;
  owner: OwnerAccount;
}

/** Validates the response before anything on the till is changed. */
function requireConnectReply(
  response: Json,
  shopId: string,
  signedIn?: OwnerAccount,
): ConnectReply {
  const { shop, key } = response;
  if (!isRecord(shop) || shop.id !== shopId) {
    throw new AccountError('The server returned a different business. No local shop was changed.');
  }
  const owner = signedIn ?? response.owner;
  if (!isOwnerAccount(owner)) {
    throw new AccountError(
      'The server did not say who owns this business. No local shop was changed.',
    );
  }
  if (!textOf(key)) {
    throw new AccountError('The server gave this till no key. No local shop was changed.');
  }
  return { shop: shop as unknown as LinkedShop, key: textOf(key), owner };
}

/** The approval would arrive when its ticket's business is no longer open. */
function assertNoCardPayment(shopId: string): void {
  if (!isTerminalBusy() || activeShopIdentity()?.shopId === shopId) return;
  throw new AccountError(
    'A card payment is still running. Finish or cancel it on the card terminal, then open the other business.',
  );
}

async function link(
  shopId: string,
  userId: string | null,
  newDetails?: ShopDetails,
): Promise<ConnectResult> {
  assertNoCardPayment(shopId);
  const session = ensureSession();
  if (!session && !vendorCredentials()) {
    throw new AccountError('Sign in as the account owner first.');
  }
  // Fail early: the shop key is stored only after the till has switched business.
  requireEncryption();
  keepDetails({ id: shopId }, newDetails);
  const server = session?.server ?? serverUrl();
  const business = pinBusiness();
  const legacyShopId = await findLegacyShopId();
  business.assertOpen();
  const encodedId = encodeURIComponent(shopId);
  const response = session
    ? await ownerRequest('POST', `/v1/owner/shops/${encodedId}/connect`, deviceInfo())
    : await asTill(`/v1/shop/owner-businesses/${encodedId}/connect`, deviceInfo());
  const { shop, key, owner } = requireConnectReply(response, shopId, session?.owner);
  business.assertOpen();
  assertNoCardPayment(shopId);

  // Nothing would back up the other business while this one is open. Its database stays open, so
  // nobody has to wait for the copy.
  if (activeShopIdentity()?.shopId !== shop.id) inBackground(backUpIfSetUp());
  await selectShopData(shop.id, server, owner.id, legacyShopId);
  clearSessions();
  saveVendorLink(server, key, userId, shop.id);
  // Staff of a business that has data here sign in with their own PINs.
  if (getSettings().onboarded === 1) consumeFreshSignIn();
  else await restoreExistingProfile(shop.id, owner, session !== null);
  audit(userId, 'account.till_connected', 'account', null, {
    shop: shop.name,
    mode: shop.businessType,
  });
  return { ok: true, shop, details: takeDetails(shop, owner.id) };
}

const linkOnce = singleFlight(link);

export async function connect(
  ...[shopId, userId, details]: Parameters<typeof link>
): Promise<ConnectResult> {
  if (linkOnce.isRunning()) {
    throw new AccountError('Another business is being opened. Please wait.');
  }
  return linkOnce(shopId, userId, details);
}

const refuse = (error: string): OwnerPinNeeded => ({ ok: false, needsOwnerPin: true, error });

/** Switches business. Needs the owner's online session or, without one, the owner PIN. */
export async function chooseBusiness(
  shopId: string,
  ownerPin?: string,
): Promise<ConnectResult | OwnerPinNeeded> {
  if (!ensureSession()) {
    if (!ownerPin) return refuse('Enter the owner PIN to switch business.');
    // After a failed restore the open business has no accounts, so even the right PIN can't match.
    if (userCount() === 0) {
      return refuse('This till cannot check the PIN now. Sign out, then sign in to your account.');
    }
    const approval = authorizeOverride(ownerPin, 'owner');
    if (!approval.ok) return refuse(approval.error);
  }
  // The chooser ends at the staff sign-in, where anybody may take over the screen.
  consumeFreshSignIn();
  return connect(shopId, null);
}
