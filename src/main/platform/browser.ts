// Finds an installed Chromium-family browser and starts it without network access.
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

function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

function candidatePaths(): string[] {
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
  const configured = process.env.PELLUVO_BROWSER;
  if (configured && !isExecutable(configured)) {
    throw new Error(`PELLUVO_BROWSER names "${configured}", which is no program on this computer.`);
  }
  const found = configured ?? candidatePaths().find(isExecutable);
  if (found) return found;
  throw new Error(
    'The till shows its window in a browser and found none: install Microsoft Edge, Google Chrome or Chromium.',
  );
}

const NO_NETWORK_FLAGS = [
  // HTTP requests are intercepted by the till. These flags block the rest: WebSockets, DNS, WebRTC and
  // the browser's own background traffic.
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

const NO_THROTTLING_FLAGS = [
  // Timers and animations must keep running while a dialog covers the window.
  '--disable-background-timer-throttling',
  '--disable-renderer-backgrounding',
  '--disable-backgrounding-occluded-windows',
];

const NO_PROMPT_FLAGS = [
  // Hides the "unsupported command-line flag" bar that the network flags would bring up.
  '--test-type',
  // Kitchen alerts must sound even if nobody has touched the screen yet.
  '--autoplay-policy=no-user-gesture-required',
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-default-apps',
  '--disable-extensions',
  '--disable-search-engine-choice-screen',
  '--hide-crash-restore-bubble',
  // Without these two the browser prompts to unlock the system keyring.
  '--password-store=basic',
  '--use-mock-keychain',
  // The browser only reads the last --disable-features flag, so list every feature here.
  '--disable-features=CalculateNativeWinOcclusion,Translate,MediaRouter,PaintHolding,msForceBrowserSignIn',
];

const CLOSE_TIMEOUT_MS = 3000;

export interface Browser extends Connection {
  /** Resolves when the process has exited. `wasRequested` is true if `close` was called first. */
  exited: Promise<{ wasRequested: boolean }>;
  close(): Promise<void>;
}

let version = '';

/** The browser's name and version; empty until a browser has started. */
export const browserVersion = (): string => version;

export function startBrowser(options: {
  profile: string;
  headless: boolean;
  args: string[];
}): Browser {
  const program = findBrowser();
  const args = [
    ...NO_NETWORK_FLAGS,
    ...NO_THROTTLING_FLAGS,
    ...NO_PROMPT_FLAGS,
    '--remote-debugging-pipe',
    `--user-data-dir=${options.profile}`,
    // The default headless screen is only 800 × 600.
    ...(options.headless ? ['--headless', '--screen-info={1920x1080}'] : []),
    // The browser refuses to run sandboxed as root; everybody else keeps the sandbox.
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    ...options.args,
  ];
  const child = spawn(program, args, { stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'] });
  const [, , stderr, output, input] = child.stdio as unknown as [
    null,
    null,
    Readable,
    Writable,
    Readable,
  ];
  const connection = connect(output, input);

  let hasStarted = false;
  let isClosing = false;
  let startError = '';
  stderr.on('data', (text: Buffer) => {
    // Keep only the first error, as later ones follow from it. D-Bus errors are harmless.
    startError ||= /(?:ERROR|FATAL):(?!dbus)[^\]]*\] (.+)/.exec(text.toString())?.[1] ?? '';
    if (startError.startsWith('No usable sandbox')) {
      startError = 'install the package "chromium-sandbox", then start again.';
    }
  });
  // Kill the browser when we exit, so that a relaunched till can lock the same profile.
  const kill = () => child.kill('SIGKILL');
  process.on('exit', kill);
  const exited = new Promise<{ wasRequested: boolean }>((resolve) => {
    const end = (reason: string) => {
      process.off('exit', kill);
      connection.end(new Error(reason));
      resolve({ wasRequested: isClosing });
    };
    child.on('error', (error) => end(`The browser could not be started: ${error.message}`));
    child.on('exit', () =>
      end(
        hasStarted
          ? 'The window is closed.'
          : `The browser could not be started: ${startError || program}`,
      ),
    );
  });

  connection
    .send<{ product: string }>('Browser.getVersion')
    .then(({ product }) => {
      hasStarted = true;
      version = product;
    })
    // A failed start reaches the caller through its own first command.
    .catch(() => {});

  return {
    ...connection,
    exited,
    async close() {
      isClosing = true;
      // The browser may exit before it responds; one that hangs is killed below.
      connection.send('Browser.close').catch(() => {});
      const killTimer = setTimeout(kill, CLOSE_TIMEOUT_MS);
      await exited;
      clearTimeout(killTimer);
    },
  };
}
