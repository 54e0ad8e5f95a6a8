// The secret store: credentials in files encrypted with a key from the operating system's keyring.
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { activeShopIdentity } from '../../database/store';
import { userDataDir } from '../../platform/app';
import { renameFileSync } from '../../platform/rename';
import { decryptText, encryptText, secretsAvailable } from '../../platform/secrets';

/** The owner's online session. Install-wide, so that it survives a business switch. */
export const OWNER_SESSION = 'account.ownerSession';
/** The owner's Google sign-in while it waits for the browser. */
export const GOOGLE_PENDING_SECRET = 'account.googlePending';
/** What the owner typed about a new business that this till isn't linked to yet. */
export const NEW_BUSINESS = 'account.newBusiness';
const INSTALL_WIDE: readonly string[] = [OWNER_SESSION, GOOGLE_PENDING_SECRET, NEW_BUSINESS];

/** The credentials of the payment gateways and of the shop's own receipt endpoint. */
export const SECRET_KEYS = {
  paypalClientSecret: 'paypal.client_secret',
  paypalWebhookId: 'paypal.webhook_id',
  syncApiKey: 'sync.api_key',
  upiKeyId: 'razorpay.key_id',
  upiKeySecret: 'razorpay.key_secret',
} as const;

type Vault = Readonly<Record<string, string>>;

// Holds only vaults that were decrypted or written here; a file missing from it was unreadable.
const cache = new Map<string, Vault>();

export const encryptionAvailable = (): boolean => secretsAvailable();

function vaultPath(key: string): string {
  if (INSTALL_WIDE.includes(key)) return join(userDataDir(), 'secure', 'vault.bin');
  const shop = activeShopIdentity()?.key ?? 'unassigned';
  return join(userDataDir(), 'shops', shop, 'secure', 'vault.bin');
}

function load(path: string): Vault {
  // Without encryption, even cached secrets are treated as unavailable.
  if (!secretsAvailable()) return {};
  const cached = cache.get(path);
  if (cached) return cached;
  if (!existsSync(path)) return {};
  const bytes = readFileSync(path);
  try {
    const vault = JSON.parse(decryptText(bytes)) as Vault;
    cache.set(path, vault);
    return vault;
  } catch {
    // A damaged vault, or one encrypted on another computer, reads as empty.
    return {};
  }
}

/** Throws when secrets can't be stored. Call it before starting work that ends by storing one. */
export function requireEncryption(): void {
  if (!encryptionAvailable()) {
    throw new Error(
      'OS secret encryption is unavailable on this machine, so credentials cannot be stored safely.',
    );
  }
}

function persist(path: string, vault: Vault): void {
  requireEncryption();
  const bytes = encryptText(JSON.stringify(vault));
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(`${path}.tmp`, bytes, { mode: 0o600, flush: true });
  if (!cache.has(path) && existsSync(path))
    renameFileSync(path, `${path}.unreadable-${Date.now()}`);
  renameFileSync(`${path}.tmp`, path);
  cache.set(path, vault);
}

export function getSecret(key: string): string | null {
  const path = vaultPath(key);
  try {
    return load(path)[key] ?? null;
  } catch {
    // An unreadable file reads as empty; writing to it still throws.
    return null;
  }
}

export const hasSecret = (key: string): boolean => Boolean(getSecret(key));

export function setSecret(key: string, value: string): void {
  const path = vaultPath(key);
  persist(path, { ...load(path), [key]: value });
}

export function deleteSecret(key: string): void {
  const path = vaultPath(key);
  const { [key]: _removed, ...others } = load(path);
  persist(path, others);
}
