// Updates from a real https feed. The installer is a shell script that records its arguments.
import { createHash } from 'node:crypto';
import {
  appendFileSync,
  existsSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import type { RequestListener } from 'node:http';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openShop } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { createSigningKeys, startFeed, type TestFeed } from '../../../../test/update-feed';
import { backupDir } from '../../database/store';
import { setUpdateInstalling } from '../../dispatcher';
import { appVersion, onQuitDone } from '../../platform/app';
import { FEED_FILE, type Release, signFeed } from '../../platform/update-feed';
import { initializeUpdates } from './updates';

const { publicKey, privateKey } = createSigningKeys();
const INSTALLER = '#!/bin/sh\necho "$@" > "$0.arguments"\n';
const RELEASE: Release = {
  version: '100.0.0',
  file: 'Pelluvo-Setup.exe',
  size: INSTALLER.length,
  sha512: createHash('sha512').update(INSTALLER).digest('hex'),
};
const CART = {
  businessType: 'retail',
  mode: 'retail',
  lines: [{ name: 'Tea', qty: 1, unitPrice: 3 }],
} as const;

let feed: TestFeed;
let till: TestTill;
let manager: string;

const status = () => till.ask('sys:updateStatus');
const check = () => till.ask('sys:updateCheck', null, manager);
const download = () => till.ask('sys:updateDownload', null, manager);
const install = () => till.ask('sys:updateInstall', null, manager);
const openBill = () => till.ask('orders:save', CART, manager);
const installerPath = () => join(till.userData, 'updates', RELEASE.file);
const loggedErrors = () =>
  readFileSync(join(till.userData, 'update-errors.log'), 'utf8').match(/^\d{4}-\S+Z \w*Error/gm);

beforeEach(async () => {
  feed = await startFeed();
  feed.files.set(FEED_FILE, signFeed(RELEASE, privateKey)).set(RELEASE.file, INSTALLER);
  till = await startTill();
  ({ manager } = await openShop(till));
  initializeUpdates({ feedUrl: feed.url, publicKey }, 'win32');
});
afterEach(async () => {
  vi.useRealTimers();
  setUpdateInstalling(false);
  feed.stop();
  await till.stop();
});

it('stays unavailable without a packaged Windows build, a key and a plain https feed', async () => {
  const withFeed = (feedUrl: string) => [{ feedUrl, publicKey }, 'win32'] as const;
  for (const [build, platform] of [
    [null, 'win32'],
    [{ feedUrl: feed.url, publicKey }, 'linux'],
    [{ feedUrl: feed.url }, 'win32'],
    withFeed('installers'),
    withFeed(feed.url.replace('https', 'http')),
    withFeed(feed.url.replace('//', '//user@')),
    withFeed(`${feed.url}?channel=beta`),
    withFeed(`${feed.url}#latest`),
  ] as const) {
    initializeUpdates(build, platform);
    expect(await check()).toMatchObject({ configured: false, status: 'unavailable' });
  }
});

it('checks by itself after 15 seconds, and downloads nothing unasked', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  initializeUpdates({ feedUrl: feed.url, publicKey }, 'win32');
  await vi.advanceTimersByTimeAsync(14_999);
  expect(await status()).toMatchObject({ status: 'idle' });
  vi.advanceTimersByTime(1);
  vi.useRealTimers();
  await expect.poll(status).toMatchObject({ status: 'available' });
  expect(existsSync(installerPath())).toBe(false);
});

it('downloads, waits for open bills, backs up, blocks requests, starts the installer and quits', async () => {
  await expect(download()).rejects.toThrow('Check for an available update first.');
  expect(await check()).toMatchObject({ status: 'available', nextVersion: '100.0.0' });
  await expect(install()).rejects.toThrow('An update has not finished downloading.');
  expect(await download()).toMatchObject({ status: 'ready', percent: 100 });
  expect(await check()).toMatchObject({ status: 'ready' });

  const { id } = await openBill();
  await expect(install()).rejects.toThrow('Finish or park all open bills');
  await till.ask('orders:hold', { id }, manager);
  await till.ask('tables:save', { id: '101', code: '101', rate: 100 }, manager);
  const { orderId } = await till.ask('stay:checkIn', { tableId: '101', guests: 1 }, manager);
  const charge = { id: 'card', revision: 0, attempt: { state: 'charging', ticket: { orderId } } };
  await till.ask('attempts:save', charge, manager);
  await expect(install()).rejects.toThrow('Finish or park all open bills');
  await till.ask('attempts:save', { id: 'card', revision: 1, attempt: null }, manager);

  const hasQuit = new Promise<void>(onQuitDone);
  const installing = install();
  expect(await till.invoke('orders:save', CART, manager)).toMatchObject({
    code: 'UPDATE_INSTALLING',
  });
  expect(await installing).toMatchObject({ status: 'ready' });
  expect(readdirSync(backupDir()).filter((name) => name.endsWith('.db'))).toHaveLength(1);
  await hasQuit;
  await expect.poll(() => readFileSync(`${installerPath()}.arguments`, 'utf8')).toBe('/S /RUN\n');
});

it.each([appVersion(), '0.0.9', '100.0.0-beta'])('does not offer version %s', async (version) => {
  feed.files.set(FEED_FILE, signFeed({ ...RELEASE, version }, privateKey));
  expect(await check()).toMatchObject({ status: 'current' });
  await expect(download()).rejects.toThrow('Check for an available update first.');
});

it.each<[string, string | RequestListener, string]>([
  ['signed by a stranger', signFeed(RELEASE, createSigningKeys().privateKey), 'be verified'],
  ['edited after signing', signFeed(RELEASE, privateKey).replace('100.', '101.'), 'be verified'],
  ['naming a path', signFeed({ ...RELEASE, file: '../a.exe' }, privateKey), 'be verified'],
  ['that never ends', (_, response) => response.write(' '.repeat(100_000)), 'be verified'],
  ['that is down', (_, response) => response.writeHead(503).end(), 'Could not check'],
])('refuses a feed %s, and recovers', async (_, text, message) => {
  feed.files.set(FEED_FILE, text);
  expect(await check()).toMatchObject({
    status: 'error',
    message: expect.stringContaining(message),
  });
  expect(loggedErrors()).toHaveLength(1);
  await expect(download()).rejects.toThrow('Check for an available update first.');
  feed.files.set(FEED_FILE, signFeed(RELEASE, privateKey));
  expect(await check()).toMatchObject({ status: 'available' });
});

it.each<[string, string | RequestListener]>([
  ['changed', INSTALLER.replace('echo', 'exit')],
  ['cut off', (request, response) => response.write('#!/bin', () => request.socket.destroy())],
  ['endless', (_, response) => response.write(INSTALLER.repeat(2))],
])('refuses and deletes an installer that is %s', async (_, body) => {
  feed.files.set(RELEASE.file, body);
  await check();
  expect(await download()).toMatchObject({
    status: 'error',
    message: 'The update could not be downloaded or verified. Try again later.',
  });
  expect(existsSync(installerPath())).toBe(false);
  await expect(install()).rejects.toThrow('An update has not finished downloading.');
  await openBill();
});

it('works on after a failed backup, and after an installer that was changed on the disk', async () => {
  await check();
  await download();
  const backups = backupDir();
  rmSync(backups, { recursive: true });
  writeFileSync(backups, '');
  await expect(install()).rejects.toThrow('The backup could not be created.');
  expect(await check()).toMatchObject({ status: 'ready' });
  rmSync(backups);

  appendFileSync(installerPath(), '# changed');
  await install();
  await expect.poll(status).toMatchObject({
    status: 'error',
    message: 'The update could not be installed. Pelluvo has kept your current version.',
  });
  expect(loggedErrors()).toHaveLength(1);
  await openBill();
});
