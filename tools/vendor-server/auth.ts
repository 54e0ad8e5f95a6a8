// Owners and shops, and the credentials that identify them: bearer tokens and shop keys.
import type { IncomingHttpHeaders } from 'node:http';
import type { VendorDb } from './db';
import { HttpError, textField } from './http';
import { digest, newKey } from './secrets';

export const AUTH_TABLES = `
  CREATE TABLE IF NOT EXISTS owners (
    id TEXT PRIMARY KEY, name TEXT NOT NULL, email TEXT NOT NULL UNIQUE COLLATE NOCASE,
    phone TEXT, country TEXT, password_hash TEXT, password_salt TEXT);
  CREATE TABLE IF NOT EXISTS owner_tokens (
    digest TEXT PRIMARY KEY, owner_id TEXT NOT NULL REFERENCES owners ON DELETE CASCADE);
  CREATE TABLE IF NOT EXISTS shops (
    id TEXT PRIMARY KEY, owner_id TEXT NOT NULL REFERENCES owners ON DELETE CASCADE,
    name TEXT NOT NULL, business_type TEXT NOT NULL, currency TEXT NOT NULL,
    country TEXT, phone TEXT, dealer_code TEXT);
  CREATE TABLE IF NOT EXISTS tills (
    key_digest TEXT PRIMARY KEY, shop_id TEXT NOT NULL REFERENCES shops ON DELETE CASCADE,
    device TEXT NOT NULL);`;

export interface Owner {
  id: string;
  name: string;
  email: string;
  phone: string | null;
  country: string | null;
}

export interface Shop {
  id: string;
  ownerId: string;
  name: string;
  businessType: string;
  currency: string;
  country: string | null;
  phone: string | null;
}

/**
 * Leaves out the password hash and salt, so an `Owner` can go into a reply, as `signIn` does,
 * without carrying them.
 */
const SELECT_OWNER = 'SELECT id, name, email, phone, country FROM owners';
/**
 * The aliases must spell the fields of `Shop` exactly, because rows are typed by assertion and a
 * mismatch would only show up as `undefined` at run time.
 */
const SELECT_SHOP = `SELECT id, owner_id AS ownerId, name, business_type AS businessType, currency,
  country, phone FROM shops`;

export const getOwnerByEmail = (db: VendorDb, email: string): Owner | undefined =>
  db.get(`${SELECT_OWNER} WHERE email = ?`, email);

export const listShops = (db: VendorDb, owner: Owner): Shop[] =>
  db.all(`${SELECT_SHOP} WHERE owner_id = ? ORDER BY rowid`, owner.id);

/**
 * Matches on the owner as well as the id, so another owner's shop gets the same 404 as one that
 * does not exist.
 */
export function requireShop(db: VendorDb, owner: Owner, shopId = ''): Shop {
  const shop = db.get<Shop>(`${SELECT_SHOP} WHERE id = ? AND owner_id = ?`, shopId, owner.id);
  if (!shop) throw new HttpError(404, 'This account has no such business.');
  return shop;
}

/**
 * The plain token exists only in the returned value, since the table keeps its digest. Each call
 * adds a row, so signing in on a second device leaves the first token working.
 */
export function signIn(db: VendorDb, owner: Owner): { token: string; owner: Owner } {
  const token = newKey();
  db.run('INSERT INTO owner_tokens VALUES (?, ?)', digest(token), owner.id);
  return { token, owner };
}

/** Each till gets a key of its own. */
export function issueShopKey(db: VendorDb, shop: Shop, device: unknown): string {
  const key = newKey();
  // A missing device becomes `{}` because the column is `NOT NULL` and `JSON.stringify(undefined)`
  // gives no text to store.
  db.run('INSERT INTO tills VALUES (?, ?, ?)', digest(key), shop.id, JSON.stringify(device ?? {}));
  return key;
}

export function authenticateOwner(db: VendorDb, headers: IncomingHttpHeaders): Owner {
  // With no matching digest the subquery yields NULL, which equals no id, so the lookup returns
  // `undefined` and ends in the 401 below.
  const owner = db.get<Owner>(
    `${SELECT_OWNER} WHERE id = (SELECT owner_id FROM owner_tokens WHERE digest = ?)`,
    digest(textField(headers.authorization).replace(/^Bearer /, '')),
  );
  if (!owner) throw new HttpError(401, 'Your sign-in has ended. Sign in again.');
  return owner;
}

export function authenticateShop(
  db: VendorDb,
  headers: IncomingHttpHeaders,
): { shop: Shop; owner: Owner } {
  const shop = db.get<Shop>(
    `${SELECT_SHOP} WHERE id = (SELECT shop_id FROM tills WHERE key_digest = ?)`,
    digest(textField(headers['x-shop-key'])),
  );
  // The owner is looked up only once the key has led to a shop, because `shop.ownerId` is needed
  // for it.
  const owner = shop && db.get<Owner>(`${SELECT_OWNER} WHERE id = ?`, shop.ownerId);
  if (!shop || !owner) throw new HttpError(401, 'This till is no longer connected to the shop.');
  return { shop, owner };
}
