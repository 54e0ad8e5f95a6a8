// An owner's businesses: listing them, creating one, and linking a till to one.
import { issueShopKey, listShops, requireShop, type Shop } from '../auth';
import type { VendorDb } from '../db';
import { HttpError, textField } from '../http';
import { type OwnerContext, ownerRoute, type Service, shopRoute } from '../router';
import { newId } from '../secrets';
import { getLogo } from './pictures';

/**
 * An owner's businesses are listed, created and connected to tills here. Listing and connecting
 * are offered on owner routes and on shop routes with the same handlers, which works because both
 * contexts carry an `owner`. Shops are sent out through this function, which drops `ownerId` and
 * adds the logo's path: null if none was ever set, empty if it was removed.
 */
const shopJson = (db: VendorDb, { ownerId: _, ...shop }: Shop) => ({
  ...shop,
  logo: getLogo(db, shop.id)?.path ?? null,
});

const listBusinesses = ({ db, owner }: OwnerContext) => ({
  owner,
  shops: listShops(db, owner).map((shop) => shopJson(db, shop)),
});

function createShop({ db, owner, body }: OwnerContext) {
  const name = textField(body.name);
  const businessType = textField(body.businessType);
  const currency = textField(body.currency);
  if (name.length < 2) throw new HttpError(400, 'Give the business a name.');
  // Only the form of the currency is checked: three capital letters, such as "AUD".
  if (!businessType || !/^[A-Z]{3}$/.test(currency)) {
    throw new HttpError(400, 'Choose the kind of business and its currency.');
  }
  const id = newId();
  // Empty text becomes null here because COALESCE below skips null only. An empty string would
  // count as the owner's phone or country and block a later one.
  const country = textField(body.country) || null;
  const phone = textField(body.phone) || null;
  db.run(
    `INSERT INTO shops (id, owner_id, name, business_type, currency, country, phone, dealer_code)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
    id,
    owner.id,
    name,
    businessType,
    currency,
    country,
    phone,
    textField(body.dealerCode) || null,
  );
  // Fills the gaps in the owner's own record from the new shop. A phone or country already there
  // is kept.
  db.run(
    'UPDATE owners SET phone = COALESCE(phone, ?), country = COALESCE(country, ?) WHERE id = ?',
    phone,
    country,
    owner.id,
  );
  return { shop: shopJson(db, requireShop(db, owner, id)) };
}

function linkTill({ db, owner, params: [shopId], body }: OwnerContext) {
  // The shop is looked up for this owner before a key is issued, so the id in the path is not
  // enough by itself.
  const shop = requireShop(db, owner, shopId);
  return { shop: shopJson(db, shop), key: issueShopKey(db, shop, body.device) };
}

export const shops: Service = {
  routes: [
    ownerRoute('GET /v1/owner/me', listBusinesses),
    shopRoute('POST /v1/shop/owner-businesses', listBusinesses),
    ownerRoute('POST /v1/owner/shops', createShop),
    ownerRoute('POST /v1/owner/shops/:id/connect', linkTill),
    shopRoute('POST /v1/shop/owner-businesses/:id/connect', (context) => ({
      ...linkTill(context),
      owner: context.owner,
    })),
  ],
};
