// npm start: makes the machine ready, builds what changed, and opens the till beside a practice vendor server.
import { spawn } from 'node:child_process';
import { existsSync, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { giveUp, root, run, setUp } from './setup.mjs';

const SOURCES = ['src', 'package-lock.json', 'vite.config.ts', 'vite.main.ts'];
const BUILT = ['out/main/index.js', 'out/renderer/index.html'];
/** Always the same, as a shop remembers the address of its server. */
const VENDOR_PORT = 4517;

function newest(path) {
  const stats = statSync(path);
  if (!stats.isDirectory()) return stats.mtimeMs;
  return Math.max(stats.mtimeMs, ...readdirSync(path).map((name) => newest(join(path, name))));
}

function build() {
  const built = BUILT.map((file) => join(root, file));
  const changed = Math.max(...SOURCES.map((path) => newest(join(root, path))));
  if (built.every((file) => existsSync(file) && statSync(file).mtimeMs >= changed)) return;
  console.log('Building …');
  if (!run('npm', ['run', '--silent', 'build']))
    giveUp('The build failed; its reason stands above.');
}

async function practiceServer() {
  const { tsImport } = await import('tsx/esm/api');
  const { startVendorServer } = await tsImport('./vendor-server/index.ts', {
    parentURL: import.meta.url,
    tsconfig: join(root, 'tsconfig.json'),
  });
  try {
    await startVendorServer({ port: VENDOR_PORT, dataFile: join(root, '.till', 'vendor.db') });
  } catch (error) {
    // A second start finds the server of the first.
    if (error.code !== 'EADDRINUSE') throw error;
  }
  return `http://127.0.0.1:${VENDOR_PORT}`;
}

await setUp();
build();

const args = ['out/main/index.js', '--key-file', ...process.argv.slice(2)];
const hasScreen =
  process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY;
if (!hasScreen && !args.includes('--headless')) {
  console.log(
    'There is no screen here, so the till runs without a visible window. See it with: npm run pictures',
  );
  args.push('--headless');
}
const ORVANE_VENDOR_URL = process.env.ORVANE_VENDOR_URL ?? (await practiceServer());

let till;

function openTill() {
  let again = false;
  till = spawn(process.execPath, args, {
    cwd: root,
    stdio: ['inherit', 'inherit', 'inherit', 'ipc'],
    env: { ...process.env, ORVANE_VENDOR_URL },
  });
  till.on('message', (message) => {
    again = message === 'relaunch';
  });
  till.on('exit', (code) => (again ? openTill() : process.exit(code ?? 1)));
}

openTill();
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => till.kill(signal));
