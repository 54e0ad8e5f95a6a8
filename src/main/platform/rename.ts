// Renames files that a virus scanner may still have open: Windows refuses that for a moment.
import { renameSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import { setTimeout as wait } from 'node:timers/promises';

const RETRY_MS = 50;
const TIMEOUT_MS = 10_000;
/** The synchronous version blocks the till meanwhile. */
const SYNC_TIMEOUT_MS = 2000;

const isHeld = (error: unknown): boolean =>
  ['EPERM', 'EBUSY', 'EACCES'].includes((error as NodeJS.ErrnoException).code ?? '');

/** Replaces `to` if it exists. */
export async function renameFile(from: string, to: string): Promise<void> {
  const deadline = Date.now() + TIMEOUT_MS;
  for (;;) {
    try {
      await rename(from, to);
      return;
    } catch (error) {
      if (!isHeld(error) || Date.now() > deadline) throw error;
      await wait(RETRY_MS);
    }
  }
}

/** Like `renameFile`, for callers that can't wait for a promise. */
export function renameFileSync(from: string, to: string): void {
  const deadline = Date.now() + SYNC_TIMEOUT_MS;
  const neverNotified = new Int32Array(new SharedArrayBuffer(4));
  for (;;) {
    try {
      renameSync(from, to);
      return;
    } catch (error) {
      if (!isHeld(error) || Date.now() > deadline) throw error;
      Atomics.wait(neverNotified, 0, 0, RETRY_MS);
    }
  }
}
