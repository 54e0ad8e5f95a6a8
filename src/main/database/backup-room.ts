// Keeps backups from filling the disk, which would keep the till from selling.
import { statfs } from 'node:fs/promises';
import { type Backup, listBackups } from './backup-folder';

/** Left free for the till's own work and for the rest of the computer. */
const RESERVE_BYTES = 200e6;
/** Never deleted to make room. */
const MIN_KEPT = 2;

/** What the two files of a backup will need. */
export interface BackupSize {
  database: number;
  media: number;
}

export interface Room {
  /** The backups to delete first. */
  discard: string[];
  /** What is still missing for the media, which then have to be left out; 0 if they fit. */
  missingForMedia: number;
}

/** Finds the fewest of the oldest backups whose deletion makes room for this many bytes. */
function findRoom(neededBytes: number, freeBytes: number, newestFirst: readonly Backup[]) {
  const discard: string[] = [];
  let missing = neededBytes + RESERVE_BYTES - freeBytes;
  for (const { file, bytes } of newestFirst.slice(MIN_KEPT).reverse()) {
    if (missing <= 0) break;
    discard.push(file);
    missing -= bytes;
  }
  return { discard, missing: Math.max(0, missing) };
}

/** "350 MB" or "1.2 GB", rounded up. */
const formatSize = (bytes: number): string =>
  bytes < 1e9 ? `${Math.ceil(bytes / 1e6)} MB` : `${Math.ceil(bytes / 1e8) / 10} GB`;

/** A file system that can't tell counts as empty, because a backup matters more than this check. */
const getFreeBytes = (folder: string): Promise<number> =>
  statfs(folder).then(
    ({ bavail, bsize }) => bavail * bsize,
    () => Infinity,
  );

/** Throws when not even the database fits. */
export async function planRoom(folder: string, { database, media }: BackupSize): Promise<Room> {
  const freeBytes = await getFreeBytes(folder);
  const backups = listBackups(folder);
  const complete = findRoom(database + media, freeBytes, backups);
  if (complete.missing === 0) return { discard: complete.discard, missingForMedia: 0 };
  const bare = findRoom(database, freeBytes, backups);
  if (bare.missing === 0) return { discard: bare.discard, missingForMedia: complete.missing };
  throw new Error(
    `There is no room for a backup. Free ${formatSize(bare.missing)} on this computer's disk, then try again.`,
  );
}

export const mediaLeftOut = (missingBytes: number): Error =>
  new Error(
    `The pictures don't fit on this computer's disk, so the newest backup is without them. Free ${formatSize(missingBytes)} to include them.`,
  );
