// Ids, keys and hashes.
import { createHash, randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';

export const newId = (): string => randomBytes(12).toString('hex');
export const newKey = (): string => randomBytes(32).toString('base64url');

/** Keys and tokens are stored as digests, so a copy of the database grants no access. */
export const digest = (key: string): string => createHash('sha256').update(key).digest('hex');

/** The same scheme as the till's, so the server can verify the PIN hashes that tills report. */
export function hashSecret(
  secret: string,
  salt = randomBytes(16).toString('hex'),
): { hash: string; salt: string } {
  return { hash: scryptSync(secret.normalize('NFKC'), salt, 64).toString('hex'), salt };
}

export function verifySecret(secret: string, hash: unknown, salt: unknown): boolean {
  if (typeof hash !== 'string' || typeof salt !== 'string') return false;
  const given = Buffer.from(hashSecret(secret, salt).hash, 'hex');
  const stored = Buffer.from(hash, 'hex');
  return given.length === stored.length && timingSafeEqual(given, stored);
}
