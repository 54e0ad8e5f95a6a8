// One till per user-data folder: a second start hands over to the first.
import { createHash } from 'node:crypto';
import { mkdir, rm } from 'node:fs/promises';
import { connect, createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import Database from 'better-sqlite3';
import { userDataDir } from './app';

/**
 * The lock is a database's own: the operating system lets go of it when the process ends, however it
 * ends, so a killed till leaves nothing stale and two starts at once can't both win.
 */
let lock: Database.Database | null = null;
let door: Server | null = null;

/** Where the first till hears of a second start. */
function doorPath(): string {
  const folder = userDataDir();
  const name = `pelluvo-${createHash('sha256').update(folder).digest('hex').slice(0, 16)}`;
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`;
  const near = join(folder, 'till.sock');
  // Systems allow about a hundred bytes for a socket's path.
  return Buffer.byteLength(near) < 100 ? near : join(tmpdir(), `${name}.sock`);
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

const knock = (): Promise<boolean> =>
  new Promise((resolve) => {
    const caller = connect(doorPath());
    caller.on('connect', () => {
      caller.end();
      resolve(true);
    });
    caller.on('error', () => resolve(false));
  });

/** Answers false when another till works in this folder; that one has been told. */
export async function lockInstance(onSecondStart: () => void): Promise<boolean> {
  await mkdir(userDataDir(), { recursive: true });
  lock = takeLock();
  if (!lock) {
    // The first may itself be starting at this moment.
    for (let tries = 0; tries < 20 && !(await knock()); tries++) await wait(100);
    return false;
  }
  const path = doorPath();
  // One that can't be removed is told of when the new door meets it.
  if (process.platform !== 'win32') await rm(path, { force: true }).catch(() => {});
  door = createServer((caller) => {
    caller.on('error', () => {});
    caller.resume().end();
    onSecondStart();
  });
  // Without a door a second start shows nothing, but the till itself works.
  door.on('error', (error) => console.error(`A second start will go unnoticed: ${error.message}`));
  door.listen(path).unref();
  return true;
}

export async function releaseInstance(): Promise<void> {
  door?.close();
  lock?.close();
  door = null;
  lock = null;
}
