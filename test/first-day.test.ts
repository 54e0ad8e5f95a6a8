// A shopkeeper's first day with a new computer, and the day after: all through the real window.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { startVendorServer, type VendorServer } from '../tools/vendor-server/index.mjs';
import { ASHA, BEN, startVendor } from './online';
import { signIn } from './shop';
import { startTill, type TestTill } from './till';

const ASHAS_PIN = '4711';
const BENS_PIN = '908172';
const DAY = 24 * 60 * 60 * 1000;

// Whole roads take their time on a busy computer.
vi.setConfig({ testTimeout: 120_000, hookTimeout: 60_000 });

/**
 * The tests share these and must run in order: the second restarts the till on the folder that the
 * first filled, and the third goes on with that till and a new server.
 */
let server: VendorServer;
let folder: string;
let till: TestTill;

/** Signs a new owner up and opens a shop of theirs; the keyboard is all it takes after each choice. */
async function openShop(
  page: Page,
  owner: typeof ASHA,
  { trade, shop, pin }: { trade: string; shop: string; pin: string },
): Promise<void> {
  await page.getByRole('button', { name: 'New here' }).click();
  await page.getByPlaceholder('Your full name').fill(owner.name);
  await page.getByPlaceholder('Email address').fill(owner.email);
  await page.getByPlaceholder('Choose a password (8+ characters)').fill(owner.password);
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: trade }).click();
  await page.getByLabel('Business name').fill(shop);
  await page.keyboard.press('Enter');
  await page.getByLabel('Owner PIN').fill(pin);
  await page.getByLabel('Confirm PIN').fill(pin);
  await page.keyboard.press('Enter');
  await atRegister(page, shop);
}

/**
 * The banner button is found by the owner's name, so the page must be unlocked as this owner.
 */
async function lock(page: Page, { name }: typeof ASHA): Promise<void> {
  await page.getByRole('banner').getByRole('button', { name }).click();
  await page.getByText('Lock terminal').click();
}

/**
 * The shop's name is checked as well as the route, because the register of another shop would pass
 * the other two waits.
 */
async function atRegister(page: Page, shop: string): Promise<void> {
  await page.getByRole('link', { name: 'Register' }).waitFor();
  await page.getByRole('banner').getByText(shop).waitFor();
  await page.waitForURL(/#\/sell$/);
}

beforeAll(async () => {
  server = await startVendor();
  folder = await mkdtemp(join(tmpdir(), 'till-'));
  till = await startTill({ window: true, userData: folder });
});

afterAll(async () => {
  // The second test fakes the date and the third still runs with it, so the real clock comes back
  // only here.
  vi.useRealTimers();
  // `?.` covers a setup that failed before the till or the server was assigned.
  await till?.stop();
  await server?.stop();
  await rm(folder, { recursive: true, force: true });
});

test('from a new computer to the register', async () => {
  await openShop(till.page, ASHA, { trade: 'Retail store', shop: 'Corner Pantry', pin: ASHAS_PIN });
  // Signing in with the PIN typed into the window proves that the shop was opened with it. The
  // products counted next were not entered by this test: a new shop has some from the start.
  const token = await signIn(till, ASHAS_PIN);
  expect((await till.ask('catalog:products', {}, token)).total).toBeGreaterThan(0);
});

test('the next day the shop opens without a network', async () => {
  // The old till must let go of the folder before a new one opens it. The server stops as well, so
  // the new till starts with nothing to reach.
  await till.stop();
  await server.stop();
  // Only `Date` is faked, moved 24 hours ahead. Timers stay real, or waits and timeouts in this
  // process would never elapse.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + DAY });
  till = await startTill({ window: true, userData: folder });
  const { page } = till;

  // A wrong turn must not cost the day's sales: the list can't be had, and the way back is open.
  await page.getByRole('button', { name: 'Choose another business' }).click();
  await page.getByRole('button', { name: 'Retry' }).waitFor();
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('button', { name: 'Owner sign-in with Google or email' }).click();
  await page.getByRole('alert').getByText('Could not reach the Pelluvo server').waitFor();

  // The failed owner sign-in leaves the PIN pad usable. No Enter follows, as this four-digit PIN
  // is taken once it is complete.
  await page.keyboard.type(ASHAS_PIN);
  await atRegister(page, 'Corner Pantry');
});

test('a second owner’s shop on the same computer shares nothing with the first', async () => {
  // Takes the port of the stopped server, so the address from before works again for the till that
  // is already running.
  server = await startVendorServer({ port: Number(new URL(server.url).port) });
  const { page } = till;
  await lock(page, ASHA);
  await page.getByRole('button', { name: 'Owner sign-in with Google or email' }).click();
  await openShop(page, BEN, { trade: 'Pharmacy & chemist', shop: 'Greenleaf', pin: BENS_PIN });

  await lock(page, BEN);
  await page.getByText(`Continue as ${BEN.name}`).waitFor();
  // Asked without a token, as the lock screen is showing. Asha's shop lies in the same folder, yet
  // only Ben may be listed.
  const staff = await till.ask('auth:users', { branchId: 'primary' });
  expect(staff.map(({ name }) => name)).toEqual([BEN.name]);
  // This PIN opened the other shop in the previous test, so its refusal here shows that PINs don't
  // carry over between shops.
  await page.keyboard.type(ASHAS_PIN);
  await page.keyboard.press('Enter');
  await page.getByText('Incorrect PIN.').waitFor();
  // The pad knows that this owner has chosen a longer PIN.
  await page.keyboard.type(BENS_PIN);
  await page.keyboard.press('Enter');
  await atRegister(page, 'Greenleaf');
});
