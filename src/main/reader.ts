// Runs long reads (reports, searches through a year of orders) on worker threads, so that a sale
// never waits for them. A thread starts with its first job.
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { Worker } from 'node:worker_threads';
import Database from 'better-sqlite3';
import { getDb, onBusinessSwitched } from './database/store';
import { appDir, shellOptions } from './platform/app';
import type { ReadJobs } from './reader-jobs';
import type { ReaderOptions, ReadRequest, ReadResponse } from './reader-thread';
import { currentBranch } from './services/core/active-branch';
import { BUSINESS_SWITCHED } from './services/core/pin-business';

const CLOSING = 'Pelluvo is closing.';
const CRASHED = 'Pelluvo could not finish reading this. Try again.';

interface Thread {
  worker: Worker;
  /** Oldest first, which is the order the thread responds in. */
  pending: ((response: ReadResponse) => void)[];
}

/** Each lane has its own thread: a search at the counter must not queue behind a year's report. */
type Lane = 'searches' | 'reports';
const SEARCHES: readonly (keyof ReadJobs)[] = [
  'accountFootprint',
  'kitchenHistory',
  'listOrders',
  'matchText',
  'pendingCataloguePhotos',
  'stockLog',
];

const threads = new Map<Lane, Thread>();
let isStopped = false;

/** The build emits `reader-thread.js`. Unbundled (tests, tsx scripts), tsx loads the source. */
function createWorker(workerData: ReaderOptions): Worker {
  const entry = join(import.meta.dirname, 'reader-thread');
  const options = { workerData, execArgv: [] };
  if (!import.meta.filename.endsWith('.ts')) return new Worker(`${entry}.js`, options);
  const tsx = createRequire(import.meta.url).resolve('tsx/esm/api');
  const tsconfig = join(appDir, 'tsconfig.json');
  const loader = `require(${JSON.stringify(tsx)}).register(${JSON.stringify({ tsconfig })});
    import(${JSON.stringify(pathToFileURL(`${entry}.ts`))});`;
  return new Worker(loader, { ...options, eval: true });
}

function startThread(lane: Lane): Thread {
  const worker = createWorker({ databaseFile: getDb().name, shell: shellOptions() });
  const started: Thread = { worker, pending: [] };
  worker.on('message', (response: ReadResponse) => {
    if (threads.get(lane) !== started) return;
    started.pending.shift()?.(response);
    if (started.pending.length === 0) worker.unref();
  });
  worker.on('error', (error) => console.error('The reader thread crashed:', error));
  worker.on('exit', () => {
    if (threads.get(lane) === started) void closeThread(lane, CRASHED);
  });
  threads.set(lane, started);
  return started;
}

/** Rejects the unfinished jobs with `message`. The next job starts a new thread. */
async function closeThread(lane: Lane, message: string): Promise<void> {
  const thread = threads.get(lane);
  if (!thread) return;
  const { worker, pending } = thread;
  threads.delete(lane);
  for (const respond of pending) respond({ error: new Error(message) });
  await worker.terminate();
}

async function closeThreads(message: string): Promise<void> {
  await Promise.all([...threads.keys()].map((lane) => closeThread(lane, message)));
}

onBusinessSwitched(() => void closeThreads(BUSINESS_SWITCHED));

/** Runs an entry of `READ_JOBS` for the active branch. It sees everything committed so far. */
export async function runReadJob<Job extends keyof ReadJobs>(
  job: Job,
  ...args: Parameters<ReadJobs[Job]>
): Promise<ReturnType<ReadJobs[Job]>> {
  if (isStopped) throw new Error(CLOSING);
  const lane = SEARCHES.includes(job) ? 'searches' : 'reports';
  const { worker, pending } = threads.get(lane) ?? startThread(lane);
  worker.postMessage({ job, args, branch: currentBranch() } satisfies ReadRequest);
  // Only an unfinished job keeps the process alive.
  worker.ref();
  const response = await new Promise<ReadResponse>((resolve) => pending.push(resolve));
  if ('result' in response) return response.result as ReturnType<ReadJobs[Job]>;
  if ('error' in response) throw response.error;
  throw new Database.SqliteError(response.sqliteError.message, response.sqliteError.code);
}

export const readerService = {
  start(): void {
    isStopped = false;
  },
  stop(): Promise<void> {
    isStopped = true;
    return closeThreads(CLOSING);
  },
};
