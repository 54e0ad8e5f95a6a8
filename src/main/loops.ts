// Everything that starts with the till and stops when it quits: loops, and services with hooks.
import { backUpIfDue, checkIfLeftOpen } from './database/backup';
import { readerService } from './reader';
import { loop } from './services/core/background';
import { preparePrinting } from './services/documents/print';
import { automaticInvoices } from './services/mail/invoice-queue';
import { syncService } from './services/sync/service';
import { updateService } from './services/system/updates';
import { terminalService } from './services/terminal/terminal';

/** A `loop(…)` is one of these; so is any object with a start-up or shut-down hook. */
interface BackgroundService {
  start?(): unknown;
  /** Awaited before the last backup. Return nothing for work that must not delay the quit. */
  stop?(): unknown;
  /** Not started in a till without a window (most tests). */
  needsWindow?: boolean;
}

const MINUTE_MS = 60 * 1000;

/** Started and stopped in this order. */
const LOOPS: readonly BackgroundService[] = [
  // A computer that is shut down ends the till before its last backup, so the next start catches up.
  loop({ name: 'Backup', run: backUpIfDue, firstRunMs: MINUTE_MS / 2, everyMs: 30 * MINUTE_MS }),

  loop({ name: 'Database check', run: checkIfLeftOpen, firstRunMs: 5000, everyMs: MINUTE_MS }),

  // Delayed so that start-up doesn't wait for it, yet early enough for the day's first bill.
  {
    ...loop({ name: 'Print warm-up', run: preparePrinting, firstRunMs: 10_000 }),
    needsWindow: true,
  },

  automaticInvoices,

  updateService,

  readerService,

  syncService,

  terminalService,
];

/** One failing hook must neither keep the till from opening nor skip the other hooks. */
async function runHook(hook: () => unknown): Promise<void> {
  try {
    await hook();
  } catch (error) {
    console.error(error);
  }
}

export function startLoops(hasWindow: boolean): void {
  for (const service of LOOPS) {
    if (hasWindow || !service.needsWindow) void runHook(() => service.start?.());
  }
}

export async function stopLoops(): Promise<void> {
  await Promise.all(LOOPS.map((service) => runHook(() => service.stop?.())));
}
