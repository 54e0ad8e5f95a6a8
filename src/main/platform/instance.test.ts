// The single-instance lock, with real processes sharing one folder.
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmod, mkdir, mkdtemp, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { configureShell } from './app';
import { lockInstance, releaseInstance } from './instance';
import { openWindow } from './window';

let folder: string;
/**
 * Every spawned process goes in here, so `afterEach` can kill those a test leaves running.
 */
const children: ChildProcess[] = [];

/** Starts a process that tries to take the lock. If it wins, it keeps running. */
async function startInstance(): Promise<{ won: boolean; child: ChildProcess }> {
  // Absolute URLs, because a script passed with `--eval` has no file of its own to resolve
  // `./app.ts` against.
  const module = (name: string) => JSON.stringify(new URL(name, import.meta.url).href);
  const script = `
    const { configureShell } = await import(${module('./app.ts')});
    const { lockInstance } = await import(${module('./instance.ts')});
    configureShell({ userData: ${JSON.stringify(folder)} });
    const won = await lockInstance(() => {});
    console.log(won);
    if (won) setInterval(() => {}, 1000);`;
  // `tsx` lets plain Node import the TypeScript modules; the module input type allows the script's
  // top-level `await`.
  const args = ['--import', 'tsx', '--input-type=module', '--eval', script];
  const child = spawn(process.execPath, args, { stdio: ['ignore', 'pipe', 'inherit'] });
  children.push(child);
  const [output] = await once(child.stdout, 'data');
  return { won: String(output).trim() === 'true', child };
}

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'instance-'));
  // The children configure the same folder, so this process competes with them for one lock.
  configureShell({ userData: folder, headless: true });
});

afterEach(async () => {
  // Frees the lock this process may hold before its folder is deleted.
  await releaseInstance();
  for (const child of children.splice(0)) child.kill('SIGKILL');
  await rm(folder, { recursive: true, force: true });
});

it('gives the lock to one of several starts, and frees it when that process is killed', async () => {
  const starts = await Promise.all([startInstance(), startInstance(), startInstance()]);
  const winners = starts.filter(({ won }) => won);
  expect(winners).toHaveLength(1);

  winners[0]?.child.kill('SIGKILL');
  // `kill` only sends the signal; the system frees the lock once the process is really gone.
  await once(winners[0]?.child as ChildProcess, 'exit');
  expect(await lockInstance(() => {})).toBe(true);
});

it('waits for a till that is quitting, then takes its place', async () => {
  // That till has stopped listening, but holds the lock until its last backup is written.
  const quitting = new Database(join(folder, 'till.lock'));
  // Takes SQLite's exclusive lock on the file; closing the connection ends the transaction and
  // frees it.
  quitting.exec('BEGIN EXCLUSIVE');
  // Not awaited yet: the lock is freed only further down, so awaiting here would never see it
  // succeed.
  const locking = lockInstance(() => {});
  // Gives the attempt time to run into the held lock, otherwise the test could pass without any
  // waiting.
  await wait(300);
  quitting.close();
  expect(await locking).toBe(true);
});

it.skipIf(process.platform === 'win32').each([
  ['restricts a data folder that others could read', 0o755, 0o700],
  ['leaves the permissions of a shared folder alone', 0o1777, 0o1777],
])('%s', async (_title, before, after) => {
  // `mkdtemp` creates the folder as 0o700, so the starting mode must be set explicitly.
  await chmod(folder, before);
  await lockInstance(() => {});
  // The mask drops the file type but keeps the sticky bit: 0o41777 becomes 0o1777.
  expect((await stat(folder)).mode & 0o7777).toBe(after);
});

it('restores the first till’s minimised window when a second one starts', async () => {
  await mkdir(join(folder, 'page'));
  await writeFile(join(folder, 'page', 'index.html'), '<!doctype html><title>Pelluvo</title>');
  const window = await openWindow({
    pageDir: join(folder, 'page'),
    mediaDir: () => folder,
    onRequest: async () => null,
    onClosed: () => {},
  });
  const getWindow = () =>
    window.session.send<{ windowId: number; bounds: object }>('Browser.getWindowForTarget');
  const { windowId } = await getWindow();
  const bounds = { windowState: 'minimized' };
  await window.session.send('Browser.setWindowBounds', { windowId, bounds });
  // Proves that the window really was minimised, so that `normal` below can only come from a
  // restore.
  expect((await getWindow()).bounds).toMatchObject(bounds);

  expect(await lockInstance(() => void window.focus())).toBe(true);
  expect((await startInstance()).won).toBe(false);
  // The callback's `focus` is not awaited by anyone, so the window state is polled until it
  // changes.
  await expect.poll(getWindow).toMatchObject({ bounds: { windowState: 'normal' } });
  await window.close();
});

it('asks the launcher to relaunch it when it has one', async () => {
  const app = JSON.stringify(new URL('./app.ts', import.meta.url).href);
  const script = `(await import(${app})).relaunch()`;
  const args = ['--import', 'tsx', '--input-type=module', '--eval', script];
  // The `ipc` entry gives the child a `process.send` channel, which makes this test its launcher.
  const child = spawn(process.execPath, args, { stdio: ['ignore', 'inherit', 'inherit', 'ipc'] });
  children.push(child);
  // Both listeners are attached at once, since the exit may follow the message before a second
  // `await` could start listening.
  const [[message], [code]] = await Promise.all([once(child, 'message'), once(child, 'exit')]);
  expect({ message, code }).toEqual({ message: 'relaunch', code: 0 });
});
