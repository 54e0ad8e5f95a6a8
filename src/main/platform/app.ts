// The application process: its folders, its version, quitting and relaunching.
import { spawn } from 'node:child_process';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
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

/** What `npm run package` was told. A build without a feed and a key doesn't update itself. */
export interface BuildSettings {
  vendorUrl?: string;
  feedUrl?: string;
  /** Verifies the feed; in PEM format. */
  publicKey?: string;
}

export const BUILD_SETTINGS_FILE = 'packaged.json';
export const LAUNCHER_FILE = 'Pelluvo.exe';

/** null in a checkout. */
export const buildSettings: BuildSettings | null = (() => {
  const file = join(appDir, BUILD_SETTINGS_FILE);
  return existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : null;
})();

export const isPackaged = (): boolean => buildSettings !== null;

export const appVersion = (): string =>
  (JSON.parse(readFileSync(join(appDir, 'package.json'), 'utf8')) as { version: string }).version;

/**
 * Reports why the till is about to exit with an error. A packaged till has no console, so its
 * launcher names a file and shows that file's text in a message box.
 */
export function reportFatalError(message: string): void {
  console.error(message);
  const file = process.env.PELLUVO_FAILURE_FILE;
  if (!file) return;
  try {
    writeFileSync(file, message.replaceAll(/\s+/g, ' '), 'utf16le');
  } catch (error) {
    // The launcher then shows a general message.
    console.error(error);
  }
}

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
    const [program, args] = isPackaged()
      ? [join(appDir, LAUNCHER_FILE), process.argv.slice(2)]
      : [process.execPath, [...process.execArgv, ...process.argv.slice(1)]];
    spawn(program, args, { detached: true, stdio: 'ignore' }).unref();
    exit();
  });
}
