// Secrets under a real keyring, without one, and with the development till's key file.
import { execFile, execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { mkdir, mkdtemp, readdir, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { promisify } from 'node:util';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { configureShell } from './app';
import { decryptText, encryptText, openSecrets, secretsAvailable } from './secrets';

/**
 * Each test gets its own data folder. The master key lives in a variable of the secrets module, so
 * calling openSecrets again acts like a restart: it drops the key and loads it again from what
 * this folder holds.
 */
let folder: string;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'secrets-'));
  vi.spyOn(console, 'log').mockImplementation(() => {});
});

afterEach(async () => {
  // The tests share one process, so a platform left at win32 or a stubbed bus address would change
  // which key source the next test gets.
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
  await rm(folder, { recursive: true, force: true });
});

it('keeps the development till’s key in a file that only its owner reads', async () => {
  configureShell({ userData: folder, keyFile: true });
  await openSecrets();
  const encrypted = encryptText('pin 1234 — é');
  // Latin-1 turns each byte into one character, so the digits would show up here if the text were
  // stored unencrypted.
  expect(encrypted.toString('latin1')).not.toContain('1234');
  await openSecrets();
  expect(decryptText(encrypted)).toBe('pin 1234 — é');
  // The extra byte counts as ciphertext, so the GCM tag no longer matches and decryption throws
  // instead of returning altered text.
  expect(() => decryptText(Buffer.concat([encrypted, Buffer.from('x')]))).toThrow();
  if (process.platform !== 'win32') {
    expect((await stat(join(folder, 'secure', 'master.key'))).mode & 0o777).toBe(0o600);
  }
});

it.runIf(process.platform === 'linux')(
  'waits longer for a key file than for a keyring',
  async () => {
    const file = join(folder, 'secure', 'master.key');
    // The pipe has to exist before openSecrets runs, or readOrCreate would make an ordinary key
    // file and nothing would block.
    await mkdir(join(folder, 'secure'));
    // Reading a named pipe blocks until it is written, like a slow disk.
    execFileSync('mkfifo', [file]);
    configureShell({ userData: folder, keyFile: true });
    const isAvailableAtStart = openSecrets().then(secretsAvailable);
    // Longer than the 2000 ms that a keyring gets. If the key file were raced against that limit
    // too, availability would already have been read as false.
    await sleep(2200);
    await writeFile(file, Buffer.alloc(32));
    expect(await isAvailableAtStart).toBe(true);
  },
);

/** Stands in for Windows' encryption: only the user who protected a key can open it. */
const windows = vi.hoisted(() => ({ user: 1 }));
// The first byte records who protected the key: user 1 stores 1 followed by the key, and user 2 is
// refused because 1 is not 2.
vi.mock('@primno/dpapi', () => ({
  Dpapi: {
    protectData: (data: Uint8Array) => Buffer.from([windows.user, ...data]),
    unprotectData(data: Uint8Array) {
      if (data[0] !== windows.user) throw new Error('Key not valid for use in specified state.');
      return data.subarray(1);
    },
  },
}));

it('makes a new key when Windows cannot open the old one, which it keeps', async () => {
  vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  vi.spyOn(console, 'error').mockImplementation(() => {});
  configureShell({ userData: folder });
  await openSecrets();
  const encrypted = encryptText('from the old computer');

  windows.user = 2;
  await openSecrets();
  // A new key is loaded by now, so this throws because the tag doesn't match, not because a key is
  // absent.
  expect(() => decryptText(encrypted)).toThrow();
  const own = encryptText('from this one');
  await openSecrets();
  expect(decryptText(own)).toBe('from this one');
  const files = await readdir(join(folder, 'secure'));
  // The shorter name sorts first, as it is the start of the other. Exactly two entries also show
  // that the last openSecrets reused the new key rather than replacing it again.
  expect(files.sort()).toEqual(['master.dpapi', expect.stringContaining('.unreadable-')]);
});

it.runIf(process.platform === 'linux')('stores nothing where there is no keyring', async () => {
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', '');
  // hasSessionBus also looks for a socket named bus in this folder. The new folder has none, so
  // the session bus of the machine running the test isn't found.
  vi.stubEnv('XDG_RUNTIME_DIR', folder);
  configureShell({ userData: folder });
  await openSecrets();
  expect(secretsAvailable()).toBe(false);
  expect(() => encryptText('x')).toThrow('no keyring');
});

const isOnPath = (name: string) =>
  (process.env.PATH ?? '').split(delimiter).some((part) => existsSync(join(part, name)));

it('finds its key again in the system’s keyring after a restart', async ({ skip }) => {
  for (const tool of ['dbus-run-session', 'gnome-keyring-daemon']) {
    if (!isOnPath(tool)) skip(`${tool} is not installed here`);
  }
  const module = JSON.stringify(new URL('./secrets.ts', import.meta.url).href);
  // The script stands between single quotes in the shell, so an expression may contain double
  // quotes but no single ones.
  const till = (expression: string) => `"${process.execPath}" --import tsx --input-type=module -e '
    const secrets = await import(${module});
    await secrets.openSecrets();
    console.log(${expression});
    process.exit();'`;
  // Two separate processes encrypt and decrypt, so the key can only reach the second through the
  // keyring. Hex lets the bytes pass through an environment variable, and the daemon's own output
  // is discarded to leave just the decrypted text.
  const session = `
    printf test | gnome-keyring-daemon --unlock --components=secrets >/dev/null
    encrypted=$(${till('secrets.encryptText("in the keyring").toString("hex")')})
    export encrypted
    ${till('secrets.decryptText(Buffer.from(process.env.encrypted, "hex"))')}`;
  const { stdout } = await promisify(execFile)('dbus-run-session', ['--', 'sh', '-c', session], {
    env: { ...process.env, HOME: folder, XDG_DATA_HOME: folder, XDG_RUNTIME_DIR: folder },
  });
  expect(stdout.trim()).toBe('in the keyring');
});
