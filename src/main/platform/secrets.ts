// Encryption that the operating system protects: one random master key in its keyring.
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { shellOptions, userDataDir } from './app';

const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;
/** A locked keyring asks for its password; the till starts without waiting for that answer. */
const PATIENCE = 2000;

let masterKey: Buffer | null = null;

/** Without a session bus Linux has no secret service, and asking for one only costs time. */
const hasSessionBus = (): boolean =>
  Boolean(process.env.DBUS_SESSION_BUS_ADDRESS) ||
  existsSync(join(process.env.XDG_RUNTIME_DIR ?? `/run/user/${process.getuid?.()}`, 'bus'));

async function keyFromKeyring(): Promise<Buffer | null> {
  if (process.platform === 'linux' && !hasSessionBus()) return null;
  const { AsyncEntry } = await import('@napi-rs/keyring');
  // Left to choose, the library may take kernel memory, which a restart of the computer empties.
  const entry = new AsyncEntry('Pelluvo', 'master-key', { linux: { store: 'secret-service' } });
  const kept = await entry.getPassword();
  if (kept) return Buffer.from(kept, 'base64');
  const fresh = randomBytes(KEY_BYTES);
  await entry.setPassword(fresh.toString('base64'));
  return fresh;
}

let toldOfFile = false;

async function keyFromFile(): Promise<Buffer> {
  const folder = join(userDataDir(), 'secure');
  const file = join(folder, 'master.key');
  if (!toldOfFile) console.log(`Development till: the key to its secrets lies in ${file}.`);
  toldOfFile = true;
  if (!existsSync(file)) {
    await mkdir(folder, { recursive: true });
    await writeFile(file, randomBytes(KEY_BYTES), { mode: 0o600, flag: 'wx', flush: true });
  }
  return readFile(file);
}

/** Fetches the master key, once at the start. A keyring that answers late counts from then on. */
export async function openSecrets(): Promise<void> {
  masterKey = null;
  const opening = (shellOptions().keyFile ? keyFromFile() : keyFromKeyring()).then(
    (key) => {
      masterKey = key;
    },
    (error: Error) => console.error(`Secrets can't be stored: ${error.message}`),
  );
  await Promise.race([opening, wait(PATIENCE, undefined, { ref: false })]);
}

export const secretsAvailable = (): boolean => masterKey?.length === KEY_BYTES;

function requireKey(): Buffer {
  if (masterKey && secretsAvailable()) return masterKey;
  throw new Error('This computer has no keyring to protect secrets with.');
}

export function encryptText(text: string): Buffer {
  const nonce = randomBytes(NONCE_BYTES);
  const cipher = createCipheriv('aes-256-gcm', requireKey(), nonce);
  const hidden = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
  return Buffer.concat([nonce, cipher.getAuthTag(), hidden]);
}

/** Refuses bytes that were changed, or that another key encrypted. */
export function decryptText(bytes: Uint8Array): string {
  const nonce = bytes.subarray(0, NONCE_BYTES);
  const tag = bytes.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES);
  const decipher = createDecipheriv('aes-256-gcm', requireKey(), nonce, {
    authTagLength: TAG_BYTES,
  });
  decipher.setAuthTag(tag);
  const hidden = bytes.subarray(NONCE_BYTES + TAG_BYTES);
  return Buffer.concat([decipher.update(hidden), decipher.final()]).toString('utf8');
}
