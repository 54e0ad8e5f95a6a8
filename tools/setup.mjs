// Prepares a fresh machine: npm packages, Node 22, a browser and system programs.
// Plain JavaScript without dependencies, because it runs on Node 20 before anything is installed.
import { spawn, spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, openSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = dirname(dirname(fileURLToPath(import.meta.url)));
export const hasScreen =
  process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
export const STOP_SIGNALS = ['SIGINT', 'SIGTERM', 'SIGHUP'];

const isWindows = process.platform === 'win32';
const nodePackage = `node_modules/node-${isWindows ? 'win' : process.platform}-${process.arch}`;

/** Prints a sentence that says what to do, and exits. */
export function giveUp(sentence) {
  console.error(sentence);
  process.exit(1);
}

/** Returns whether the program succeeded. Windows needs a shell to start `npm` and `npx`. */
export function run(program, args) {
  return spawnSync(program, args, { cwd: root, stdio: 'inherit', shell: isWindows }).status === 0;
}

/** Never resolves: forwards stop signals to the child process, and exits with its status. */
export function spawnAndExit(program, args, env = process.env) {
  return new Promise(() => {
    const child = spawn(program, args, { cwd: root, stdio: 'inherit', env });
    for (const signal of STOP_SIGNALS) process.on(signal, () => child.kill(signal));
    child.on('exit', (code) => process.exit(code ?? 1));
  });
}

export function build() {
  if (!run('npm', ['run', '--silent', 'build'])) giveUp('The build failed; see the errors above.');
}

const readLockFile = (file) => JSON.parse(readFileSync(join(root, file), 'utf8')).packages;

function isNodeAtLeast(major, minor = 0) {
  const [ownMajor, ownMinor] = process.versions.node.split('.').map(Number);
  return ownMajor > major || (ownMajor === major && ownMinor >= minor);
}

function assertNodeVersion() {
  const advice = `this is ${process.versions.node}. Install it from nodejs.org, then start again.`;
  if (!isNodeAtLeast(20, 19)) giveUp(`Pelluvo needs Node 20.19 or newer; ${advice}`);
  if (!isNodeAtLeast(22) && !readLockFile('package-lock.json')[nodePackage]) {
    const computer = process.platform === 'darwin' ? 'macOS' : 'this kind of computer';
    giveUp(`On ${computer} Pelluvo needs a Node 22 of your own; ${advice}`);
  }
}

/** Optional packages are for other platforms, except for this platform's Node. */
function arePackagesMissing() {
  if (!existsSync(join(root, 'node_modules/.package-lock.json'))) return true;
  const installed = readLockFile('node_modules/.package-lock.json');
  return Object.entries(readLockFile('package-lock.json')).some(
    ([path, { version, optional }]) =>
      path && (!optional || path === nodePackage) && installed[path]?.version !== version,
  );
}

function installPackages() {
  if (!arePackagesMissing()) return;
  console.log('Installing packages …');
  // Every native package ships prebuilt, so no install script or compiler is needed.
  // The log level hides warnings about packages that want Node 22, which is being installed too.
  const flags = ['--no-save', '--ignore-scripts', '--no-audit', '--no-fund', '--loglevel=error'];
  if (!run('npm', ['install', '--include=dev', '--include=optional', ...flags])) {
    giveUp('The packages could not be installed: check the connection, then start again.');
  }
}

/** The database library crashes on Node 20, so the script restarts under the bundled Node. */
async function switchToBundledNode() {
  const bundled = readLockFile('package-lock.json')[nodePackage];
  if (!bundled || bundled.version === process.versions.node) return;
  const node = join(root, nodePackage, bundled.bin.node);
  const probe = spawnSync(node, ['--version'], { encoding: 'utf8' });
  if (probe.stdout?.trim() === `v${bundled.version}`) {
    // Child processes such as the build and the tests find the same Node on the PATH.
    process.env.PATH = dirname(node) + delimiter + process.env.PATH;
    await spawnAndExit(node, process.argv.slice(1));
  }
  if (!isNodeAtLeast(22)) {
    giveUp(
      'The bundled Node does not run here: install Node 22 from nodejs.org, then start again.',
    );
  }
}

const isOnPath = (program) =>
  (process.env.PATH ?? '').split(delimiter).some((folder) => existsSync(join(folder, program)));

const SYSTEM_LOG = '.till/system-packages.log';

/** Does nothing without apt or the right to use it; callers check what is still missing. */
function installSystemPackages(packages) {
  const isRoot = process.getuid?.() === 0;
  if (packages.length === 0 || !isOnPath('apt-get') || !(isRoot || isOnPath('sudo'))) return;
  mkdirSync(join(root, '.till'), { recursive: true });
  const log = openSync(join(root, SYSTEM_LOG), 'a');
  // A system that has just started may be updating itself.
  const waitForLock = ['-o', 'DPkg::Lock::Timeout=300'];
  function apt(...step) {
    const command = ['env', 'DEBIAN_FRONTEND=noninteractive', 'apt-get', ...waitForLock, ...step];
    const [program, ...args] = isRoot ? command : ['sudo', ...command];
    return spawnSync(program, args, { stdio: ['inherit', log, log] }).status === 0;
  }
  console.log(`Installing system packages, which can take some minutes (log: ${SYSTEM_LOG}) …`);
  apt('update');
  // One at a time, so that a package this distribution lacks doesn't block the others.
  for (const name of packages) {
    console.log(`  ${name}`);
    if (!apt('install', '--yes', '--no-install-recommends', name)) console.warn('    failed');
  }
}

/** Runs the till's own browser search and returns its error message, or null on success. */
async function getBrowserError() {
  const { tsImport } = await import('tsx/esm/api');
  const { findBrowser } = await tsImport('../src/main/platform/find-browser.ts', import.meta.url);
  try {
    findBrowser();
    return null;
  } catch (error) {
    return error.message;
  }
}

async function installBrowser() {
  // Checks the usual location first, because the full search takes half a second.
  if (existsSync('/usr/bin/chromium') || !(await getBrowserError())) return;
  // The sandbox helper is needed where ordinary users may not create namespaces.
  installSystemPackages(['chromium', 'chromium-sandbox']);
  const error = await getBrowserError();
  if (error) giveUp(error);
}

const INDIAN_FONT = '/usr/share/fonts/truetype/noto/NotoSansDevanagari-Regular.ttf';

/** Returns the missing packages for save dialogs and for Indian scripts on bills. */
function getMissingExtras() {
  const needsDialogs = hasScreen && !['zenity', 'kdialog'].some(isOnPath);
  return [
    ...(needsDialogs ? ['zenity'] : []),
    ...(existsSync(INDIAN_FONT) ? [] : ['fonts-noto-core']),
  ];
}

/** The till runs without these, so a failed install isn't retried (and sudo asked) at every start. */
function installExtras() {
  if (!isOnPath('apt-get')) return;
  const marker = (name) => join(root, '.till', `tried-${name}`);
  const untried = getMissingExtras().filter((name) => !existsSync(marker(name)));
  if (untried.length === 0) return;
  installSystemPackages(untried);
  mkdirSync(join(root, '.till'), { recursive: true });
  for (const name of getMissingExtras()) {
    writeFileSync(marker(name), '');
    console.warn(`The package "${name}" could not be installed; please install it yourself.`);
  }
}

/** Call this first in a script: on another Node it restarts the script and never resolves. */
export async function setUp() {
  assertNodeVersion();
  installPackages();
  await switchToBundledNode();
  await installBrowser();
  installExtras();
}

/** The system programs that the tests use, and the Debian package of each. */
const TEST_PROGRAMS = {
  cupsd: 'cups',
  pdftotext: 'poppler-utils',
  'dbus-run-session': 'dbus',
  'gnome-keyring-daemon': 'gnome-keyring',
  Xvfb: 'xvfb',
  xdotool: 'xdotool',
  socat: 'socat',
  openssl: 'openssl',
};

export function setUpPackaging() {
  const compiler = isWindows ? 'makensis.exe' : 'makensis';
  if (!isOnPath(compiler)) installSystemPackages(['nsis']);
  if (!isOnPath(compiler)) {
    giveUp('Packaging needs NSIS with its 64-bit target (on Debian: "nsis"). Install it first.');
  }
}

/** What the test of the Windows package needs. It is skipped where these can't be had. */
const WINE_PROGRAMS = { makensis: ['nsis'], wine: ['wine64', 'wine'], ld: ['binutils'] };

const isLinuxPc = process.platform === 'linux' && process.arch === 'x64';
const getMissingForWine = () => Object.keys(WINE_PROGRAMS).filter((program) => !isOnPath(program));

export const canRunWine = () => isLinuxPc && getMissingForWine().length === 0;

function setUpWine() {
  if (isLinuxPc) installSystemPackages(getMissingForWine().flatMap((name) => WINE_PROGRAMS[name]));
  if (!canRunWine()) {
    console.warn("The Windows package won't be tested: that needs Wine and NSIS on 64-bit Linux.");
  }
}

export function setUpTests() {
  setUpWine();
  if (process.platform !== 'linux') return;
  // The CUPS tools are in /usr/sbin, which Debian leaves off an ordinary user's PATH.
  process.env.PATH += `${delimiter}/usr/sbin`;
  const getMissing = () => Object.keys(TEST_PROGRAMS).filter((program) => !isOnPath(program));
  installSystemPackages(getMissing().map((program) => TEST_PROGRAMS[program]));
  if (getMissing().length > 0) {
    giveUp(`The tests need ${getMissing().join(', ')}: install what is missing, then start again.`);
  }
}
