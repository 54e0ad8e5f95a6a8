// Backups and exports: a copy of the business's database with a sidecar file of its media.
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import {
  createReadStream,
  existsSync,
  readdirSync,
  realpathSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { open, readFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { dirname, join, resolve, sep } from 'node:path';
import { Worker } from 'node:worker_threads';
import Database from 'better-sqlite3';
import { userDataDir } from '../platform/app';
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

// The pages are copied in one step: between two steps, a sale would make SQLite start over.
const COPY_SCRIPT = `
  const { parentPort, workerData: { library, file, copy } } = require('node:worker_threads');
  async function run() {
    const db = new (require(library))(file, { fileMustExist: true });
    try {
      const health = db.pragma('quick_check(1)', { simple: true });
      if (health !== 'ok') return { message: health, code: 'SQLITE_CORRUPT' };
      await db.backup(copy, { progress: () => 2 ** 31 - 1 });
    } finally {
      db.close();
    }
  }
  run()
    .catch(({ message, code = '' }) => ({ message, code }))
    .then((failure) => parentPort.postMessage(failure));`;

/**
 * Throws when the database is corrupt: SQLite would copy it without an error, and those copies would
 * push out the good ones. Runs in a worker, because checking a year of sales and flushing its copy
 * to the disk take seconds.
 */
async function copyDatabase({ name: file }: Database.Database, copy: string): Promise<void> {
  const library = createRequire(import.meta.url).resolve('better-sqlite3');
  const options = { eval: true, execArgv: [], workerData: { library, file, copy } };
  const [failure] = await once(new Worker(COPY_SCRIPT, options), 'message');
  if (failure) throw new Database.SqliteError(failure.message, failure.code);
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

/** Writes the database and its sidecar under `.part` names, and renames each once it is complete. */
async function writeCopy(copy: string, source: Source): Promise<void> {
  const sidecar = sidecarOf(copy);
  // Created first, so that an unwritable folder fails with its own path and not as a database error.
  writeFileSync(copy + PART, '');
  try {
    // Never copy the open file with `fs`: closing any descriptor of it drops this process's locks,
    // and another program may then delete the write-ahead log with the latest sales in it.
    await copyDatabase(source.db, copy + PART);
    const databaseSha256 = await fileSha256(copy + PART);
    renameSync(copy + PART, copy);
    // An export may overwrite an older one, whose sidecar doesn't match the new copy.
    rmSync(sidecar, { force: true });
    // If the sidecar fails, the database copy stays: it matters more than the pictures.
    await writeSidecar(sidecar + PART, databaseSha256, source);
    renameSync(sidecar + PART, sidecar);
  } finally {
    for (const file of [copy + PART, `${copy + PART}-journal`, sidecar + PART]) {
      rmSync(file, { force: true });
    }
  }
}

/**
 * Deletes all but the newest `keep` backups of a folder. `latest` counts as the newest whatever its
 * date, because the computer's clock may have been set back. Never throws.
 */
export function pruneBackups(keep: number, folder: string, latest?: string): void {
  try {
    const copies = readdirSync(folder)
      .filter((name) => name.endsWith('.db'))
      .map((name) => join(folder, name))
      .map((file) => ({ file, time: file === latest ? Infinity : statSync(file).mtimeMs }))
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
    await writeCopy(copy, source);
    pruneBackups(MAX_BACKUPS, folder, copy);
    return copy;
  });
}

/** Resolves links and ignores case, as Windows and macOS do. */
function comparablePath(folder: string): string {
  return join(existsSync(folder) ? realpathSync(folder) : resolve(folder), sep).toLowerCase();
}

/** Whether the path is beside the live database, or is an existing file of the user-data folder. */
function isTillFile(path: string, db: Database.Database): boolean {
  const folder = comparablePath(dirname(path));
  if (folder === comparablePath(dirname(db.name))) return true;
  return folder.startsWith(comparablePath(userDataDir())) && existsSync(path);
}

/** Exports the open database and its media to the given path. */
export async function exportDatabase(target: string): Promise<void> {
  const source = currentSource();
  if (isTillFile(target, source.db)) {
    throw new Error('That is the file the till works with. Choose another name.');
  }
  return enqueueCopy(() => writeCopy(target, source));
}
