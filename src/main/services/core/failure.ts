// Words a failure for the person at the till: what a disk or a database complains of is no help to them.
import { existsSync, statfsSync } from 'node:fs';
import { dirname } from 'node:path';
import { businessDir, isDataNewer } from '../../database/store';
import { userDataDir } from '../../platform/app';

const DISK_FULL = 'The disk is full. Remove files that you no longer need, then try again.';

function isDiskFull(): boolean {
  try {
    const { bavail, bsize } = statfsSync(userDataDir());
    return bavail * bsize < 1024 * 1024;
  } catch {
    // The disk is gone altogether.
    return false;
  }
}

function notAllowed(place: string): string {
  // What isn't there yet was refused by the folder that would hold it.
  if (!existsSync(place)) return notAllowed(dirname(place));
  return `Pelluvo is not allowed to write to "${place}". Allow it, then try again.`;
}

function fromDatabase(code: string): string | null {
  // Most codes have variants: a longer name that begins with the shorter one.
  const is = (...names: string[]) => names.some((name) => code.startsWith(`SQLITE_${name}`));
  if (is('FULL')) return DISK_FULL;
  if (is('READONLY', 'CANTOPEN', 'PERM')) return notAllowed(userDataDir());
  if (is('CORRUPT', 'NOTADB')) {
    // Everything must go: the log beside a damaged database would be read into the copy.
    return `This shop's data is damaged. Close Pelluvo, open "${businessDir()}", move everything out of "data" and copy the newest ".db" file of "backups" there as "orvane-pos.db".`;
  }
  if (is('IOERR')) {
    return isDiskFull()
      ? DISK_FULL
      : 'The disk could not be read or written. Check that it is connected, then restart the computer.';
  }
  if (is('BUSY')) {
    return "Another program is using this shop's data. Close that program, then try again.";
  }
  if (is('ERROR', 'CONSTRAINT_CHECK', 'CONSTRAINT_NOTNULL') && isDataNewer()) {
    return "A newer Pelluvo has changed this shop's data. Update Pelluvo on this computer, then try again.";
  }
  return null;
}

function fromDisk({ code, path, syscall }: NodeJS.ErrnoException): string | null {
  if (code === 'ENOSPC' || code === 'EDQUOT') return DISK_FULL;
  // Networks and programs are refused under the same names.
  const isFile = path !== undefined && !syscall?.startsWith('spawn');
  if (isFile && (code === 'EACCES' || code === 'EPERM' || code === 'EROFS')) {
    return notAllowed(path);
  }
  return null;
}

/** Our sentence where a disk or a database speaks, and otherwise the failure's own message. */
export function failureText(error: unknown): string {
  if (!(error instanceof Error)) return '';
  // A migration that failed says which one it is, and keeps the database's reason within.
  for (const { code } of [error, error.cause ?? {}] as NodeJS.ErrnoException[]) {
    const sentence = typeof code === 'string' && code.startsWith('SQLITE_') && fromDatabase(code);
    if (sentence) return sentence;
  }
  return fromDisk(error) ?? error.message;
}
