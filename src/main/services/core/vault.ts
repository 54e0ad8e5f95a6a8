// The secret store: credentials in files that the operating system's encryption protects.
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { activeShopIdentity } from '../../database/store';
import { userDataDir } from '../../platform/app';
import { decryptText, encryptText, secretsAvailable } from '../../platform/secrets';

/** The owner's online session: one for the whole till, so that it outlives a change of business. */
export const OWNER_SESSION = 'account.ownerSession';
/** The owner's sign-in with Google, as long as it waits for the browser. */
export const GOOGLE_PENDING = 'account.googlePending';
const INSTALL_WIDE: readonly string[] = [OWNER_SESSION, GOOGLE_PENDING];

type Vault = Readonly<Record<string, string>>;

// Only vaults that were read whole or written here: a file that is there but not in here was unreadable.
const cache = new Map<string, Vault>();

export const encryptionAvailable = (): boolean => secretsAvailable();

function vaultPath(key: string): string {
  if (INSTALL_WIDE.includes(key)) return join(userDataDir(), 'secure', 'vault.bin');
  const shop = activeShopIdentity()?.key ?? 'unassigned';
  return join(userDataDir(), 'shops', shop, 'secure', 'vault.bin');
}

function load(path: string): Vault {
  // Also what was read before counts as out of reach while the operating system's protection is away.
  if (!secretsAvailable()) return {};
  const known = cache.get(path);
  if (known) return known;
  if (!existsSync(path)) return {};
  const bytes = readFileSync(path);
  try {
    const vault = JSON.parse(decryptText(bytes)) as Vault;
    cache.set(path, vault);
    return vault;
  } catch {
    // Another computer's vault, or a damaged one: it holds nothing for this till.
    return {};
  }
}

/** Refuses before anything is begun that ends with storing a secret. */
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
  if (!cache.has(path) && existsSync(path)) renameSync(path, `${path}.unreadable-${Date.now()}`);
  renameSync(`${path}.tmp`, path);
  cache.set(path, vault);
}

export function getSecret(key: string): string | null {
  const path = vaultPath(key);
  try {
    return load(path)[key] ?? null;
  } catch {
    // A file that can't be read now counts as holding nothing; a write to it still reports the trouble.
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
