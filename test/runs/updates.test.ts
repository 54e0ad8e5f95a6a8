// The update banner and card in the real window, posing as the Windows and Android hosts.
import { createHash } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import type { RouteName } from '@shared/routes';
import type { AppRelease } from '@shared/routes/vendor';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { routes } from '../../src/main/dispatcher';
import { FEED_FILE, signFeed } from '../../src/main/platform/update-feed';
import { checkUpdates, initializeUpdates } from '../../src/main/services/system/updates';
import { closeShopWindow, openShopWindow, till, token } from '../shop-window';
import { createSigningKeys, startFeed, type TestFeed } from '../update-feed';
import {
  button,
  dialogsClosed,
  go,
  inDialog,
  page,
  reloadAsOwner,
  see,
  signInAs,
  tile,
} from '../window';

// Vitest moves this call above the imports, so the factory has to load its helper itself with a
// dynamic import.
vi.mock('../../src/main/platform/channel', async (original) =>
  (await import('../host')).withStoredHost(await original()),
);

const { publicKey, privateKey } = createSigningKeys();
/** Downloads and verifies, but can't be started. */
const INSTALLER = '#!/missing\n'.padEnd(100);
/**
 * The feed states the installer's size and hash, so both must fit `INSTALLER`: 11 characters
 * padded to 100, one byte each. Another length needs another `size` below.
 */
const sha512 = createHash('sha512').update(INSTALLER).digest('hex');
const FEED = signFeed({ version: '100.0.0', file: 'a.exe', size: 100, sha512 }, privateKey);
/**
 * The route's handler returns this same object each time, so a test can publish a newer version by
 * changing `latestVersion`.
 */
const release: AppRelease = {
  currentVersion: '0.1.0',
  latestVersion: '99.0.0',
  updateAvailable: true,
  downloadUrl: 'https://vendor.test/download/1',
  notes: 'Faster search.\nPay later in parts.',
};
const openExternal = vi.fn(() => true);

let feed: TestFeed;

/**
 * Playwright matches names by substring and ignores case, so without `exact` this would also find
 * the card, "Pelluvo updates".
 */
const banner = () => page.getByRole('region', { name: 'Update', exact: true });
const card = () => page.getByRole('region', { name: 'Pelluvo updates' });
const press = (name: string, within = card()) => within.getByRole('button', { name }).click();

/** Resolves with the feed's response to the next request for this file, for the test to finish. */
const holdFile = (file: string) =>
  new Promise<ServerResponse>((resolve) => feed.files.set(file, (_, held) => resolve(held)));

/**
 * The spy still runs the real handler. It counts only from the moment it is set, so a test places
 * it after the calls it wants to leave out.
 */
function spyOnRoute(name: RouteName) {
  const route = routes.get(name);
  if (!route) throw new Error(`${name} is not served.`);
  return vi.spyOn(route, 'handler');
}

/**
 * Starting from the register matters to the first test, which checks that the banner's button
 * leads to the settings page. The stored host outlives the reload.
 */
async function startAs(host: string): Promise<void> {
  await go('/sell');
  await page.evaluate((value) => localStorage.setItem('host', value), host);
  await reloadAsOwner();
}

beforeAll(async () => {
  feed = await startFeed();
  routes.set('sys:appRelease', { handler: () => release, minRole: null });
  routes.set('sys:openExternal', { handler: openExternal, minRole: null });
  await openShopWindow('Corner Pantry');
  await till.ask('catalog:saveProduct', { name: 'Tea', price: 100, trackStock: false }, token);
});

afterAll(async () => {
  await closeShopWindow();
  feed?.stop();
});

// Has to run before `initializeUpdates` is called in the next test, since it needs a build without
// an updater.
it('puts one version off for good, and opens the link in a build without an updater', async () => {
  await startAs('win32');
  await press('Later', banner());
  await startAs('win32');
  await go('/settings/updates');
  // Waiting for the card's text first proves that the release has arrived. Otherwise the banner
  // could be missing merely because it was too early.
  await see('Version 99.0.0 is available.');
  expect(await banner().count()).toBe(0);

  // Putting off 99.0.0 must not hide the version after it, so the banner is expected again.
  release.latestVersion = '100.0.0';
  await startAs('win32');
  await press('Update Now', banner());
  await see('The installer is downloading in your browser.');
  expect(openExternal.mock.calls).toEqual([[{ url: release.downloadUrl }, expect.anything()]]);
  expect(page.url()).toMatch(/settings\/updates$/);
});

it('waits for a running check, shows the download, and never restarts over a ticket', async () => {
  initializeUpdates({ feedUrl: feed.url, publicKey }, 'win32');
  await go('/sell');
  await tile('Tea').click();
  await go('/settings/updates');

  // Both files are held before the check starts, so no request can slip past. Each promise
  // resolves when its request arrives, and the test then decides when to answer.
  const [check, download] = [holdFile(FEED_FILE), holdFile('a.exe')];
  // Not awaited: this check can't end until the test answers the feed request below.
  void checkUpdates();
  const skippedCheck = spyOnRoute('sys:updateCheck');
  await press('Update Now');
  // The window's own check must arrive while the first is still held; only then does the test
  // release the feed.
  await expect.poll(() => skippedCheck.mock.calls).toHaveLength(1);
  (await check).end(FEED);
  // 40 of the 100 bytes that the feed announced, hence 40% in both the card and the banner. The
  // other 60 follow below.
  (await download).write(INSTALLER.slice(0, 40));
  await card().getByRole('button', { name: 'Downloading 40%' }).waitFor();
  await banner().getByText('40%').waitFor();
  (await download).end(INSTALLER.slice(40));

  await see('Finish or park the current bill, then restart to update.');
  await press('Restart and update');
  await see('Finish or park the current bill before updating.');
  expect(await page.getByRole('dialog').count()).toBe(0);
});

// Goes on with the update downloaded in the previous test and with its open ticket, which has to
// be parked first.
it('asks before restarting, and works on when the installer does not start', async () => {
  await go('/sell');
  await page.getByRole('button', { name: 'Ticket actions' }).click();
  await page.getByRole('button', { name: 'Park this ticket' }).click();
  await page.getByRole('region', { name: 'Parked tickets' }).waitFor();
  await go('/settings/updates');
  await press('Restart and update');
  await press('Restart and update', page.getByRole('dialog'));
  await see('The update could not be installed. Pelluvo has kept your current version.');
  await press('Download from the website');
  await see('The installer is downloading in your browser.');
});

it('does not restart by itself while a payment is being taken with an empty cart', async () => {
  // Collecting on a credit bill opens a payment while the cart is empty, so a check of the cart
  // alone would not notice it.
  const lines = [{ name: 'Tea', qty: 1, unitPrice: 3 }];
  const bill = await till.ask(
    'orders:save',
    { businessType: 'retail', mode: 'retail', lines },
    token,
  );
  await till.ask('orders:putOnCredit', { orderId: bill.id, customerName: 'Tom' }, token);
  feed.files.set(FEED_FILE, FEED);
  const download = holdFile('a.exe');
  const install = spyOnRoute('sys:updateInstall');
  await press('Update Now');
  await go('/pending');
  await button('Collect').click();
  await see('Collect from Tom');
  // The download ends while the payment dialog is open, the moment at which a restart would do
  // harm.
  (await download).end(INSTALLER);
  await see('The update is ready. Finish or park any bill, then restart.');
  await inDialog('Cancel').click();
  await dialogsClosed();
  expect(install).not.toHaveBeenCalled();

  // Two quick clicks must start one install. The count is taken after the banner has gone, when
  // the first click has taken effect.
  await banner().getByRole('button', { name: 'Restart and update' }).dblclick();
  await banner().waitFor({ state: 'detached' });
  expect(install).toHaveBeenCalledOnce();
});

it('downloads and installs through the Android bridge', async () => {
  await startAs('android');
  // Stands in for the phone's side. `callAsync` keeps its promise's `resolve` and `reject` on the
  // object, so the test ends the download through `host`. `callSync` gives its answers in turn:
  // the first install asks for permission, the second opens the installer. It is added after the
  // reload, which would have wiped it.
  await page.evaluate(`globalThis.__orvaneNativeApi = {
    answers: ['permission', 'opened'],
    onNative(event, listener) { this.progress = listener; return () => {}; },
    callAsync() { return new Promise((resolve, reject) => Object.assign(this, { resolve, reject })); },
    callSync(method, { p }) { if (p === '/update.apk') return this.answers.shift(); throw new Error(p); },
  }`);
  const host = (call: string) => page.evaluate(`__orvaneNativeApi.${call}`);
  await press('Update Now', banner());
  await see('Downloading 0%');
  await host('reject(new Error("The phone is full."))');
  await see('The phone is full.');

  // The retry calls `callAsync` again, which replaces the settled promise's functions with new
  // ones.
  await press('Update Now');
  await host('progress({ percent: 12.5 })');
  await see('Downloading 12.5%');
  await see('13%');
  await host('resolve("/update.apk")');
  await see('Allow Pelluvo to install updates');
  await press('Install update');
  await see('Android is asking to install the update.');
});

it('shows the banner to a manager, but not to a cashier', async () => {
  const manager = { name: 'Noor', pin: '7391', role: 'manager' } as const;
  const cashier = { name: 'Sam', pin: '5824', role: 'cashier' } as const;
  await startAs('win32');
  for (const member of [manager, cashier]) await till.ask('staff:create', member, token);
  await signInAs(manager);
  await banner().waitFor();

  const releaseCheck = spyOnRoute('sys:appRelease');
  await signInAs(cashier);
  // Selling an item shows that the cashier's register is up and working before the test claims
  // that nothing was asked or shown.
  await tile('Tea').click();
  expect(releaseCheck).not.toHaveBeenCalled();
  expect(await banner().count()).toBe(0);
});
