// Hashing of PINs, passwords and codes, and random tokens.
import { createHash, randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';

export interface SecretHash {
  hash: string;
  salt: string;
}

// Other tills and the vendor server exchange these hashes, so the parameters must not change.
const SCRYPT = { N: 16384, r: 8, p: 1, maxmem: 64 * 1024 * 1024 };
const HASH_BYTES = 64;

export function hashSecret(
  secret: string,
  salt: string = randomBytes(16).toString('hex'),
): SecretHash {
  // NFKC turns full-width digits into plain ones. The salt is used as hex text, not decoded.
  const hash = scryptSync(secret.normalize('NFKC'), salt, HASH_BYTES, SCRYPT).toString('hex');
  return { hash, salt };
}

/** Compares in constant time. Returns false for a missing or damaged hash or salt. */
export function verifySecret(
  secret: unknown,
  hash: string | null | undefined,
  salt: string | null | undefined,
): boolean {
  if (typeof secret !== 'string' || !hash || !salt) return false;
  const stored = Buffer.from(hash, 'hex');
  if (stored.length !== HASH_BYTES) return false;
  return timingSafeEqual(Buffer.from(hashSecret(secret, salt).hash, 'hex'), stored);
}

export const sha256 = (value: string | Uint8Array): string =>
  createHash('sha256').update(value).digest('hex');

export const randomToken = (bytes = 32): string => randomBytes(bytes).toString('base64url');
