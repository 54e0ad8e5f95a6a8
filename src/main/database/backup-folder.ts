// The files in a business's backups folder: finding the copies and deleting the old ones.
import { readdirSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';

/**
 * The suffix of a file that is still being written, so that a partial copy never counts as a
 * backup.
 */
export const PART = '.part';

/** The file with the media of a database copy. */
export const sidecarOf = (copy: string): string => `${copy}.media.json`;

export interface Backup {
  file: string;
  /** When it was written. */
  time: number;
  /** With its media. */
  bytes: number;
}

function describe(file: string): Backup {
  const { mtimeMs, size } = statSync(file);
  const sidecar = statSync(sidecarOf(file), { throwIfNoEntry: false });
  return { file, time: Math.floor(mtimeMs), bytes: size + (sidecar?.size ?? 0) };
}

/** Newest first. */
export const listBackups = (folder: string): Backup[] =>
  readdirSync(folder)
    .filter((name) => name.endsWith('.db'))
    .map((name) => describe(join(folder, name)))
    .sort((a, b) => b.time - a.time);

export function deleteBackup(file: string): void {
  rmSync(file);
  rmSync(sidecarOf(file), { force: true });
}

/**
 * Deletes all but the newest `keep` backups of a folder. `latest` counts as the newest whatever its
 * date, because the computer's clock may have been set back. Never throws.
 */
export function pruneBackups(keep: number, folder: string, latest?: string): void {
  try {
    const files = listBackups(folder).map(({ file }) => file);
    const others = files.filter((file) => file !== latest);
    const kept = files.length - others.length;
    for (const file of others.slice(keep - kept)) deleteBackup(file);
  } catch {
    // A locked file must not fail the backup; a later backup prunes it.
  }
}

/** Deletes the partial copies, and their journals, that a killed process left behind. */
export function removePartialFiles(folder: string): void {
  try {
    for (const name of readdirSync(folder)) {
      if (name.includes(PART)) rmSync(join(folder, name), { force: true });
    }
  } catch {
    // A locked leftover only wastes space; it must not block every later backup.
  }
}
