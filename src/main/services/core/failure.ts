// Maps SQLite and file-system errors to messages a cashier can act on.
import { existsSync, statfsSync } from 'node:fs';
import { basename, dirname } from 'node:path';
import Database from 'better-sqlite3';
import { businessDir, isDataNewer } from '../../database/store';
import { userDataDir } from '../../platform/app';

const DISK_FULL = 'The disk is full. Remove files that you no longer need, then try again.';

function isDiskFull(): boolean {
  try {
    const { bavail, bsize } = statfsSync(userDataDir());
    return bavail * bsize < 1024 * 1024;
  } catch {
    // The disk is unreachable, which is not the same as full.
    return false;
  }
}

function permissionMessage(path: string): string {
  // For a file that doesn't exist yet, the permission that matters is its folder's.
  if (!existsSync(path)) return permissionMessage(dirname(path));
  return `Pelluvo is not allowed to write to "${path}". Allow it, then try again.`;
}

function databaseMessage(code: string): string | null {
  // Matches by prefix to include extended codes such as SQLITE_IOERR_WRITE.
  const is = (...names: string[]) => names.some((name) => code.startsWith(`SQLITE_${name}`));
  if (is('FULL')) return DISK_FULL;
  if (is('READONLY', 'CANTOPEN', 'PERM')) return permissionMessage(userDataDir());
  if (is('CORRUPT', 'NOTADB')) {
    // The whole folder must be emptied, or SQLite would replay the old write-ahead log into the
    // copy.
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

/** `dest` is the new name of a file that could not be renamed; Node's own type lacks it. */
type DiskError = NodeJS.ErrnoException & { dest?: string };

function diskMessage({ code, path, dest, syscall }: DiskError): string | null {
  if (code === 'ENOSPC' || code === 'EDQUOT') return DISK_FULL;
  // Sockets and child processes fail with the same codes.
  const isFile = path !== undefined && !syscall?.startsWith('spawn');
  const isRefused = code === 'EACCES' || code === 'EPERM';
  // Windows also refuses to replace an open file, although the draft beside it could be written.
  if (isFile && (code === 'EBUSY' || (isRefused && syscall === 'rename'))) {
    return `"${basename(dest ?? path)}" is open in another program. Close it there, then try again.`;
  }
  if (isFile && (isRefused || code === 'EROFS')) return permissionMessage(path);
  return null;
}

/** Bugs and malformed requests fail with these. Their messages mean nothing to a cashier. */
function isProgrammerError(error: Error): boolean {
  // The number guards raise their own message from a trigger.
  if (error instanceof Database.SqliteError) return error.code !== 'SQLITE_CONSTRAINT_TRIGGER';
  return [TypeError, RangeError, ReferenceError, SyntaxError, URIError].some(
    (type) => error instanceof type,
  );
}

/**
 * The message to show for an error: ours for a disk or database failure, otherwise its own.
 * A programmer's error is logged and gets a generic message.
 */
export function failureText(error: unknown): string {
  if (error instanceof Error) {
    // A migration error wraps the SQLite error as its `cause`.
    for (const { code } of [error, error.cause ?? {}] as NodeJS.ErrnoException[]) {
      const message =
        typeof code === 'string' && code.startsWith('SQLITE_') && databaseMessage(code);
      if (message) return message;
    }
    if (error.message && !isProgrammerError(error)) return diskMessage(error) ?? error.message;
  }
  console.error(error);
  return 'Something went wrong.';
}
