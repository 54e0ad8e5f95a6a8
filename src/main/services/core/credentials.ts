// PINs, passwords and codes as they are stored, and the random values that name rows and sessions.
import { createHash, randomBytes, randomUUID, scryptSync, timingSafeEqual } from 'node:crypto';

export interface SecretHash {
  hash: string;
  salt: string;
}

// Other tills and the vendor server make and check the same pairs: these numbers are part of the format.
const SCRYPT = { N: 16384, r: 8, p: 1, maxmem: 64 * 1024 * 1024 };
const HASH_BYTES = 64;

export function hashSecret(
  secret: string,
  salt: string = randomBytes(16).toString('hex'),
): SecretHash {
  // Full-width digits from some keyboards are the same PIN. The salt goes in as its text, not its bytes.
  const hash = scryptSync(secret.normalize('NFKC'), salt, HASH_BYTES, SCRYPT).toString('hex');
  return { hash, salt };
}

/** Whether the secret belongs to the stored pair. A damaged or missing pair fits nothing. */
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

/** The id of a new row. */
export const id = (): string => randomUUID();
