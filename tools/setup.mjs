// Makes a fresh machine ready: the packages, and a browser that shows the window.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = dirname(dirname(fileURLToPath(import.meta.url)));
const windows = process.platform === 'win32';

/** Ends the program with one sentence that says what to do. */
export function giveUp(sentence) {
  console.error(sentence);
  process.exit(1);
}

export function run(program, args) {
  return spawnSync(program, args, { cwd: root, stdio: 'inherit', shell: windows }).status === 0;
}

function checkNode() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (major > 20 || (major === 20 && minor >= 19)) return;
  giveUp(
    `Pelluvo needs Node 20.19 or newer; this is ${process.versions.node}. Install it from nodejs.org.`,
  );
}

const readPackages = (file) => JSON.parse(readFileSync(join(root, file), 'utf8')).packages;

/** Optional packages are for other kinds of computer. */
function packagesAreMissing() {
  if (!existsSync(join(root, 'node_modules/.package-lock.json'))) return true;
  const installed = readPackages('node_modules/.package-lock.json');
  return Object.entries(readPackages('package-lock.json')).some(
    ([path, { version, optional }]) => path && !optional && installed[path]?.version !== version,
  );
}

function installPackages() {
  if (!packagesAreMissing()) return;
  console.log('Installing packages …');
  if (!run('npm', ['install', '--no-audit', '--no-fund'])) {
    giveUp('The packages could not be installed: check the connection, then start again.');
  }
}

/** The till's own search, in its own words when it finds none. */
async function missingBrowser() {
  const { tsImport } = await import('tsx/esm/api');
  const { findBrowser } = await tsImport('../src/main/platform/browser.ts', import.meta.url);
  try {
    findBrowser();
    return null;
  } catch (error) {
    return error.message;
  }
}

/** Debian's package can be installed from here; elsewhere a browser is there or is asked for. */
async function installBrowser() {
  // The usual place first: the full search takes half a second.
  if (existsSync('/usr/bin/chromium') || !(await missingBrowser())) return;
  if (existsSync('/usr/bin/apt-get')) {
    console.log('Installing the browser that shows the window …');
    const asRoot = process.getuid() === 0 ? [] : ['sudo'];
    for (const step of [['update'], ['install', '--yes', 'chromium']]) {
      const [program, ...args] = [...asRoot, 'apt-get', ...step];
      run(program, args);
    }
  }
  const complaint = await missingBrowser();
  if (complaint) giveUp(complaint);
}

export async function setUp() {
  checkNode();
  installPackages();
  await installBrowser();
}
