// Backups of the open business, and its export to a file of the user's choice.
import { existsSync, realpathSync } from 'node:fs';
import { dirname, join, resolve, sep } from 'node:path';
import Database from 'better-sqlite3';
import { userDataDir } from '../platform/app';
import { checkAndCopy, currentSource, estimateSize, type Source, writeCopy } from './backup-copy';
import { deleteBackup, listBackups, pruneBackups, removePartialFiles } from './backup-folder';
import { mediaLeftOut, planRoom } from './backup-room';
import { sql } from './sql';
import { backupDir, leftOpen } from './store';

const MAX_BACKUPS = 14;
const MAX_AGE_MS = 6 * 60 * 60 * 1000;

let lastCopy: Promise<unknown> = Promise.resolve();

/** Runs copies one after another, so the backup at quit also waits for any in progress. */
function enqueueCopy<T>(work: () => Promise<T>): Promise<T> {
  const turn = lastCopy.then(work);
  lastCopy = turn.catch(() => {});
  return turn;
}

/** Why the last backup in a folder failed, or is incomplete. */
const problems = new Map<string, unknown>();

async function writeBackup(folder: string, source: Source): Promise<string> {
  const stamp = new Date().toISOString().replace(/[:.]/g, '-');
  const copy = join(folder, `orvane-pos-${stamp}.db`);
  try {
    removePartialFiles(folder);
    const { discard, missingForMedia } = await planRoom(folder, await estimateSize(source));
    // If the database is damaged by now, an old backup may hold its only good copy.
    if (discard.length > 0) await checkAndCopy(source);
    discard.forEach(deleteBackup);
    await writeCopy(copy, source, { withMedia: missingForMedia === 0 });
    if (missingForMedia > 0) problems.set(folder, mediaLeftOut(missingForMedia));
    else problems.delete(folder);
    return copy;
  } catch (error) {
    problems.set(folder, error);
    throw error;
  } finally {
    // The database copy stays when its media fail, so it has to be counted all the same.
    if (existsSync(copy)) pruneBackups(MAX_BACKUPS, folder, copy);
  }
}

/** Backs up the open business and returns the path of the copy. */
export async function backupNow(): Promise<string> {
  const source = currentSource();
  const folder = backupDir();
  return enqueueCopy(() => writeBackup(folder, source));
}

/**
 * For the backups that nobody asked for. Skips a business without users: a failed restore leaves an
 * empty one, which would then pass for the newest backup.
 */
export async function backUpIfSetUp(): Promise<void> {
  const source = currentSource();
  const folder = backupDir();
  await enqueueCopy(async () => {
    if (sql('SELECT 1 FROM users', source.db).get()) await writeBackup(folder, source);
  });
}

/** A date in the future comes from a clock that has been set right since. */
function newestBackupTime(): number | null {
  const times = listBackups(backupDir()).map(({ time }) => time);
  return times.find((time) => time <= Date.now()) ?? times[0] ?? null;
}

/** Backs up the open business unless it has a backup from the last six hours. */
export async function backUpIfDue(): Promise<void> {
  const ageMs = Date.now() - (newestBackupTime() ?? 0);
  if (ageMs < 0 || ageMs > MAX_AGE_MS) await backUpIfSetUp();
}

/**
 * Checks a database that the last run didn't close. A crash, or an old write-ahead log beside a
 * restored copy, can damage it in a place that the till doesn't read for weeks.
 */
export async function checkIfLeftOpen(): Promise<void> {
  const source = currentSource();
  const folder = backupDir();
  if (!leftOpen.delete(source.db.name)) return;
  await checkAndCopy(source).catch((error) => problems.set(folder, error));
}

/** The error of a damaged database, if the last check or backup found one. */
export function findDamage(): unknown {
  const problem = problems.get(backupDir());
  const isDamage =
    problem instanceof Database.SqliteError && /^SQLITE_(CORRUPT|NOTADB)/.test(problem.code);
  return isDamage ? problem : null;
}

export interface BackupState {
  newestAt: number | null;
  /** The error of the last backup, if it failed or had to leave out the media. */
  problem: unknown;
}

export const backupState = (): BackupState => ({
  newestAt: newestBackupTime(),
  problem: problems.get(backupDir()) ?? null,
});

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
