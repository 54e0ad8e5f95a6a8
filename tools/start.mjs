// npm start: runs the set-up, rebuilds if needed, and opens the till with a practice vendor server.
import { spawn } from 'node:child_process';
import { existsSync, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { build, hasScreen, root, STOP_SIGNALS, setUp } from './setup.mjs';

const SOURCES = ['src', 'package-lock.json', 'vite.config.ts', 'vite.main.ts'];
const BUILT = ['out/main/index.js', 'out/renderer/index.html'];
/** Fixed, because a linked shop stores its server's address. */
const VENDOR_PORT = 4517;

function lastModifiedMs(path) {
  const stats = statSync(path);
  if (!stats.isDirectory()) return stats.mtimeMs;
  return Math.max(
    stats.mtimeMs,
    ...readdirSync(path).map((name) => lastModifiedMs(join(path, name))),
  );
}

function buildIfChanged() {
  const built = BUILT.map((file) => join(root, file));
  const changed = Math.max(...SOURCES.map((path) => lastModifiedMs(join(root, path))));
  if (built.every((file) => existsSync(file) && statSync(file).mtimeMs >= changed)) return;
  console.log('Building …');
  build();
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
buildIfChanged();

// `--second` opens another till, with data of its own, beside the one that is running.
const secondTill = `--user-data-dir=${join(root, '.till', 'second')}`;
const given = process.argv.slice(2).map((arg) => (arg === '--second' ? secondTill : arg));
// A virus scanner that inspects TLS has its own certificate, which only the system's store knows.
const trustSystem = '--use-system-ca';
const nodeFlags = process.allowedNodeEnvironmentFlags.has(trustSystem) ? [trustSystem] : [];
const args = [...nodeFlags, 'out/main/index.js', '--key-file', ...given];
if (!hasScreen && !args.includes('--headless')) {
  console.log(
    'There is no screen here, so the till runs without a visible window. See it with: npm run pictures',
  );
  args.push('--headless');
}
const ORVANE_VENDOR_URL = process.env.ORVANE_VENDOR_URL ?? (await practiceServer());

let till;

function openTill() {
  let shouldRelaunch = false;
  till = spawn(process.execPath, args, {
    cwd: root,
    stdio: ['inherit', 'inherit', 'inherit', 'ipc'],
    env: { ...process.env, ORVANE_VENDOR_URL },
  });
  till.on('message', (message) => {
    shouldRelaunch = message === 'relaunch';
  });
  till.on('exit', (code) => (shouldRelaunch ? openTill() : process.exit(code ?? 1)));
}

openTill();
for (const signal of STOP_SIGNALS) process.on(signal, () => till.kill(signal));
