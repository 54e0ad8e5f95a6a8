// Starts the till in order, and ends it in order.

import { backupNow } from './database/backup';
import { allowDatabases, closeDb, getDb, mediaDir } from './database/store';
import { registerIpc, serveWindow, unregisterIpc } from './dispatcher';
import { configureShell, onBeforeQuit, quit, type ShellOptions } from './platform/app';
import { lockInstance, releaseInstance } from './platform/instance';
import { closePages } from './platform/pages';
import { openSecrets } from './platform/secrets';
import { openWindow, type TillWindow } from './platform/window';
import { inBackground } from './services/core/background';
import { failureText } from './services/core/failure';
import { preparePrinting } from './services/documents/print';
import './routes';

const BACKUP_EVERY = 6 * 60 * 60 * 1000;
/** The first bill shouldn't wait for the page that lays it out; the start shouldn't wait for it either. */
const PREPARE_PRINTING_AFTER = 10_000;

export interface StartOptions extends ShellOptions {
  /** false: the till serves requests without a window of its own. */
  window?: boolean;
}

let mainWindow: TillWindow | null = null;
let timers: NodeJS.Timeout[] = [];

export const currentWindow = (): TillWindow | null => mainWindow;

/** Sends news to the window; with no window to hear it, it is dropped. */
export function push(channel: string, payload: unknown): void {
  mainWindow?.push(channel, payload);
}

async function createWindow(ready: Promise<void>): Promise<void> {
  mainWindow = await openWindow({
    mediaDir,
    onRequest: (...request) => ready.then(() => serveWindow(...request)),
    onClosed: () => {
      mainWindow = null;
      void quit();
    },
  });
}

function startTimers(withWindow: boolean): void {
  timers = [
    setInterval(() => {
      // A backup that fails now is made up for by the next one.
      backupNow().catch((error: Error) => console.error(`Backup failed: ${error.message}`));
    }, BACKUP_EVERY),
  ];
  if (withWindow) timers.push(setTimeout(preparePrinting, PREPARE_PRINTING_AFTER));
  for (const timer of timers) timer.unref();
}

async function end(): Promise<void> {
  for (const timer of timers) clearTimeout(timer);
  unregisterIpc();
  const window = mainWindow;
  mainWindow = null;
  // Whatever becomes of the browser, the last backup and the databases' end come after it.
  await Promise.all([window?.close(), closePages()]).catch(console.error);
  await backupNow().catch((error: Error) => console.error(`Last backup failed: ${error.message}`));
  allowDatabases(false);
  closeDb();
  await releaseInstance();
}

async function prepare(withWindow: boolean): Promise<void> {
  try {
    getDb();
  } catch (error) {
    // The window opens all the same: its first request tells the person at the till what is wrong.
    console.error(failureText(error));
  }
  await openSecrets();
  registerIpc();
  startTimers(withWindow);
  // Node loads its web requests at their first use, which would hold up the sign-in screen.
  new Headers();
}

/** Answers false when another till already runs on this user-data folder; that one shows its window. */
export async function start({ window = true, ...shell }: StartOptions): Promise<boolean> {
  configureShell(shell);
  const isFirst = await lockInstance(() => mainWindow && inBackground(mainWindow.focus())).catch(
    (error: unknown) => {
      // A folder that can't be written to holds no lock; the window opens to tell of it.
      console.error(failureText(error));
      return true;
    },
  );
  if (!isFirst) return false;
  onBeforeQuit(end);
  allowDatabases(true);
  // The browser takes longest to start, so it starts beside the rest; its page waits for an answer.
  const ready = Promise.resolve().then(() => prepare(window));
  await Promise.all([window && createWindow(ready), ready]);
  return true;
}
