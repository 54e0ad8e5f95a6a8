// Entry point of the reader thread: runs jobs one at a time on a read-only connection.
import { parentPort, workerData } from 'node:worker_threads';
import Database from 'better-sqlite3';
import { openReadOnly } from './database/store';
import { configureShell, type ShellOptions } from './platform/app';
import { READ_JOBS, type ReadJobs } from './reader-jobs';
import { inBranch } from './services/core/active-branch';

export interface ReaderOptions {
  databaseFile: string;
  shell: ShellOptions;
}

export interface ReadRequest {
  job: keyof ReadJobs;
  args: unknown[];
  branch: string;
}

export type ReadResponse =
  | { result: unknown }
  | { error: unknown }
  // Sent field by field, because a SqliteError loses its class between threads.
  | { sqliteError: { message: string; code: string } };

const { databaseFile, shell }: ReaderOptions = workerData;
configureShell(shell);

function run({ job, args, branch }: ReadRequest): ReadResponse {
  const read = READ_JOBS[job] as (...args: unknown[]) => unknown;
  try {
    // One read transaction, so that all of a job's queries see the same sales.
    const readSnapshot = openReadOnly(databaseFile).transaction(() => read(...args));
    return { result: inBranch(branch, readSnapshot.deferred) };
  } catch (error) {
    if (!(error instanceof Database.SqliteError)) return { error };
    return { sqliteError: { message: error.message, code: error.code } };
  }
}

parentPort?.on('message', (request: ReadRequest) => parentPort?.postMessage(run(request)));
