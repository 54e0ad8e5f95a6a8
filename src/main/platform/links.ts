// Hands addresses and files over to the computer's own programs.
import { spawn } from 'node:child_process';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';

interface Command {
  program: string;
  args: string[];
  /** Windows only: the program reads its command line itself, quotes and all. */
  verbatim?: boolean;
}

/**
 * Starts a program without a shell, so that no value can become a command. Some of them stay until
 * the window that they opened is closed: one that still runs after two seconds has done its part.
 */
function handOver({ program, args, verbatim = false }: Command): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, {
      detached: true,
      stdio: 'ignore',
      windowsHide: true,
      windowsVerbatimArguments: verbatim,
    });
    const done = setTimeout(resolve, 2000);
    child.on('error', () => {
      clearTimeout(done);
      reject(new Error(`This computer has no "${program}", which opens links and folders.`));
    });
    child.on('exit', (code) => {
      clearTimeout(done);
      // The Windows file manager always ends with 1.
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
    return handOver({ program: 'rundll32.exe', args: ['url.dll,FileProtocolHandler', address] });
  }
  return handOver({
    program: process.platform === 'darwin' ? 'open' : 'xdg-open',
    args: [address],
  });
}

/** Shows a file, selected, in the system's file manager. */
export async function showItem(path: string): Promise<void> {
  if (process.platform === 'win32') {
    // A Windows path holds no quote, and the file manager wants them exactly here.
    return handOver({ program: 'explorer.exe', args: [`/select,"${path}"`], verbatim: true });
  }
  if (process.platform === 'darwin') return handOver({ program: 'open', args: ['-R', path] });
  // A comma would begin the next file.
  const address = pathToFileURL(path).href.replaceAll(',', '%2C');
  const fileManager = 'org.freedesktop.FileManager1';
  try {
    await handOver({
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
    await handOver({ program: 'xdg-open', args: [dirname(path)] });
  }
}
