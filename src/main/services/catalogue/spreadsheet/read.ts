// Reads a spreadsheet in a process of its own. A crafted workbook of a few kilobytes can use up any
// amount of memory, and a worker thread that runs out of it can take the whole till down.
import { extname, join } from 'node:path';
import { run } from '../../../platform/run';
import { type ReadOutcome, type Sheet, TOO_LARGE } from './sheet';

/** Enough for 300,000 rows of a dozen columns. */
const MAX_MEMORY_MB = 1536;
const TIMEOUT_MS = 120_000;
/** The till itself has to hold the rows, too. 300,000 of them take 40 MB. */
const MAX_OUTPUT_BYTES = 2 ** 27;

/** The build emits `read-process.js` beside the bundle. Node runs the source in a checkout. */
const ENTRY = join(import.meta.dirname, `read-process${extname(import.meta.filename)}`);

interface ReadOptions {
  maxRows?: number;
  memoryMb?: number;
}

/** Reads the named or first sheet. */
export async function readSheet(
  path: string,
  sheetName?: string | null,
  { maxRows = Number.MAX_SAFE_INTEGER, memoryMb = MAX_MEMORY_MB }: ReadOptions = {},
): Promise<Sheet> {
  const args = [`--max-old-space-size=${memoryMb}`, ENTRY];
  const output = await run(process.execPath, [...args, path, sheetName ?? '', String(maxRows)], {
    timeoutMs: TIMEOUT_MS,
    maxOutputBytes: MAX_OUTPUT_BYTES,
  }).catch((cause: Error) => {
    console.error('Reading a spreadsheet failed:', cause.message);
    throw new Error(TOO_LARGE, { cause });
  });
  const outcome = JSON.parse(output) as ReadOutcome;
  if ('error' in outcome) throw new Error(outcome.error);
  return outcome.sheet;
}
