// Encrypts secrets with a random master key that is protected by the operating system.
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { messageOf } from '@shared/values';
import { shellOptions, userDataDir } from './app';
import { renameFile } from './rename';

const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;
/** A locked keyring prompts for its password; start-up doesn't wait longer than this for it. */
const KEYRING_TIMEOUT_MS = 2000;

let masterKey: Buffer | null = null;

/** Without a session bus Linux has no secret service, and trying it only delays start-up. */
const hasSessionBus = (): boolean =>
  Boolean(process.env.DBUS_SESSION_BUS_ADDRESS) ||
  existsSync(join(process.env.XDG_RUNTIME_DIR ?? `/run/user/${process.getuid?.()}`, 'bus'));

async function keyFromKeyring(): Promise<Buffer | null> {
  if (process.platform === 'linux' && !hasSessionBus()) return null;
  const { AsyncEntry } = await import('@napi-rs/keyring');
  // By default the library may use the kernel keyring, which doesn't survive a reboot.
  const entry = new AsyncEntry('Pelluvo', 'master-key', { linux: { store: 'secret-service' } });
  const stored = await entry.getPassword();
  if (stored) return Buffer.from(stored, 'base64');
  const fresh = randomBytes(KEY_BYTES);
  await entry.setPassword(fresh.toString('base64'));
  return fresh;
}

/** Reads a key file, creating it first if it doesn't exist. */
async function readOrCreate(file: string, create: () => Uint8Array): Promise<Buffer> {
  if (!existsSync(file)) {
    await mkdir(dirname(file), { recursive: true });
    // Renamed into place, so that a crash can't leave a truncated key behind for good.
    await writeFile(`${file}.part`, create(), { mode: 0o600, flush: true });
    await renameFile(`${file}.part`, file);
  }
  return readFile(file);
}

/** The keyring library needs the Visual C++ runtime, which a fresh Windows may lack. */
async function keyFromDpapi(): Promise<Buffer> {
  const { Dpapi } = await import('@primno/dpapi');
  const file = join(userDataDir(), 'secure', 'master.dpapi');
  const create = () => Dpapi.protectData(randomBytes(KEY_BYTES), null, 'CurrentUser');
  const open = (key: Buffer) => Buffer.from(Dpapi.unprotectData(key, null, 'CurrentUser'));
  const stored = await readOrCreate(file, create);
  try {
    return open(stored);
  } catch (error) {
    // The data folder came from another computer, or the Windows password was reset. The secrets are
    // lost: the owner signs in again, which links the till anew.
    console.error(`The key to the till's secrets can't be opened: ${messageOf(error)}`);
  }
  // Created first: if DPAPI itself fails, the old key stays in place.
  const fresh = create();
  await renameFile(file, `${file}.unreadable-${Date.now()}`);
  return open(await readOrCreate(file, () => fresh));
}

let hasLoggedKeyFile = false;

function keyFromFile(): Promise<Buffer> {
  const file = join(userDataDir(), 'secure', 'master.key');
  if (!hasLoggedKeyFile) console.log(`Development till: the key to its secrets is in ${file}.`);
  hasLoggedKeyFile = true;
  return readOrCreate(file, () => randomBytes(KEY_BYTES));
}

function keySource(): () => Promise<Buffer | null> {
  if (shellOptions().keyFile) return keyFromFile;
  return process.platform === 'win32' ? keyFromDpapi : keyFromKeyring;
}

/** Loads the master key at start-up. If the keyring responds late, the key is used from then on. */
export async function openSecrets(): Promise<void> {
  masterKey = null;
  const loadKey = keySource();
  const loading = loadKey().then(
    (key) => {
      masterKey = key;
    },
    (error: unknown) => console.error(`Secrets can't be stored: ${messageOf(error)}`),
  );
  // A slow disk is waited for: without its key, a linked till would start as an unlinked one.
  if (loadKey !== keyFromKeyring) return loading;
  await Promise.race([loading, wait(KEYRING_TIMEOUT_MS, undefined, { ref: false })]);
}

export const secretsAvailable = (): boolean => masterKey?.length === KEY_BYTES;

function requireKey(): Buffer {
  if (masterKey && secretsAvailable()) return masterKey;
  throw new Error('This computer has no keyring to protect secrets with.');
}

export function encryptText(text: string): Buffer {
  const nonce = randomBytes(NONCE_BYTES);
  const cipher = createCipheriv('aes-256-gcm', requireKey(), nonce);
  const ciphertext = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
  return Buffer.concat([nonce, cipher.getAuthTag(), ciphertext]);
}

/** Throws if the bytes were altered or were encrypted with another key. */
export function decryptText(bytes: Uint8Array): string {
  const nonce = bytes.subarray(0, NONCE_BYTES);
  const tag = bytes.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES);
  const decipher = createDecipheriv('aes-256-gcm', requireKey(), nonce, {
    authTagLength: TAG_BYTES,
  });
  decipher.setAuthTag(tag);
  const ciphertext = bytes.subarray(NONCE_BYTES + TAG_BYTES);
  return Buffer.concat([decipher.update(ciphertext), decipher.final()]).toString('utf8');
}
