// The secret keys with which a shop's website signs its requests. Only their digests are kept.
import { DAY_MS } from '@shared/days';
import type { ApiKey, ApiKeyInput } from '@shared/routes/website';
import { listOf } from '@shared/values';
import type { VendorDb } from '../../db';
import { HttpError, textField } from '../../http';
import type { ShopContext } from '../../router';
import { digest, newId, newKey } from '../../secrets';
import { listBranches } from './branches';

/**
 * Keys are issued, checked and retired here, and their use is counted by month. issueKey hands out
 * a secret once; the table keeps its digest, by which authenticateKey finds the key, and its last
 * four characters as a hint. Reads go through selectKeys, which skips expired rows, so an expired
 * key is neither listed nor accepted though its row remains. Name, scopes and branches are JSON in
 * `access`, so they can change while the secret stays.
 */
export const KEY_TABLES = `
  CREATE TABLE IF NOT EXISTS api_keys (
    id TEXT PRIMARY KEY, shop_id TEXT NOT NULL REFERENCES shops ON DELETE CASCADE,
    digest TEXT NOT NULL UNIQUE, hint TEXT NOT NULL, access TEXT NOT NULL, expires_at INTEGER);
  CREATE TABLE IF NOT EXISTS api_usage (
    shop_id TEXT NOT NULL REFERENCES shops ON DELETE CASCADE, month TEXT NOT NULL,
    requests INTEGER NOT NULL, last_used_at INTEGER NOT NULL, PRIMARY KEY (shop_id, month));`;

/** Only the scopes that this server has requests for. */
export const SCOPES = ['orders:read', 'orders:write', 'payments:write'] as const;
export type Scope = (typeof SCOPES)[number];

export type WebsiteKey = ApiKey & { shopId: string };

/**
 * A column name cannot be a bound parameter, so it is put into the text, and its type allows just
 * two fixed names. An `expires_at` of null means that the key does not expire.
 */
function selectKeys(db: VendorDb, column: 'shop_id' | 'digest', value: string): WebsiteKey[] {
  return db
    .all<{ id: string; shopId: string; hint: string; access: string; expiresAt: number | null }>(
      `SELECT id, shop_id AS shopId, hint, access, expires_at AS expiresAt FROM api_keys
       WHERE ${column} = ? AND (expires_at IS NULL OR expires_at > ?) ORDER BY rowid`,
      value,
      Date.now(),
    )
    .map(({ access, expiresAt, ...key }) => ({
      ...key,
      ...JSON.parse(access),
      expiresAt: expiresAt ?? undefined,
    }));
}

export const listKeys = (db: VendorDb, shopId: string) => selectKeys(db, 'shop_id', shopId);

/**
 * Year and month in UTC, whatever the time zone of the shop or server.
 */
const thisMonth = (): string => new Date().toISOString().slice(0, 7);

/**
 * The count covers this month, the time of last use all months. Without any usage the query still
 * yields one row, with 0 and null.
 */
export const getUsage = (db: VendorDb, shopId: string) =>
  db.get<{ requests: number; lastUsedAt: number | null }>(
    `SELECT COALESCE(SUM(requests) FILTER (WHERE month = ?), 0) AS requests,
       MAX(last_used_at) AS lastUsedAt FROM api_usage WHERE shop_id = ?`,
    thisMonth(),
    shopId,
  );

/** Finds the key of a website's request, and counts the request. */
export function authenticateKey(db: VendorDb, secret: string): WebsiteKey {
  // Digests are unique, so there is at most one match.
  const [key] = selectKeys(db, 'digest', digest(secret));
  if (!key) throw new HttpError(401, 'This secret key is not valid.');
  // The first request of a month inserts a row with 1 and later ones add to it. An invalid key has
  // thrown by now and is not counted.
  db.run(
    `INSERT INTO api_usage VALUES (?, ?, 1, ?)
     ON CONFLICT DO UPDATE SET requests = requests + 1, last_used_at = excluded.last_used_at`,
    ...[key.shopId, thisMonth(), Date.now()],
  );
  return key;
}

export function assertScope({ scopes }: ApiKey, scope: Scope): void {
  if (!scopes.includes(scope)) throw new HttpError(403, `This key lacks the scope ${scope}.`);
}

/**
 * Picks out just these three fields, so replaceKey can pass a whole key without carrying over its
 * id, hint or expiry.
 */
function issueKey({ db, shop }: ShopContext, { label, scopes, branches }: ApiKeyInput) {
  const secret = `pk_${newKey()}`;
  db.run(
    'INSERT INTO api_keys VALUES (?, ?, ?, ?, ?, NULL)',
    ...[newId(), shop.id, digest(secret), secret.slice(-4)],
    JSON.stringify({ label, scopes, branches }),
  );
  return { secret };
}

function readAccess({ db, shop, body }: ShopContext): ApiKeyInput {
  // Filtering the known scopes drops any others that were sent. The check below then refuses a key
  // that could do nothing.
  const scopes = SCOPES.filter((scope) => listOf(body.scopes).includes(scope));
  if (scopes.length === 0) throw new HttpError(400, 'Choose what this key can do.');
  const known = listBranches(db, shop.id).map(({ branchId }) => branchId);
  const branches = listOf(body.branches).map(textField);
  // Dropping an unknown branch could leave the list empty, which means every branch.
  if (branches.some((id) => !known.includes(id))) {
    throw new HttpError(400, 'One of these branches no longer exists.');
  }
  return { label: textField(body.label).slice(0, 80) || 'Website', scopes, branches };
}

/**
 * Searches this shop's unexpired keys, so the id of another shop's key or of an expired one gives
 * a 404.
 */
function requireKey({ db, shop, body }: ShopContext): ApiKey {
  const key = listKeys(db, shop.id).find(({ id }) => id === body.keyId);
  if (!key) throw new HttpError(404, 'That key has been removed.');
  return key;
}

/** Starts afresh with one key that may do everything. */
export function resetKeys(context: ShopContext) {
  // Takes every key of the shop out of use at once, including replaced ones still in their last
  // day.
  context.db.run('DELETE FROM api_keys WHERE shop_id = ?', context.shop.id);
  return issueKey(context, { label: 'Website', scopes: [...SCOPES], branches: [] });
}

export const createKey = (context: ShopContext) => issueKey(context, readAccess(context));

/**
 * Both the new access and the key are checked before the update runs, so a refused request changes
 * nothing.
 */
export function updateKey(context: ShopContext): undefined {
  const access = JSON.stringify(readAccess(context));
  context.db.run('UPDATE api_keys SET access = ? WHERE id = ?', access, requireKey(context).id);
}

export function replaceKey(context: ShopContext) {
  const key = requireKey(context);
  // Expired keys are not found above, so a set expiry means one still to come. Replacing again
  // would extend the old key and issue yet another.
  if (key.expiresAt) throw new HttpError(409, 'That key has already been replaced.');
  // The old key works for DAY_MS longer, which gives the website time to switch to the new one.
  context.db.run('UPDATE api_keys SET expires_at = ? WHERE id = ?', Date.now() + DAY_MS, key.id);
  return issueKey(context, key);
}

/**
 * Deletes the row at once, with no last day. An id that the shop does not have deletes nothing and
 * raises no error.
 */
export function revokeKey({ db, shop, body }: ShopContext): undefined {
  db.run('DELETE FROM api_keys WHERE shop_id = ? AND id = ?', shop.id, textField(body.keyId));
}
