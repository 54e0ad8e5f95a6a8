// Starts the built till in a visible window on a virtual X screen, as a user other than root.
import { execFileSync, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { chromium } from 'playwright-core';
import { appDir } from '../src/main/platform/app';
import { findBrowser } from '../src/main/platform/find-browser';

const NOBODY = { uid: 65534, gid: 65534 };
const isRoot = process.getuid?.() === 0;
const asOrdinaryUser = isRoot ? NOBODY : {};

/** Copies Node, the build and its packages, because the checkout may be readable by root alone. */
function copyApp(folder: string): void {
  const lock = JSON.parse(readFileSync(join(appDir, 'package-lock.json'), 'utf8'));
  const packages = Object.entries<{ dev?: boolean }>(lock.packages)
    .filter(([path, { dev }]) => path && !dev && !/\/node-(linux|win)-/.test(path))
    .map(([path]) => path);
  for (const path of ['package.json', 'out', ...packages]) {
    const source = join(appDir, path);
    if (existsSync(source)) cpSync(source, join(folder, path), { recursive: true });
  }
  cpSync(process.execPath, join(folder, 'node'));
}

/** Wraps the browser so that Playwright can look at the page from this process. */
function writeBrowserWrapper(folder: string): string {
  // Containers often forbid the namespaces that the browser's sandbox needs.
  const probe = ['--map-root-user', '--pid', '--net', 'true'];
  const canSandbox = spawnSync('unshare', probe, asOrdinaryUser).status === 0;
  const flags = `--remote-debugging-port=0 ${canSandbox ? '' : '--no-sandbox'}`;
  const wrapper = join(folder, 'browser.sh');
  writeFileSync(wrapper, `#!/bin/sh\nexec '${findBrowser()}' ${flags} "$@"\n`, { mode: 0o755 });
  return wrapper;
}

async function retry<Result>(attempt: () => Promise<Result>, timeoutMs: number): Promise<Result> {
  const deadline = Date.now() + timeoutMs;
  while (true) {
    try {
      return await attempt();
    } catch (error) {
      if (Date.now() > deadline) throw error;
      await wait(100);
    }
  }
}

export async function startVisibleTill() {
  // Not `tmpdir()` for root: its TMPDIR may be closed to other users.
  const home = mkdtempSync(join(isRoot ? '/tmp' : tmpdir(), 'visible-'));
  copyApp(home);
  const browserWrapper = writeBrowserWrapper(home);
  if (isRoot) execFileSync('chown', ['-R', `${NOBODY.uid}:${NOBODY.gid}`, home]);

  const xvfb = spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '1600x1000x24'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  const [displayNumber] = await once(xvfb.stdout, 'data');
  const env = { PATH: process.env.PATH, HOME: home, DISPLAY: `:${Number(String(displayNumber))}` };

  const userData = join(home, '.config', 'Pelluvo');
  const till = spawn(join(home, 'node'), ['out/main/index.js', '--key-file'], {
    ...asOrdinaryUser,
    cwd: home,
    env: { ...env, PELLUVO_BROWSER: browserWrapper },
    stdio: ['ignore', 'ignore', 'pipe'],
  });
  let stderr = '';
  till.stderr.on('data', (text) => {
    stderr += text;
  });
  const exited = once(till, 'close').then(([code]) => ({ code, stderr }));

  async function stop(): Promise<void> {
    till.kill();
    await exited;
    xvfb.kill();
    rmSync(home, { recursive: true, force: true, maxRetries: 5 });
  }

  async function attach() {
    const portFile = join(userData, 'browser', 'window', 'DevToolsActivePort');
    const [port] = readFileSync(portFile, 'utf8').split('\n');
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`, { noDefaults: true });
    const page = browser.contexts()[0]?.pages()[0];
    if (page) return { browser, page };
    await browser.close();
    throw new Error('The window has no page yet.');
  }

  try {
    const { browser, page } = await retry(attach, 25_000);
    /** Sends real X input, which passes through the browser's own shortcut handling. */
    const xdotool = (...args: string[]) => execFileSync('xdotool', args, { env, encoding: 'utf8' });
    return { browser, page, attach, xdotool, display: env.DISPLAY, userData, exited, stop };
  } catch (cause) {
    await stop();
    throw new Error(`The visible till did not start. ${stderr}`, { cause });
  }
}

export type VisibleTill = Awaited<ReturnType<typeof startVisibleTill>>;
