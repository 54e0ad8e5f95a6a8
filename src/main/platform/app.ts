// The application process: its folders, its version, quitting and relaunching.
import { spawn } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';

export interface ShellOptions {
  /**
   * The folder for all persistent data. Defaults to the operating system's application-data folder.
   */
  userData?: string;
  /** Runs the window without a screen: tests, servers, containers. */
  headless?: boolean;
  /** Keeps the master key in an owner-only file instead of the keyring. For development only. */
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

/** The nearest folder with a package.json, so it works from both the build and the sources. */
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

type Cleanup = () => Promise<void>;
let beforeQuit: Cleanup = async () => {};
let quitting: Promise<void> | null = null;

/** Sets the clean-up that `quit` waits for. */
export function onBeforeQuit(cleanup: Cleanup): void {
  beforeQuit = cleanup;
  quitting = null;
}

let afterQuit = (): void => {};

/** Sets what runs after the clean-up, normally `process.exit`. */
export function onQuitDone(exit: () => void): void {
  afterQuit = exit;
}

/** Shuts down cleanly. Repeated calls return the same promise. */
export function quit(): Promise<void> {
  quitting ??= beforeQuit().finally(afterQuit);
  return quitting;
}

/** Restarts the till. Exits at once, without the clean-up that `quit` runs. */
export function relaunch(): Promise<never> {
  return new Promise(() => {
    const exit = () => process.exit(0);
    // Under a launcher (`npm start`), ask it to restart us; otherwise it would exit when we do.
    if (process.connected && process.send) return process.send('relaunch', exit);
    const args = [...process.execArgv, ...process.argv.slice(1)];
    spawn(process.execPath, args, { detached: true, stdio: 'ignore' }).unref();
    exit();
  });
}
