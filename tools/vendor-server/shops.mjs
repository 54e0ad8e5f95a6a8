// The businesses: founding one, letting tills in, and what a business shares between its tills.
import { ownerView } from './accounts.mjs';
import { digest, newId, newKey } from './data.mjs';
import { Refusal, serve } from './routes.mjs';

/**
 * Picks the fields that leave the server by name, so a field added to the stored shop, like
 * `ownerId` or `dealerCode` now, stays private until it is listed here.
 */
const shopView = ({ id, name, businessType, currency, country, phone, logo }) => ({
  id,
  name,
  businessType,
  currency,
  country,
  phone,
  logo: logo?.path ?? null,
});

const shopsOf = (data, owner) =>
  data.shops.filter(({ ownerId }) => ownerId === owner.id).map(shopView);

/**
 * Another owner's shop gives the same 404 as an id that doesn't exist.
 */
function requireShop(data, owner, id) {
  const shop = data.shops.find((one) => one.id === id && one.ownerId === owner.id);
  if (!shop) throw new Refusal(404, 'This account has no such business.');
  return shop;
}

/**
 * Answers both an owner's sign-in and a till, so a till can list the other businesses of its
 * owner.
 */
const holdings = ({ data, owner }) => ({ owner: ownerView(owner), shops: shopsOf(data, owner) });

serve('GET /v1/owner/me', 'owner', holdings);
serve('POST /v1/shop/owner-businesses', 'shop', holdings);

serve('POST /v1/owner/shops', 'owner', ({ data, owner, body }) => {
  const { name, businessType, currency, country, phone, dealerCode } = body;
  if (typeof name !== 'string' || name.trim().length < 2) {
    throw new Refusal(400, 'Give the business a name.');
  }
  // The currency must be three capital letters, such as EUR; `eur` and a missing value are both
  // refused.
  if (typeof businessType !== 'string' || !/^[A-Z]{3}$/.test(currency)) {
    throw new Refusal(400, 'Choose the kind of business and its currency.');
  }
  const shop = {
    id: newId(),
    ownerId: owner.id,
    name: name.trim(),
    businessType,
    currency,
    country: country || null,
    phone: phone || null,
    dealerCode: dealerCode || null,
    logo: null,
  };
  data.shops.push(shop);
  // Fills only gaps in the owner's record: the first business with a phone or country supplies it,
  // and later ones don't overwrite it.
  owner.phone ??= shop.phone;
  owner.country ??= shop.country;
  return { shop: shopView(shop) };
});

/** Every till gets a key of its own. */
function admit({ data, owner, params, body }) {
  const shop = requireShop(data, owner, decodeURIComponent(params[0]));
  const key = newKey();
  // Only the digest is stored, so the key in this answer can't be read back later. A till that
  // loses it has to connect again.
  data.tills.push({ shopId: shop.id, key: digest(key), device: body.device });
  return { shop: shopView(shop), key };
}

serve('POST /v1/owner/shops/:/connect', 'owner', admit);
serve('POST /v1/shop/owner-businesses/:/connect', 'shop', (call) => ({
  ...admit(call),
  owner: ownerView(call.owner),
}));

/** The business as its tills last reported it; a new till starts from it. */
function copyOf(data, shop) {
  const copy = data.copies[shop.id];
  if (!copy) return { configured: false };
  // The copy is spread last, so a field of the same name in it would replace the ones set here.
  return { configured: true, shopId: shop.id, ownerAccountId: shop.ownerId, ...copy };
}

serve('GET /v1/owner/shops/:/bootstrap', 'owner', ({ data, owner, params }) =>
  copyOf(data, requireShop(data, owner, decodeURIComponent(params[0]))),
);
serve('POST /v1/shop/bootstrap', 'shop', ({ data, shop }) => copyOf(data, shop));

/**
 * Splits a data URL into its type and base64 text. For `data:image/png;base64,AAAA` that is
 * `image/png` and `AAAA`; with no match the empty array leaves both undefined, which leads to the
 * refusal.
 */
function parsePicture(dataUrl) {
  const [, mime, data] = /^data:(image\/(?:png|jpeg|webp));base64,(.+)$/.exec(dataUrl) ?? [];
  if (!mime || !data) throw new Refusal(400, 'Send a PNG, JPG or WebP picture.');
  return { mime, data };
}

/** Always a new number, also for two changes within one millisecond. */
const nextVersion = (earlier) => Math.max(Date.now(), (earlier?.updatedAt ?? 0) + 1);

// Replaces the shop's logo, or removes it when no `logoData` is sent.
serve('POST /v1/shop/logo', 'shop', ({ data, shop, body }) => {
  const updatedAt = nextVersion(shop.logo);
  if (shop.logo?.path) delete data.files[shop.logo.path];
  let path = '';
  if (body.logoData) {
    const picture = parsePicture(body.logoData);
    // The version is part of the path, so each new logo gets a new address and an older cached
    // picture isn't shown for it. `image/webp` gives the ending `.webp`.
    path = `/uploads/logo-${shop.id}-${updatedAt}.${picture.mime.slice('image/'.length)}`;
    data.files[path] = picture;
  }
  // A removal is stored with its time too, so tills can notice it and the next version still comes
  // out higher.
  shop.logo = { path, updatedAt };
  return { logoUpdatedAt: updatedAt };
});

serve('POST /v1/shop/owner-photo', 'shop', ({ owner, body }) => {
  const updatedAt = nextVersion(owner.photo);
  // The picture is kept inside the owner's record, not among the files, so all the owner's
  // businesses share it.
  owner.photo = body.data ? { ...parsePicture(body.data), updatedAt } : null;
  return { updatedAt };
});
serve('POST /v1/shop/owner-photo/get', 'shop', ({ owner }) => ({ photo: owner.photo }));

// Prints the message to the console instead of sending it. Everything in the body besides
// `template` and `to` is shown as its details.
serve('POST /v1/notify', 'shop', ({ shop, body: { template, to, ...details } }) => {
  console.log(`\nE-mail of ${shop.name} to ${to} (${template}):`, details, '\n');
  return { ok: true };
});

serve('GET /v1/catalogue', 'open', () => ({ google: true }));
serve('GET /v1/branding', 'open', ({ data }) => data.branding);
