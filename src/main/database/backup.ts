// Backups and exports: a copy of the business's database with a sidecar file of its media.
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { copyFileSync, createReadStream, readdirSync, renameSync, rmSync, statSync } from 'node:fs';
import { open, readFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { join, resolve } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { Worker } from 'node:worker_threads';
import Database from 'better-sqlite3';
import { activeShopIdentity, backupDir, getDb, mediaDir, type ShopIdentity } from './store';

const MAX_BACKUPS = 14;
/**
 * The suffix of a file that is still being written, so that a partial copy never counts as a
 * backup.
 */
const PART = '.part';

const sidecarOf = (copy: string): string => `${copy}.media.json`;

async function fileSha256(file: string): Promise<string> {
  const hash = createHash('sha256');
  for await (const chunk of createReadStream(file)) hash.update(chunk as Buffer);
  return hash.digest('hex');
}

/**
 * Captured when the copy is requested, because another business may be open by the time it runs.
 */
interface Source {
  db: Database.Database;
  media: string;
  identity: ShopIdentity | null;
}

const currentSource = (): Source => ({
  db: getDb(),
  media: mediaDir(),
  identity: activeShopIdentity(),
});

/** Returns null when the file was deleted after the folder was listed. */
const readMediaFile = (file: string): Promise<Buffer | null> =>
  readFile(file).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return null;
    throw error;
  });

const QUICK_CHECK_SCRIPT = `
  const { parentPort, workerData } = require('node:worker_threads');
  const db = new (require(workerData.library))(workerData.file);
  const health = db.pragma('quick_check(1)', { simple: true });
  db.close();
  parentPort.postMessage(health);`;

/**
 * Throws when the database is corrupt. SQLite would copy it without an error, and those copies
 * would push out the good ones. Runs in a worker because it takes half a second on a year of sales.
 */
async function assertNotCorrupt({ name: file }: Database.Database): Promise<void> {
  const library = createRequire(import.meta.url).resolve('better-sqlite3');
  const options = { eval: true, execArgv: [], workerData: { library, file } };
  const [health] = await once(new Worker(QUICK_CHECK_SCRIPT, options), 'message');
  if (health !== 'ok') throw new Database.SqliteError(String(health), 'SQLITE_CORRUPT');
}

/** Streams the media files one at a time: together they may exceed the maximum string length. */
async function writeSidecar(
  draft: string,
  databaseSha256: string,
  { media, identity }: Source,
): Promise<void> {
  const head = { format: 'pelluvo-native-media', version: 1, identity, databaseSha256 };
  const out = await open(draft, 'w');
  try {
    await out.appendFile(`${JSON.stringify(head).slice(0, -1)},"files":[`);
    let separator = '';
    for (const entry of readdirSync(media, { withFileTypes: true })) {
      const bytes = entry.isFile() && (await readMediaFile(join(media, entry.name)));
      if (!bytes) continue;
      const sha256 = createHash('sha256').update(bytes).digest('hex');
      const file = { name: entry.name, data: bytes.toString('base64'), sha256 };
      await out.appendFile(separator + JSON.stringify(file));
      separator = ',';
    }
    await out.appendFile(']}');
    await out.sync();
  } finally {
    await out.close();
  }
}

/** Writes the sidecar of a finished `.part` copy, then renames both to their final names. */
async function finishCopy(copy: string, source: Source): Promise<void> {
  const sidecar = sidecarOf(copy);
  try {
    await writeSidecar(sidecar + PART, await fileSha256(copy + PART), source);
  } catch (error) {
    rmSync(sidecar + PART, { force: true });
    // An export may overwrite an older one, whose sidecar doesn't match the new copy.
    rmSync(sidecar, { force: true });
    throw error;
  } finally {
    // Keep the database copy even when its sidecar failed.
    renameSync(copy + PART, copy);
  }
  renameSync(sidecar + PART, sidecar);
}

/** Deletes all but the newest `keep` backups of a folder. Never throws. */
export function pruneBackups(keep: number, folder: string): void {
  try {
    const copies = readdirSync(folder)
      .filter((name) => name.endsWith('.db'))
      .map((name) => join(folder, name))
      .map((file) => ({ file, time: statSync(file).mtimeMs }))
      .sort((a, b) => b.time - a.time);
    for (const { file } of copies.slice(keep)) {
      rmSync(file);
      rmSync(sidecarOf(file), { force: true });
    }
  } catch {
    // A locked file must not fail the backup; a later backup prunes it.
  }
}

/** Deletes the partial copies, and their journals, that a killed process left behind. */
function removePartialFiles(folder: string): void {
  try {
    for (const name of readdirSync(folder)) {
      if (name.includes(PART)) rmSync(join(folder, name), { force: true });
    }
  } catch {
    // A locked leftover only wastes space; it must not block every later backup.
  }
}

let lastCopy: Promise<unknown> = Promise.resolve();

/** Runs copies one after another, so the backup at quit also waits for any in progress. */
function enqueueCopy<T>(work: () => Promise<T>): Promise<T> {
  const turn = lastCopy.then(work);
  lastCopy = turn.catch(() => {});
  return turn;
}

/** Backs up the open business and returns the path of the copy. */
export async function backupNow(): Promise<string> {
  const source = currentSource();
  const folder = backupDir();
  return enqueueCopy(async () => {
    const stamp = new Date().toISOString().replace(/[:.]/g, '-');
    const copy = join(folder, `orvane-pos-${stamp}.db`);
    removePartialFiles(folder);
    await assertNotCorrupt(source.db);
    await source.db.backup(copy + PART);
    await finishCopy(copy, source);
    pruneBackups(MAX_BACKUPS, folder);
    return copy;
  });
}

const CHECKPOINT_TRIES = 100;

/** Brings every committed change into the database file itself; a reader may hold that up for a moment. */
async function checkpoint(db: Database.Database): Promise<void> {
  for (let tries = 0; tries < CHECKPOINT_TRIES; tries++) {
    const [row] = db.pragma('wal_checkpoint(TRUNCATE)') as { busy: number }[];
    if (row?.busy === 0) return;
    await wait(50);
  }
  throw new Error('The database is busy. Try the export again in a moment.');
}

/** Exports the open database and its media to the given path. */
export async function exportDatabase(target: string): Promise<void> {
  const source = currentSource();
  const file = source.db.name;
  if (resolve(target) === resolve(file)) {
    throw new Error('That is the file the till works with. Choose another name.');
  }
  return enqueueCopy(async () => {
    await assertNotCorrupt(source.db);
    await checkpoint(source.db);
    try {
      // In the same turn of the event loop as the checkpoint, so no sale comes between.
      copyFileSync(file, target + PART);
    } catch (error) {
      rmSync(target + PART, { force: true });
      throw error;
    }
    await finishCopy(target, source);
  });
}
