// The Windows package under Wine: install, sell, refuse bad updates, update, and uninstall.
import { execFile, execFileSync } from 'node:child_process';
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { type RequestListener, request as sendRequest } from 'node:http';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { utils, write } from '@e965/xlsx';
import type { PayloadOf, ResponseOf, RouteName } from '@shared/routes';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { appDir } from '../../src/main/platform/app';
import { FEED_FILE, signFeed } from '../../src/main/platform/update-feed';
import { NOTICES_FILE } from '../../tools/package/notices';
import { canRunWine } from '../../tools/setup.mjs';
import { startVendorServer, type VendorServer } from '../../tools/vendor-server';
import { publishRelease } from '../../tools/vendor-server/services/releases';
import { ASHA, OWNER_PIN } from '../online';
import { signUpAndCreateShop } from '../sign-up';
import { createSigningKeys, startFeed, type TestFeed } from '../update-feed';
import { startWine, toWindowsPath, type Wine } from '../wine';

const TIMEOUT_MS = 180_000;
const OLD_INSTALLER = 'Pelluvo-Setup-1.0.0.exe';
const NEW_INSTALLER = 'Pelluvo-Setup-1.0.1.exe';

vi.setConfig({ testTimeout: 2 * TIMEOUT_MS, hookTimeout: 4 * TIMEOUT_MS });

let vendor: VendorServer;
let feed: TestFeed;
let wine: Wine;
let page: Page;

const poll = <Value>(read: () => Value) =>
  expect.poll(read, { timeout: TIMEOUT_MS, interval: 200 });
const button = (name: string | RegExp) => page.getByRole('button', { name });
const built = (version: string, file: string) => join(wine.folder, version, file);
const programDir = () => join(wine.home, 'AppData/Local/Programs/Pelluvo');
const dataDir = () => join(wine.home, 'AppData/Roaming/Pelluvo');
const launch = (env = {}) => wine.exec([join(programDir(), 'app', 'Pelluvo.exe')], env);

/** Sends a request from the window, as its signed-in user. */
async function ask<Name extends RouteName>(route: Name, payload?: PayloadOf<Name>) {
  const send = ([name, body]: readonly [string, unknown]) => window.api.invoke(name, body);
  const reply = await page.evaluate(send, [route, payload as unknown] as const);
  if (!reply.ok) throw new Error(reply.error);
  return reply.data as ResponseOf<Name>;
}

/** The window can close before the response has arrived. */
const quit = () => ask('sys:quit').catch(() => {});

async function useNextWindow(): Promise<void> {
  page = await wine.nextWindow();
  page.setDefaultTimeout(TIMEOUT_MS);
}

async function unlock(): Promise<void> {
  await button('Unlock terminal').waitFor();
  await page.keyboard.type(OWNER_PIN);
  await button('Place Order').waitFor();
}

function publish(version: string): void {
  for (const file of readdirSync(built(version, ''))) {
    feed.files.set(file, readFileSync(built(version, file)));
  }
}

/** A packaged till only speaks https, which the practice server doesn't. */
const forwardToVendor: RequestListener = (request, response) => {
  const { method, headers, url } = request;
  const forwarded = sendRequest(vendor.url + url, { method, headers }, (reply) => {
    reply.pipe(response.writeHead(reply.statusCode ?? 502, reply.headers));
  });
  request.pipe(forwarded.on('error', () => response.destroy()));
};

describe.runIf(canRunWine())('the Windows package', () => {
  beforeAll(async () => {
    vendor = await startVendorServer();
    feed = await startFeed(forwardToVendor);
    wine = await startWine(feed.certificate);
    const key = join(wine.folder, 'signing.pem');
    writeFileSync(key, createSigningKeys().privateKey);
    const buildRelease = (version: string) => {
      const options = { version, key, server: feed.origin, out: built(version, '') };
      const flags = Object.entries(options).map(([name, value]) => `--${name}=${value}`);
      const args = ['--import', 'tsx', 'tools/package/main.ts', ...flags];
      return promisify(execFile)(process.execPath, args, { cwd: appDir });
    };
    await Promise.all([buildRelease('1.0.0'), buildRelease('1.0.1')]);
    publish('1.0.0');
    expect(await wine.exec([built('1.0.0', OLD_INSTALLER), '/S'])).toBe(0);
  });

  afterAll(async () => {
    await wine?.stop();
    feed?.stop();
    await vendor?.stop();
  });

  it('says in a message box why it could not start', async () => {
    const exited = launch({ PELLUVO_BROWSER: 'C:\\missing.exe' });
    await poll(wine.readLog).toMatch(/msgbox.*which is no program on this computer/);
    const env = { ...process.env, DISPLAY: wine.display };
    // The window closes on the key press, so xdotool couldn't send it the release.
    const click = 'search --sync --onlyvisible --name Pelluvo windowfocus keydown Return';
    execFileSync('xdotool', click.split(' '), { env, timeout: TIMEOUT_MS });
    expect(await exited).toBe(1);
    expect(readFileSync(join(dataDir(), 'till.log'), 'utf8')).toContain('missing.exe');
  });

  it('brings the licences of what was installed, bundled and embedded', () => {
    const notices = readFileSync(join(programDir(), 'app', NOTICES_FILE), 'utf8');
    for (const name of ['Node.js', 'better-sqlite3', 'react', '@fontsource-variable/inter']) {
      expect(notices).toMatch(new RegExp(`^${name} \\d|, ${name} \\d`, 'm'));
    }
    expect(notices).toContain('GNU LESSER GENERAL PUBLIC LICENSE');
    expect(notices).toContain('GNU GENERAL PUBLIC LICENSE\n');
  });

  it('signs an owner up and makes a sale', async () => {
    void launch();
    await useNextWindow();
    await signUpAndCreateShop(page, ASHA, {
      trade: 'Retail store',
      shop: 'Pantry',
      pin: OWNER_PIN,
    });
    const cart = { businessType: 'retail', mode: 'retail' } as const;
    const lines = [{ name: 'Tea', qty: 2, unitPrice: 5 }];
    const { id, total } = await ask('orders:save', { ...cart, id: 'first-sale', lines });
    await ask('orders:tender', { orderId: id, method: 'cash', amount: total });
  });

  it('finds its worker thread and the libraries that load on first use', async () => {
    await ask('dealers:report');

    const sheet = join(wine.folder, 'goods.xlsx');
    const book = utils.book_new(utils.aoa_to_sheet([['Name'], ['Jasmine tea']]));
    writeFileSync(sheet, write(book, { type: 'buffer' }));
    const preview = await ask('import:preview', { filePath: toWindowsPath(sheet) });
    expect(JSON.stringify(preview)).toContain('Jasmine tea');

    // Noise doesn't compress, so this picture has to be shrunk.
    const noise = { type: 'gaussian', mean: 128, sigma: 30 } as const;
    const create = { width: 600, height: 600, channels: 3, background: 'white', noise } as const;
    const data = (await sharp({ create }).png().toBuffer()).toString('base64');
    const picture = await ask('media:save', { prefix: 'p', data: `data:image/png;base64,${data}` });
    expect(picture).not.toMatch(/\.png$/);

    await ask('terminal:saveConfig', {
      enabled: 1,
      driver: 'json_lines',
      transport: 'serial',
      path: 'COM99',
    });
    expect(JSON.stringify(await ask('terminal:test'))).toContain('Opening COM99');
  });

  it('refuses a wrong signature, a changed installer, a cut download and an older version', async () => {
    async function tryUpdate(file: string, body: Parameters<typeof feed.files.set>[1]) {
      publish('1.0.1');
      feed.files.set(file, body);
      const state = await ask('sys:updateCheck');
      return (state.status === 'available' ? await ask('sys:updateDownload') : state).status;
    }
    // Waits for the till's first own check, so that it can't overlap with these.
    await poll(() => ask('sys:updateStatus')).toMatchObject({ status: 'current' });

    const { release } = JSON.parse(readFileSync(built('1.0.1', FEED_FILE), 'utf8'));
    const installer = readFileSync(built('1.0.1', NEW_INSTALLER));
    const cutOff: RequestListener = (request, response) =>
      response.write(installer.subarray(0, 1e6), () => request.socket.destroy());
    const older = signFeed(
      { ...release, version: '0.9.0' },
      readFileSync(join(wine.folder, 'signing.pem')),
    );
    const forged = signFeed(release, createSigningKeys().privateKey);
    expect(await tryUpdate(FEED_FILE, forged)).toBe('error');
    expect(await tryUpdate(NEW_INSTALLER, Buffer.from(installer).fill(7, 1e6, 1e6 + 8))).toBe(
      'error',
    );
    expect(await tryUpdate(NEW_INSTALLER, cutOff)).toBe('error');
    expect(await tryUpdate(FEED_FILE, older)).toBe('current');
  });

  it('updates from the banner, and comes back with the sale and its secrets', async () => {
    publish('1.0.1');
    publishRelease(vendor.db, 'windows', '1.0.1');
    await page.reload();
    await unlock();
    await button('Update Now').click();
    await useNextWindow();
    await unlock();
    expect(await ask('sys:version')).toMatchObject({ app: '1.0.1' });
    expect(await ask('orders:get', { id: 'first-sale' })).toMatchObject({ status: 'paid' });
    expect(await ask('account:link')).toMatchObject({ hasKey: true });
    await poll(() => readdirSync(programDir()).sort()).toEqual(['Uninstall.exe', 'app']);
  });

  it('opens for its owner when Windows cannot decrypt its key, as after a move to a new computer', async () => {
    await quit();
    const key = join(dataDir(), 'secure', 'master.dpapi');
    writeFileSync(key, readFileSync(key).reverse());
    void launch();
    await useNextWindow();
    await page.getByRole('textbox', { name: /^Email/ }).fill(ASHA.email);
    await page.getByLabel(/^Password/).fill(ASHA.password);
    await button('Sign in').last().click();
    await button(/Pantry/).click();
    await unlock();
    expect(await ask('orders:get', { id: 'first-sale' })).toMatchObject({ status: 'paid' });
  });

  it('relaunches, and leaves the data behind when it is uninstalled', async () => {
    // The till exits before it responds.
    await expect(ask('sys:relaunch')).rejects.toThrow();
    await useNextWindow();
    await button('Unlock terminal').waitFor();
    await quit();

    await wine.exec([join(programDir(), 'Uninstall.exe'), '/S']);
    await poll(() => existsSync(programDir())).toBe(false);
    const files = readdirSync(dataDir(), { recursive: true });
    expect(files).toContainEqual(expect.stringMatching(/^shops\/\w+\/data\/orvane-pos\.db$/));
  });
});
