// The start-up and quit sequences.
import { backUpIfSetUp } from './database/backup';
import { allowDatabases, closeDb, getDb, mediaDir } from './database/store';
import { isUpdateInstalling, registerIpc, serveWindow, unregisterIpc } from './dispatcher';
import {
  configureShell,
  onBeforeQuit,
  quit,
  reportFatalError,
  type ShellOptions,
} from './platform/app';
import { lockInstance, releaseInstance, stopListening } from './platform/instance';
import { closePages } from './platform/pages';
import { openSecrets } from './platform/secrets';
import { openWindow, type TillWindow } from './platform/window';
import { inBackground } from './services/core/background';
import { failureText } from './services/core/failure';
import { setPushTarget } from './services/core/push';

export interface StartOptions extends ShellOptions {
  /** false: serves requests without opening a window. */
  window?: boolean;
}

let mainWindow: TillWindow | null = null;
let loops: typeof import('./loops') | undefined;

export const currentWindow = (): TillWindow | null => mainWindow;

function setMainWindow(window: TillWindow | null): void {
  mainWindow = window;
  setPushTarget(window);
}

async function createWindow(ready: Promise<void>): Promise<void> {
  const window = await openWindow({
    mediaDir,
    onRequest: (...request) => ready.then(() => serveWindow(...request)),
    onClosed: (error) => {
      if (error) {
        reportFatalError(error.message);
        process.exitCode = 1;
      }
      setMainWindow(null);
      void quit();
    },
  });
  setMainWindow(window);
}

async function shutDown(): Promise<void> {
  // The installer of an update needs the program's files, and opens the new version by itself.
  if (!isUpdateInstalling()) stopListening();
  const loopsStopped = loops?.stopLoops();
  unregisterIpc();
  const window = mainWindow;
  setMainWindow(null);
  // The last backup is taken even when the browser fails to close.
  await Promise.all([window?.close(), closePages()]).catch(console.error);
  await loopsStopped;
  await backUpIfSetUp().catch((error: unknown) => console.error('Last backup failed:', error));
  allowDatabases(false);
  closeDb();
  await releaseInstance();
}

async function startServices(hasWindow: boolean): Promise<void> {
  // These two import nearly all of the code, which the browser's launch must not wait for.
  [loops] = await Promise.all([import('./loops'), import('./routes')]);
  try {
    getDb();
  } catch (error) {
    // The window still opens: its first request fails with this error and shows it.
    console.error(failureText(error));
  }
  await openSecrets();
  registerIpc();
  loops.startLoops(hasWindow);
  // Node loads its fetch implementation on first use, which would delay the sign-in screen.
  new Headers();
}

/** Returns false when another till already runs on this user-data folder; that one is focused. */
export async function start({ window = true, ...shell }: StartOptions): Promise<boolean> {
  configureShell(shell);
  const singleInstance = await lockInstance(
    () => mainWindow && inBackground(mainWindow.focus()),
  ).catch((error: unknown) => {
    // A read-only folder can't hold the lock. Carry on, so that the window can show the problem.
    console.error(failureText(error));
    return true;
  });
  if (!singleInstance) return false;
  onBeforeQuit(shutDown);
  allowDatabases(true);
  // The browser is slowest to start, so it starts in parallel; its requests wait for `ready`.
  const ready = Promise.resolve().then(() => startServices(window));
  await Promise.all([window && createWindow(ready), ready]);
  return true;
}
