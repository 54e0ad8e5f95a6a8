// Sets up the linked business if needed and signs its owner in on this till.
import { type BusinessType, isBusinessType } from '@shared/business';
import { isPin } from '@shared/pin';
import type { OwnerAccount, OwnerEntry, OwnerEntryResult, OwnerShop } from '@shared/routes/account';
import type { User } from '@shared/routes/staff';
import { textOf } from '@shared/values';
import { sql, transaction } from '../../database/sql';
import { loginVerifiedOwner, provisionOwner } from '../accounts/override';
import { updateUser } from '../accounts/staff';
import { audit } from '../core/audit';
import { pinBusiness } from '../core/pin-business';
import { getSetting, markOnboarded, readStored, setSettings, writeStored } from '../core/settings';
import { seedCatalogue } from '../setup/seed';
import { getVendorLink } from '../vendor/link';
import { AccountError } from '../vendor/requests';
import { consumeFreshSignIn } from '../vendor/session';
import { fetchOwner } from './owner';
import { OWNER_ACCOUNT_KEY, restoreExistingProfile } from './restore';
import { SHOP_DETAILS_KEY } from './shop-details';

type KnownShop = OwnerShop & { businessType: BusinessType };

const isKnown = (shop: OwnerShop): shop is KnownShop => isBusinessType(shop.businessType);

function assertValidEntry({ taxRate, currency, ownerPin }: OwnerEntry, isSetUp: boolean): void {
  if (taxRate !== undefined && !(Number.isFinite(taxRate) && taxRate >= 0 && taxRate <= 100)) {
    throw new Error('Tax rate must be between 0 and 100.');
  }
  if (currency !== undefined && !/^[A-Z]{3}$/.test(currency)) {
    throw new Error('Choose a valid currency.');
  }
  if (!isSetUp && !isPin(ownerPin)) {
    throw new Error('Register the owner with a 4 to 8 digit PIN before opening the dashboard.');
  }
}

function setUpBusiness(
  entry: OwnerEntry,
  shop: KnownShop,
  account: OwnerAccount,
  owner: User,
): void {
  updateUser(owner.id, { pin: entry.ownerPin }, owner.id);
  setSettings({
    businessType: shop.businessType,
    storeName: shop.name,
    branchName: textOf(entry.branchName).trim() || 'Main Branch',
    address: textOf(entry.address).trim(),
    phone: textOf(entry.phone).trim() || textOf(account.phone),
    currency: entry.currency ?? shop.currency,
    currencySymbol: textOf(entry.currencySymbol).slice(0, 8) || shop.currency,
    taxRate: entry.taxRate ?? 0,
  });
  markOnboarded();
  sql('DELETE FROM settings WHERE key = ?').run(SHOP_DETAILS_KEY);
  if (entry.seedDemo === true) seedCatalogue(shop.businessType, owner.id);
  audit(owner.id, 'setup.completed', 'settings', null, {
    businessType: shop.businessType,
    staff: 0,
  });
}

const isSetUpHere = (): boolean => getSetting('onboarded') === 1;

/** A business that is already set up can be entered without a PIN only right after an online sign-in. */
export async function enterOwner(entry: OwnerEntry): Promise<OwnerEntryResult> {
  const { hasKey, shopId } = getVendorLink();
  if (!hasKey || !shopId) throw new Error('Link this till to one of your businesses first.');
  const business = pinBusiness();
  const { owner: account, shops } = await fetchOwner();
  business.assertOpen();
  const shop = shops.find(({ id }) => id === shopId);
  if (!shop) throw new AccountError('This account does not own the connected shop.');
  if (!isKnown(shop)) {
    throw new Error('This till does not know this kind of business and cannot open it.');
  }
  const wasSetUp = isSetUpHere();
  assertValidEntry(entry, wasSetUp);
  const boundAccountId = readStored(OWNER_ACCOUNT_KEY) ?? null;
  if (boundAccountId !== null && boundAccountId !== account.id) {
    throw new Error('This till belongs to another owner account.');
  }
  // Another till may have set the business up since this one was linked to it.
  if (!wasSetUp) await restoreExistingProfile(shopId, account, true);
  const isSetUp = isSetUpHere();
  const isSignInFresh = consumeFreshSignIn();
  if (isSetUp && !isSignInFresh) {
    return { ok: false, error: 'This business is already set up. Sign in with your PIN.' };
  }
  const owner = transaction(() => {
    const profile = provisionOwner(account);
    if (!isSetUp) setUpBusiness(entry, shop, account, profile);
    writeStored(OWNER_ACCOUNT_KEY, account.id);
    return profile;
  });
  return { ...loginVerifiedOwner(owner), isPinKept: (isSetUp && !wasSetUp) || undefined };
}
