// The single-instance lock: one till per user-data folder. A second start focuses the first.
import { createHash } from 'node:crypto';
import { chmod, mkdir, rm, stat } from 'node:fs/promises';
import { connect, createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import Database from 'better-sqlite3';
import { reportFatalError, userDataDir } from './app';

/** The installer of an update waits as long. */
const QUIT_TIMEOUT_MS = 5 * 60_000;

/**
 * The lock is an exclusive SQLite transaction. The operating system releases it however the process
 * ends, so it is never stale, and two simultaneous starts can't both get it.
 */
let lock: Database.Database | null = null;
let server: Server | null = null;

/** The socket on which the first instance listens for later starts. */
function socketPath(): string {
  const folder = userDataDir();
  const name = `pelluvo-${createHash('sha256').update(folder).digest('hex').slice(0, 16)}`;
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`;
  const preferred = join(folder, 'till.sock');
  // Socket paths are limited to about 100 bytes.
  return Buffer.byteLength(preferred) < 100 ? preferred : join(tmpdir(), `${name}.sock`);
}

function takeLock(): Database.Database | null {
  const file = new Database(join(userDataDir(), 'till.lock'), { timeout: 0 });
  try {
    // A journal on disk would keep the till from starting when the disk is full.
    file.pragma('journal_mode = MEMORY');
    file.exec('BEGIN EXCLUSIVE');
    return file;
  } catch (error) {
    file.close();
    if ((error as { code?: string }).code === 'SQLITE_BUSY') return null;
    throw error;
  }
}

const notifyFirstInstance = (): Promise<boolean> =>
  new Promise((resolve) => {
    const socket = connect(socketPath());
    socket.on('connect', () => {
      socket.end();
      resolve(true);
    });
    socket.on('error', () => resolve(false));
  });

const STICKY_BIT = 0o1000;

/** Also restricts a folder that already exists, unless it is a shared one such as /tmp. */
async function createPrivateFolder(folder: string): Promise<void> {
  await mkdir(folder, { recursive: true, mode: 0o700 });
  const { mode } = await stat(folder);
  if (process.platform === 'win32' || mode & STICKY_BIT || !(mode & 0o077)) return;
  // Some file systems have no permissions; the till must still start on them.
  await chmod(folder, mode & 0o700).catch((error: Error) =>
    console.error(`Other users can read the data folder: ${error.message}`),
  );
}

/**
 * Returns false, after notifying it, if another instance already uses this folder. One that is
 * quitting no longer listens, and its last backup can take a while: this one then takes its place.
 */
export async function lockInstance(onSecondStart: () => void): Promise<boolean> {
  await createPrivateFolder(userDataDir());
  const deadline = Date.now() + QUIT_TIMEOUT_MS;
  lock = takeLock();
  while (!lock) {
    if (await notifyFirstInstance()) return false;
    if (Date.now() > deadline) {
      reportFatalError(
        'Pelluvo is still running. If you see no window of it, restart the computer.',
      );
      process.exitCode = 1;
      return false;
    }
    await wait(100);
    lock = takeLock();
  }
  const path = socketPath();
  // If a stale socket can't be removed, `listen` fails and that is logged below.
  if (process.platform !== 'win32') await rm(path, { force: true }).catch(() => {});
  server = createServer((socket) => {
    socket.on('error', () => {});
    socket.resume().end();
    onSecondStart();
  });
  // Not fatal: a second start just won't focus this window.
  server.on('error', (error) =>
    console.error(`A second start will go unnoticed: ${error.message}`),
  );
  server.listen(path).unref();
  return true;
}

/** From now on, a second start waits for this instance to end instead of notifying it. */
export function stopListening(): void {
  server?.close();
  server = null;
}

export async function releaseInstance(): Promise<void> {
  stopListening();
  lock?.close();
  lock = null;
}
