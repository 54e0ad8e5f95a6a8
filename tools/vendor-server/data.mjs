// What the practice vendor server remembers, in one file that a person can read or throw away.
import { createHash, randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

/**
 * @typedef {{ id: string, name: string, email: string, phone: string | null, country: string | null,
 *   password: Secret | null, photo: Picture | null }} Owner
 * @typedef {{ hash: string, salt: string }} Secret
 * @typedef {{ mime: string, data: string, updatedAt: number }} Picture
 * @typedef {{ id: string, ownerId: string, name: string, businessType: string, currency: string,
 *   country: string | null, phone: string | null, dealerCode: string | null,
 *   logo: { path: string, updatedAt: number } | null }} Shop
 * @typedef {{ shopId: string, key: string, device: object }} Till
 * @typedef {{ users: Record<string, unknown>[], branches: object[],
 *   settings: Record<string, unknown>, media: { name: string, data: string }[] }} Copy
 *   A business as its tills last reported it.
 * @typedef {object} Data
 * @property {Owner[]} owners
 * @property {Record<string, string>} tokens The owner's id by the digest of the token.
 * @property {Shop[]} shops
 * @property {Till[]} tills
 * @property {Record<string, Copy>} copies By the shop's id.
 * @property {Record<string, { mime: string, data: string }>} files Public pictures by their path.
 * @property {Record<string, unknown>} branding What "/v1/branding" answers.
 */

/** @returns {Data} */
const nothing = () => ({
  owners: [],
  tokens: {},
  shops: [],
  tills: [],
  copies: {},
  files: {},
  branding: {},
});

/**
 * @param {string} [file] Without one everything is forgotten at the end.
 * @returns {{ data: Data, save(): void }}
 */
export function openData(file) {
  const saved = file && existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : {};
  const data = { ...nothing(), ...saved };
  return {
    data,
    save() {
      if (!file) return;
      mkdirSync(dirname(file), { recursive: true });
      writeFileSync(`${file}.new`, JSON.stringify(data, null, 1), { mode: 0o600 });
      renameSync(`${file}.new`, file);
    },
  };
}

export const newKey = () => randomBytes(32).toString('base64url');
export const newId = () => randomBytes(12).toString('hex');

/** Keys and tokens are kept as digests: the file opens no till. @param {string} key */
export const digest = (key) => createHash('sha256').update(key).digest('hex');

/**
 * Tills store their PINs the same way, so the server can check those too.
 * @param {string} secret
 * @returns {Secret}
 */
export function hashSecret(secret, salt = randomBytes(16).toString('hex')) {
  return { hash: scryptSync(secret.normalize('NFKC'), salt, 64).toString('hex'), salt };
}

/** @param {string} secret @param {Secret | null} [kept] */
export function fits(secret, kept) {
  if (!kept?.hash || !kept.salt) return false;
  const given = Buffer.from(hashSecret(secret, kept.salt).hash, 'hex');
  const stored = Buffer.from(kept.hash, 'hex');
  return given.length === stored.length && timingSafeEqual(given, stored);
}
