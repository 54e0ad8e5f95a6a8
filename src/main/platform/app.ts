// The process as the till sees it: its folders, its version, and how it ends.
import { spawn } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';

export interface ShellOptions {
  /** The folder that holds everything lasting; the operating system's place for it when absent. */
  userData?: string;
  /** Runs the window without a screen: tests, servers, containers. */
  headless?: boolean;
  /** Keeps the master key in an owner-only file where the computer has no keyring. Development tills only. */
  keyFile?: boolean;
}

let options: ShellOptions = {};

export function configureShell(next: ShellOptions): void {
  options = next;
}

export const shellOptions = (): Readonly<ShellOptions> => options;

function systemDataDir(): string {
  if (process.platform === 'win32') {
    return process.env.APPDATA ?? join(homedir(), 'AppData', 'Roaming');
  }
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support');
  return process.env.XDG_CONFIG_HOME ?? join(homedir(), '.config');
}

export const userDataDir = (): string =>
  resolve(options.userData ?? join(systemDataDir(), 'Pelluvo'));

export const tempDir = (): string => tmpdir();

export function downloadsDir(): string {
  return process.env.XDG_DOWNLOAD_DIR ?? join(homedir(), 'Downloads');
}

/** The folder that holds package.json: two levels above `out/main` in a build, three above this file in the sources. */
export const appDir: string = (() => {
  let folder = dirname(fileURLToPath(import.meta.url));
  while (!existsSync(join(folder, 'package.json'))) {
    const parent = dirname(folder);
    if (parent === folder) throw new Error('The till cannot find its own files. Install it again.');
    folder = parent;
  }
  return folder;
})();

/** A packaged till carries a `packaged` file beside package.json; a checkout does not. */
export const isPackaged = (): boolean => existsSync(join(appDir, 'packaged'));

export const appVersion = (): string =>
  (JSON.parse(readFileSync(join(appDir, 'package.json'), 'utf8')) as { version: string }).version;

type Ending = () => Promise<void>;
let beforeQuit: Ending = async () => {};
let quitting: Promise<void> | null = null;

/** The work to finish before the process may end. */
export function onBeforeQuit(work: Ending): void {
  beforeQuit = work;
  quitting = null;
}

let afterQuit = (): void => {};

/** What the program does when all of that is finished: it ends. */
export function onQuitDone(end: () => void): void {
  afterQuit = end;
}

/** Ends the till in order. A second call waits for the first. */
export function quit(): Promise<void> {
  quitting ??= beforeQuit().finally(afterQuit);
  return quitting;
}

/** Starts the same command again and ends this process at once, without the work of a quit. */
export function relaunch(): Promise<never> {
  return new Promise(() => {
    const end = () => process.exit(0);
    // A launcher that waits for the till's end is told, or it would take that for the end of the work.
    if (process.connected && process.send) return process.send('relaunch', end);
    const again = [...process.execArgv, ...process.argv.slice(1)];
    spawn(process.execPath, again, { detached: true, stdio: 'ignore' }).unref();
    end();
  });
}
