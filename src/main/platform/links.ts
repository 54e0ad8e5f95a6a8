// Opens links and files in their default programs, and shows files in the file manager.
import { spawn } from 'node:child_process';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';

const LAUNCH_GRACE_MS = 2000;

interface Command {
  program: string;
  args: string[];
  /** Windows only: pass the arguments unquoted, because the program parses its own command line. */
  verbatim?: boolean;
}

/**
 * Starts a program without a shell, so no value can be run as a command. Some programs only exit
 * when their window closes, so one that is still running after `LAUNCH_GRACE_MS` counts as a
 * success.
 */
function launch({ program, args, verbatim = false }: Command): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, {
      detached: true,
      stdio: 'ignore',
      // Not `windowsHide`, which would also hide the window that is meant to open.
      windowsVerbatimArguments: verbatim,
    });
    const timer = setTimeout(resolve, LAUNCH_GRACE_MS);
    child.on('error', () => {
      clearTimeout(timer);
      reject(new Error(`This computer has no "${program}", which opens links and files.`));
    });
    child.on('exit', (code) => {
      clearTimeout(timer);
      // Windows Explorer always exits with code 1.
      if (code === 0 || program === 'explorer.exe') resolve();
      else reject(new Error(`"${program}" could not open it.`));
    });
    child.unref();
  });
}

/** Opens an https address in the system's default browser. */
export function openExternal(url: string): Promise<void> {
  const address = new URL(url).href;
  if (process.platform === 'win32') {
    return launch({ program: 'rundll32.exe', args: ['url.dll,FileProtocolHandler', address] });
  }
  return launch({
    program: process.platform === 'darwin' ? 'open' : 'xdg-open',
    args: [address],
  });
}

/** Opens a file in the program that the system has for its type. `path` must be absolute. */
export function openFile(path: string): Promise<void> {
  if (process.platform === 'win32') {
    return launch({ program: 'explorer.exe', args: [`"${path}"`], verbatim: true });
  }
  return launch({ program: process.platform === 'darwin' ? 'open' : 'xdg-open', args: [path] });
}

/** Shows a file, selected, in the system's file manager. */
export async function showItem(path: string): Promise<void> {
  if (process.platform === 'win32') {
    // A Windows path can't contain quotes, and Explorer needs them in exactly this position.
    return launch({ program: 'explorer.exe', args: [`/select,"${path}"`], verbatim: true });
  }
  if (process.platform === 'darwin') return launch({ program: 'open', args: ['-R', path] });
  // dbus-send treats a comma as an array separator.
  const address = pathToFileURL(path).href.replaceAll(',', '%2C');
  const fileManager = 'org.freedesktop.FileManager1';
  try {
    await launch({
      program: 'dbus-send',
      args: [
        '--session',
        '--print-reply',
        `--dest=${fileManager}`,
        '/org/freedesktop/FileManager1',
        `${fileManager}.ShowItems`,
        `array:string:${address}`,
        'string:',
      ],
    });
  } catch {
    // Not every Linux file manager can select a file; all can open its folder.
    await launch({ program: 'xdg-open', args: [dirname(path)] });
  }
}
