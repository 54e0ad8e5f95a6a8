// Time from launch to the sign-in screen, against the same browser opening an empty window.
import { fork, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { appDir } from '../../src/main/platform/app';
import { startBrowser } from '../../src/main/platform/browser';
import { median, report } from './harness';
import { shownAt } from './shown';
import { yearOfSales } from './year';

/**
 * Bundles the till's start script, then launches the till and an empty browser window in turn and
 * compares the medians. Both sides take the launch time from `Date.now()` and get the time of
 * painting from `shownAt`, also in epoch ms, so the two can be subtracted across processes. Every
 * round uses the same year of sales, and a launch begins after the previous program has ended. The
 * bundle is deleted at the end.
 */
const ROUNDS = 12;
/**
 * The encoding matters: a bare `#` in the colour would start the URL's fragment and cut the page
 * short.
 */
const EMPTY = `--app=data:text/html,${encodeURIComponent('<body style="background:#ECF2ED">Empty')}`;

// Bundle `start-till.ts` with the real build's configuration.
const program = join(appDir, 'out', 'bench');
const config = ['--config', 'vite.main.ts', '--logLevel', 'warn', '--outDir', program];
const bundle = ['vite', 'build', ...config, '--ssr', 'tools/bench/start-till.ts'];
/**
 * On Windows `npx` is a command script, which can't be spawned without a shell.
 */
const { status } = spawnSync('npx', bundle, {
  cwd: appDir,
  stdio: ['ignore', 'ignore', 'inherit'],
  shell: process.platform === 'win32',
});
// `status` is null if the command could not be started or was killed, and this test catches that
// too.
if (status !== 0) throw new Error('The program could not be built.');

const userData = await yearOfSales();
const profile = join(userData, 'browser', 'empty');

async function till(): Promise<number> {
  const startedAt = Date.now();
  const child = fork(join(program, 'index.js'), [userData], {
    execArgv: [],
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
  });
  const shown = once(child, 'message') as Promise<[number]>;
  // Rejects on any exit, even a normal one. In the race below that turns an early exit into an
  // error instead of an endless wait.
  const exited = once(child, 'exit').then(() => {
    throw new Error('The till exited before showing its sign-in screen.');
  });
  const [at] = await Promise.race([shown, exited]);
  // Waits for the child to end, so that its shutdown doesn't overlap with the next launch. The
  // expected rejection is swallowed.
  await exited.catch(() => {});
  return at - startedAt;
}

async function emptyWindow(): Promise<number> {
  const startedAt = Date.now();
  const browser = startBrowser({
    profile,
    headless: true,
    args: [EMPTY, '--window-size=1440,900'],
  });
  const targetId = await new Promise<string>((resolve) => {
    browser.on(
      'Target.targetCreated',
      ({ targetInfo }: { targetInfo: { type: string; targetId: string } }) => {
        if (targetInfo.type === 'page') resolve(targetInfo.targetId);
      },
    );
    // Sent after the listener is attached, because enabling discovery also announces targets that
    // already exist, and the page could be one of them.
    void browser.send('Target.setDiscoverTargets', { discover: true });
  });
  const at = await shownAt(await browser.attach(targetId), 'Empty');
  await browser.close();
  return at - startedAt;
}

const times = { till: [] as number[], baseline: [] as number[] };
for (let round = -1; round < ROUNDS; round++) {
  const pair = { till: await till(), baseline: await emptyWindow() };
  // The first round only warms the disk and browser caches.
  if (round < 0) continue;
  times.till.push(pair.till);
  times.baseline.push(pair.baseline);
}
rmSync(program, { recursive: true, force: true });
report({
  what: 'from the start to the sign-in screen, 200,000 sales in the database',
  till: median(times.till),
  baseline: median(times.baseline),
  unit: 'ms',
  against: 'the same browser opening an empty window',
  target: 1.5,
});
process.exit();
