// Finds the browser that the computer has, and starts it closed to the outside.
import { spawn } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { type Connection, connect } from './connection';

const WINDOWS_BROWSERS = [
  'Microsoft\\Edge\\Application\\msedge.exe',
  'Google\\Chrome\\Application\\chrome.exe',
  'Chromium\\Application\\chrome.exe',
];
const MAC_BROWSERS = ['Google Chrome', 'Microsoft Edge', 'Chromium'];
const LINUX_BROWSERS = [
  'google-chrome-stable',
  'google-chrome',
  'chromium',
  'chromium-browser',
  'microsoft-edge-stable',
  'microsoft-edge',
];

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

function knownPlaces(): string[] {
  const { env, platform } = process;
  if (platform === 'win32') {
    return [env['ProgramFiles(x86)'], env.ProgramFiles, env.LOCALAPPDATA].flatMap((folder) =>
      folder ? WINDOWS_BROWSERS.map((name) => join(folder, name)) : [],
    );
  }
  if (platform === 'darwin') {
    return MAC_BROWSERS.map((name) => `/Applications/${name}.app/Contents/MacOS/${name}`);
  }
  return (env.PATH ?? '')
    .split(delimiter)
    .concat('/usr/bin', '/snap/bin')
    .flatMap((folder) => LINUX_BROWSERS.map((name) => join(folder, name)));
}

export function findBrowser(): string {
  const chosen = process.env.PELLUVO_BROWSER;
  if (chosen && !isProgram(chosen)) {
    throw new Error(`PELLUVO_BROWSER names "${chosen}", which is no program on this computer.`);
  }
  const found = chosen ?? knownPlaces().find(isProgram);
  if (found) return found;
  throw new Error(
    'The till shows its window in a browser and found none: install Microsoft Edge, Google Chrome or Chromium.',
  );
}

/** Nothing but the till's own files may reach a page, and nothing may leave it. */
const CLOSED_TO_THE_NETWORK = [
  // Requests are answered by the till before these matter; they stop what is no request: sockets,
  // look-ups, calls between browsers, and the browser's own business.
  '--host-resolver-rules=MAP * ~NOTFOUND',
  '--proxy-server=https://nowhere.invalid:1',
  '--proxy-bypass-list=<-loopback>',
  '--webrtc-ip-handling-policy=disable_non_proxied_udp',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-domain-reliability',
  '--disable-sync',
  '--disable-breakpad',
];

const FULL_RATE = [
  // A till is often half covered by a printer's dialog: its timers and animations go on.
  '--disable-background-timer-throttling',
  '--disable-renderer-backgrounding',
  '--disable-backgrounding-occluded-windows',
];

const NO_QUESTIONS = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-default-apps',
  '--disable-extensions',
  '--disable-search-engine-choice-screen',
  '--hide-crash-restore-bubble',
  // The till keeps its own secrets; without these the browser asks to unlock a keyring of its own.
  '--password-store=basic',
  '--use-mock-keychain',
  // Only one such switch counts, so everything is in it.
  '--disable-features=CalculateNativeWinOcclusion,Translate,MediaRouter,PaintHolding,msForceBrowserSignIn',
];

export interface Browser extends Connection {
  /** Resolves when the process has ended, for whatever reason. */
  exited: Promise<void>;
  close(): Promise<void>;
}

let version = '';

/** The browser's name and version; empty before the first one has answered. */
export const browserVersion = (): string => version;

export function startBrowser(options: {
  profile: string;
  headless: boolean;
  args: string[];
}): Browser {
  const program = findBrowser();
  const args = [
    ...CLOSED_TO_THE_NETWORK,
    ...FULL_RATE,
    ...NO_QUESTIONS,
    '--remote-debugging-pipe',
    `--user-data-dir=${options.profile}`,
    // Where there is no screen, one is made up; the browser's own idea of it is 800 by 600.
    ...(options.headless ? ['--headless', '--screen-info={1920x1080}'] : []),
    // The browser refuses to run sandboxed as root; everybody else keeps the sandbox.
    ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
    ...options.args,
  ];
  const child = spawn(program, args, { stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'] });
  const [, , complaints, output, input] = child.stdio as unknown as [
    null,
    null,
    Readable,
    Writable,
    Readable,
  ];
  const connection = connect(output, input);

  let answered = false;
  let complaint = '';
  complaints.on('data', (text: Buffer) => {
    // The first error is the reason, what follows comes of it; a missing system bus troubles nobody.
    complaint ||= /(?:ERROR|FATAL):(?!dbus)[^\]]*\] (.+)/.exec(text.toString())?.[1] ?? '';
    if (complaint.startsWith('No usable sandbox')) {
      complaint = 'install the package "chromium-sandbox", then start again.';
    }
  });
  // A till that starts again at once needs the browser's profile free.
  const kill = () => child.kill('SIGKILL');
  process.on('exit', kill);
  const exited = new Promise<void>((resolve) => {
    const end = (reason: string) => {
      process.off('exit', kill);
      connection.end(new Error(reason));
      resolve();
    };
    child.on('error', (error) => end(`The browser could not be started: ${error.message}`));
    child.on('exit', () =>
      end(
        answered
          ? 'The window is closed.'
          : `The browser could not be started: ${complaint || program}`,
      ),
    );
  });

  connection
    .send<{ product: string }>('Browser.getVersion')
    .then(({ product }) => {
      answered = true;
      version = product;
    })
    // Whoever waits for the browser hears of its end.
    .catch(() => {});

  return {
    ...connection,
    exited,
    async close() {
      connection.send('Browser.close').catch(() => {});
      const patience = setTimeout(kill, 3000);
      await exited;
      clearTimeout(patience);
    },
  };
}
