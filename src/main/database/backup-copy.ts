// Writes one copy of a business: its database, and a sidecar file with its media.
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { createReadStream, createWriteStream, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { type FileHandle, open, readdir, stat } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { StringDecoder } from 'node:string_decoder';
import { Worker } from 'node:worker_threads';
import Database from 'better-sqlite3';
import { renameFile } from '../platform/rename';
import { PART, sidecarOf } from './backup-folder';
import type { BackupSize } from './backup-room';
import { activeShopIdentity, getDb, mediaDir, type ShopIdentity } from './store';

/**
 * Captured when the copy is requested, because another business may be open by the time it runs.
 */
export interface Source {
  db: Database.Database;
  media: string;
  identity: ShopIdentity | null;
}

export const currentSource = (): Source => ({
  db: getDb(),
  media: mediaDir(),
  identity: activeShopIdentity(),
});

async function fileSha256(file: string): Promise<string> {
  const hash = createHash('sha256');
  for await (const chunk of createReadStream(file)) hash.update(chunk as Buffer);
  return hash.digest('hex');
}

/** Set in each copy. A till that finds it in its own database has been restored from a backup. */
export const RESTORED_KEY = 'internal:restoredFromBackup';

// The pages are copied in one step: between two steps, a sale would make SQLite start over.
const WORKER_SCRIPT = `
  const { parentPort, workerData: { library, file, copy } } = require('node:worker_threads');
  function mark() {
    const db = new (require(library))(copy);
    db.exec("INSERT OR REPLACE INTO settings (key, value) VALUES ('${RESTORED_KEY}', '1')");
    db.close();
  }
  async function run() {
    const db = new (require(library))(file, { fileMustExist: true });
    try {
      const health = db.pragma('quick_check(1)', { simple: true });
      if (health !== 'ok') return { message: health, code: 'SQLITE_CORRUPT' };
      if (copy) await db.backup(copy, { progress: () => 2 ** 31 - 1 }).then(mark);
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
 * to the disk take seconds. Without `copy` it only checks.
 */
export async function checkAndCopy({ db }: Source, copy?: string): Promise<void> {
  const library = createRequire(import.meta.url).resolve('better-sqlite3');
  const workerData = { library, file: db.name, copy };
  const worker = new Worker(WORKER_SCRIPT, { eval: true, execArgv: [], workerData });
  const [failure] = await once(worker, 'message');
  if (failure) throw new Database.SqliteError(failure.message, failure.code);
}

const CHUNK_BYTES = 512 * 1024;

/** In chunks: encoding a video in one piece would keep the till from selling for seconds. */
async function* entryText(name: string, file: FileHandle): AsyncGenerator<string> {
  const hash = createHash('sha256');
  const base64 = new StringDecoder('base64');
  yield `{"name":${JSON.stringify(name)},"data":"`;
  for await (const chunk of file.createReadStream({ highWaterMark: CHUNK_BYTES })) {
    hash.update(chunk as Buffer);
    yield base64.write(chunk as Buffer);
  }
  yield `${base64.end()}","sha256":"${hash.digest('hex')}"}`;
}

/** Returns null when the file was deleted after the folder was listed. */
const openMediaFile = (file: string): Promise<FileHandle | null> =>
  open(file).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return null;
    throw error;
  });

async function* sidecarText(
  databaseSha256: string,
  { media, identity }: Source,
): AsyncGenerator<string> {
  const head = { format: 'pelluvo-native-media', version: 1, identity, databaseSha256 };
  yield `${JSON.stringify(head).slice(0, -1)},"files":[`;
  let separator = '';
  for (const entry of readdirSync(media, { withFileTypes: true })) {
    const file = entry.isFile() && (await openMediaFile(join(media, entry.name)));
    if (!file) continue;
    try {
      yield separator;
      yield* entryText(entry.name, file);
    } finally {
      await file.close();
    }
    separator = ',';
  }
  yield ']}';
}

const BASE64_GROWTH = 4 / 3;
/** A sidecar's name, checksum and punctuation for one file. */
const ENTRY_BYTES = 200;

export async function estimateSize({ db, media }: Source): Promise<BackupSize> {
  const pragma = (name: string) => db.pragma(name, { simple: true }) as number;
  const database = pragma('page_count') * pragma('page_size');
  let mediaBytes = 0;
  for (const name of await readdir(media)) {
    // A file that was just deleted needs no room.
    const { size } = await stat(join(media, name)).catch(() => ({ size: 0 }));
    mediaBytes += size * BASE64_GROWTH + ENTRY_BYTES;
  }
  return { database, media: mediaBytes };
}

function removeDrafts(copy: string): void {
  for (const draft of [copy + PART, `${copy + PART}-journal`, sidecarOf(copy) + PART]) {
    try {
      rmSync(draft, { force: true });
    } catch {
      // A virus scanner has it open. The next backup deletes what is left.
    }
  }
}

/** Writes the database and its sidecar under `.part` names, and renames each once it is complete. */
export async function writeCopy(
  copy: string,
  source: Source,
  { withMedia = true } = {},
): Promise<void> {
  const sidecar = sidecarOf(copy);
  // Created first, so that an unwritable folder fails with its own path and not as a database error.
  writeFileSync(copy + PART, '');
  try {
    // Never copy the open file with `fs`: closing any descriptor of it drops this process's locks,
    // and another program may then delete the write-ahead log with the latest sales in it.
    await checkAndCopy(source, copy + PART);
    const databaseSha256 = await fileSha256(copy + PART);
    await renameFile(copy + PART, copy);
    // An export may overwrite an older one, whose sidecar doesn't match the new copy.
    rmSync(sidecar, { force: true });
    if (!withMedia) return;
    // If the sidecar fails, the database copy stays: it matters more than the pictures.
    const draft = createWriteStream(sidecar + PART, { flush: true });
    await pipeline(sidecarText(databaseSha256, source), draft);
    await renameFile(sidecar + PART, sidecar);
  } finally {
    removeDrafts(copy);
  }
}
