// Copies of the business's database and pictures: kept by the till, or exported to a place of the user's choice.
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

const KEPT = 14;
/** A copy bears this ending until it is whole, so a wreck never counts as a backup. */
const PART = '.part';

const sidecarOf = (copy: string): string => `${copy}.media.json`;

async function fileSha256(file: string): Promise<string> {
  const hash = createHash('sha256');
  for await (const piece of createReadStream(file)) hash.update(piece as Buffer);
  return hash.digest('hex');
}

/** What a copy is made of. It is noted when the copy is asked for: another business may be open later. */
interface Source {
  db: Database.Database;
  media: string;
  identity: ShopIdentity | null;
}

const openBusiness = (): Source => ({
  db: getDb(),
  media: mediaDir(),
  identity: activeShopIdentity(),
});

/** A picture's bytes, or null when it was replaced since the folder was listed. */
const readPicture = (file: string): Promise<Buffer | null> =>
  readFile(file).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return null;
    throw error;
  });

const READ_THROUGH = `
  const { parentPort, workerData } = require('node:worker_threads');
  const db = new (require(workerData.library))(workerData.file);
  const health = db.pragma('quick_check(1)', { simple: true });
  db.close();
  parentPort.postMessage(health);`;

/**
 * A damaged database would be copied without complaint, and its copies would push out the good ones.
 * The check has a thread of its own: reading a year's sales through takes half a second.
 */
async function checkHealth({ name: file }: Database.Database): Promise<void> {
  const library = createRequire(import.meta.url).resolve('better-sqlite3');
  const options = { eval: true, execArgv: [], workerData: { library, file } };
  const [health] = await once(new Worker(READ_THROUGH, options), 'message');
  if (health !== 'ok') throw new Database.SqliteError(String(health), 'SQLITE_CORRUPT');
}

/** Writes the pictures one at a time: together they may be larger than any text. */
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
      const bytes = entry.isFile() && (await readPicture(join(media, entry.name)));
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

/** Gives a database copy that still is a draft its pictures, and then both their names. */
async function complete(copy: string, source: Source): Promise<void> {
  const sidecar = sidecarOf(copy);
  try {
    await writeSidecar(sidecar + PART, await fileSha256(copy + PART), source);
  } catch (error) {
    rmSync(sidecar + PART, { force: true });
    // An export may replace an older one, whose pictures don't belong to this copy.
    rmSync(sidecar, { force: true });
    throw error;
  } finally {
    // The sales count for more than the pictures: without them the copy stays.
    renameSync(copy + PART, copy);
  }
  renameSync(sidecar + PART, sidecar);
}

/** Keeps the newest copies of a folder. What can't be removed now is removed after a later backup. */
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
    // A locked file must not turn a good backup into a failed one.
  }
}

/** What a till that was killed left of its backups, a database's own journal included. */
function removeWrecks(folder: string): void {
  try {
    for (const name of readdirSync(folder)) {
      if (name.includes(PART)) rmSync(join(folder, name), { force: true });
    }
  } catch {
    // A locked wreck only takes some space; it must not stand in the way of every later backup.
  }
}

let last: Promise<unknown> = Promise.resolve();

/** One copy at a time: each waits for the one before it, also the last one when the till closes. */
function inTurn<T>(work: () => Promise<T>): Promise<T> {
  const turn = last.then(work);
  last = turn.catch(() => {});
  return turn;
}

/** Backs the open business up and answers the new copy's path. */
export async function backupNow(): Promise<string> {
  const source = openBusiness();
  const folder = backupDir();
  return inTurn(async () => {
    const stamp = new Date().toISOString().replace(/[:.]/g, '-');
    const copy = join(folder, `orvane-pos-${stamp}.db`);
    removeWrecks(folder);
    await checkHealth(source.db);
    await source.db.backup(copy + PART);
    await complete(copy, source);
    pruneBackups(KEPT, folder);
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

/** Writes the open database and its pictures to the given path. */
export async function exportDatabase(target: string): Promise<void> {
  const source = openBusiness();
  const file = source.db.name;
  if (resolve(target) === resolve(file)) {
    throw new Error('That is the file the till works with. Choose another name.');
  }
  return inTurn(async () => {
    await checkHealth(source.db);
    await checkpoint(source.db);
    try {
      // In the same turn of the event loop as the checkpoint, so no sale comes between.
      copyFileSync(file, target + PART);
    } catch (error) {
      rmSync(target + PART, { force: true });
      throw error;
    }
    await complete(target, source);
  });
}
