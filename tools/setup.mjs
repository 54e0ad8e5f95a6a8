// Makes a fresh machine ready: the packages, and a browser that shows the window.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = dirname(dirname(fileURLToPath(import.meta.url)));
const windows = process.platform === 'win32';

/** Ends the program with one sentence that says what to do. */
export function giveUp(sentence) {
  console.error(sentence);
  process.exit(1);
}

export function run(program, args, env = {}) {
  const options = { cwd: root, stdio: 'inherit', shell: windows, env: { ...process.env, ...env } };
  return spawnSync(program, args, options).status === 0;
}

function checkNode() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (major > 20 || (major === 20 && minor >= 19)) return;
  giveUp(
    `Pelluvo needs Node 20.19 or newer; this is ${process.versions.node}. Install it from nodejs.org.`,
  );
}

const onPath = (program) =>
  [...(process.env.PATH ?? '').split(delimiter), '/usr/sbin'].some((folder) =>
    existsSync(join(folder, program)),
  );

/** Debian's packages can be installed from here; on other systems their absence is told instead. */
function installFromSystem(packages) {
  const isRoot = process.getuid?.() === 0;
  if (!onPath('apt-get') || !(isRoot || onPath('sudo'))) return;
  console.log(`Installing ${packages.join(', ')} …`);
  // Each by itself: not every system has them all.
  for (const step of [['update'], ...packages.map((name) => ['install', '--yes', name])]) {
    const command = ['env', 'DEBIAN_FRONTEND=noninteractive', 'apt-get', '--quiet=2', ...step];
    const [program, ...args] = isRoot ? command : ['sudo', ...command];
    run(program, args);
  }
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
  // Only the database needs a script, and it has a step of its own: a failure there spoils nothing here.
  if (!run('npm', ['install', '--no-save', '--ignore-scripts', '--no-audit', '--no-fund'])) {
    giveUp('The packages could not be installed: check the connection, then start again.');
  }
}

/** It was built for one version of Node; a newer Node needs it anew. */
function databaseWorks() {
  const program = "new (require('better-sqlite3'))(':memory:')";
  return spawnSync(process.execPath, ['-e', program], { cwd: root }).status === 0;
}

/** Fetches the database built, or builds it where that can't be had. */
function buildDatabase(stdio) {
  const env = { ...process.env };
  // What the compiler needs of Node lies beside it; otherwise it would have to be fetched.
  const prefix = dirname(dirname(process.execPath));
  if (existsSync(join(prefix, 'include/node/node.h'))) env.npm_config_nodedir ??= prefix;
  const args = ['rebuild', 'better-sqlite3', '--ignore-scripts=false'];
  spawnSync('npm', args, { cwd: root, stdio, shell: windows, env });
  return databaseWorks();
}

const COMPILER = ['g++', 'make', 'python3'];

function installDatabase() {
  if (databaseWorks()) return;
  console.log('Preparing the database; this may take some minutes …');
  if (buildDatabase('ignore')) return;
  const isMissing = () => !windows && !COMPILER.every(onPath);
  if (isMissing()) installFromSystem(COMPILER);
  if (isMissing() || !buildDatabase('inherit')) {
    giveUp(
      'The database has to be built on this computer: install a C++ compiler, make and Python 3, then start again.',
    );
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

async function installBrowser() {
  // The usual place first: the full search takes half a second.
  if (existsSync('/usr/bin/chromium') || !(await missingBrowser())) return;
  // Where people other than root may not make namespaces, the browser needs its sandbox's helper.
  installFromSystem(['chromium', 'chromium-sandbox']);
  const complaint = await missingBrowser();
  if (complaint) giveUp(complaint);
}

export async function setUp() {
  checkNode();
  installPackages();
  installDatabase();
  await installBrowser();
}

/** What the tests speak to: a print queue, a reader of PDF, a keyring. */
const TEST_PROGRAMS = {
  cupsd: 'cups',
  pdftotext: 'poppler-utils',
  'dbus-run-session': 'dbus',
  'gnome-keyring-daemon': 'gnome-keyring',
};

export function setUpTests() {
  if (process.platform !== 'linux') return;
  const missing = () => Object.keys(TEST_PROGRAMS).filter((program) => !onPath(program));
  if (missing().length > 0) installFromSystem(missing().map((program) => TEST_PROGRAMS[program]));
  if (missing().length > 0) {
    giveUp(`The tests need ${missing().join(', ')}: install what is missing, then start again.`);
  }
}
