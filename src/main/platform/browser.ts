// Starts the browser without network access, and stops it.
import { spawn } from 'node:child_process';
import type { Readable, Writable } from 'node:stream';
import { type Connection, connect } from './connection';
import { findBrowser, MIN_BROWSER_VERSION } from './find-browser';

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
  '--disable-features=CalculateNativeWinOcclusion,Translate,MediaRouter,PaintHolding,msForceBrowserSignIn,msImplicitSignin',
];

/** Edge restarts itself in a compatibility mode or as administrator, and loses our pipe by that. */
const NO_RESTART_FLAGS = ['--edge-skip-compat-layer-relaunch', '--do-not-de-elevate'];

const CLOSE_TIMEOUT_MS = 3000;
/** After a restart, a slow computer can take half a minute to open a browser. */
const START_TIMEOUT_MS = 60_000;
/** A policy that forbids debugging leaves the window blank. */
const NOT_ALLOWED =
  'The browser does not let Pelluvo use its window. Ask whoever manages this computer to allow "remote debugging" in Microsoft Edge, then start Pelluvo again.';

const tooOld = (version: number): string =>
  `The browser on this computer is too old for Pelluvo (version ${version}). In Microsoft Edge, choose Help → About to update it, then start Pelluvo again.`;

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
    ...NO_RESTART_FLAGS,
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
  // Kill the browser when we exit, so that a relaunched till can lock the same profile.
  const kill = () => child.kill('SIGKILL');
  process.on('exit', kill);
  /** Ends a browser that runs but can't be used. */
  const giveUp = (reason: string) => {
    connection.end(new Error(reason));
    kill();
  };
  const startTimer = setTimeout(() => giveUp(NOT_ALLOWED), START_TIMEOUT_MS);
  stderr.on('data', (chunk: Buffer) => {
    const text = chunk.toString();
    if (text.includes('remote debugging is disallowed')) giveUp(NOT_ALLOWED);
    // Keep only the first error, as later ones follow from it. D-Bus errors are harmless.
    startError ||= /(?:ERROR|FATAL):(?!dbus)[^\]]*\] (.+)/.exec(text)?.[1] ?? '';
    if (startError.startsWith('No usable sandbox')) {
      startError = 'install the package "chromium-sandbox", then start again.';
    }
  });
  const exited = new Promise<{ wasRequested: boolean }>((resolve) => {
    const end = (reason: string) => {
      process.off('exit', kill);
      clearTimeout(startTimer);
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
      clearTimeout(startTimer);
      const major = Number(/\/(\d+)/.exec(product)?.[1]);
      if (major < MIN_BROWSER_VERSION) giveUp(tooOld(major));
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
