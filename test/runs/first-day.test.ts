// First-run set-up, an offline start the next day, and a second owner, through the real window.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { startVendorServer, type VendorServer } from '../../tools/vendor-server';
import { ASHA, BEN, startVendor } from '../online';
import { signIn } from '../shop';
import { signUpAndCreateShop, waitForRegister } from '../sign-up';
import type { TestTill } from '../till';
import { page, startWindow } from '../window';

const ASHAS_PIN = '4711';
const BENS_PIN = '908172';
const DAY_MS = 24 * 60 * 60 * 1000;

let server: VendorServer;
let folder: string;
let till: TestTill;

async function lock({ name }: typeof ASHA): Promise<void> {
  await page.getByRole('banner').getByRole('button', { name }).click();
  await page.getByText('Lock terminal').click();
}

async function signOwnerOut(): Promise<void> {
  await page.getByRole('button', { name: 'Owner sign-in with Google or email' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Sign out' }).click();
}

beforeAll(async () => {
  server = await startVendor();
  folder = await mkdtemp(join(tmpdir(), 'till-'));
  till = await startWindow(folder);
});

afterAll(async () => {
  vi.useRealTimers();
  await till?.stop();
  await server?.stop();
  await rm(folder, { recursive: true, force: true });
});

it('takes a new owner from sign-up to a register with sample products', async () => {
  await signUpAndCreateShop(page, ASHA, {
    trade: 'Retail store',
    shop: 'Corner Pantry',
    pin: ASHAS_PIN,
  });
  const token = await signIn(till, ASHAS_PIN);
  expect((await till.ask('catalog:products', {}, token)).total).toBeGreaterThan(0);
});

it('lets staff sign in offline the next day', async () => {
  await till.stop();
  await server.stop();
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + DAY_MS });
  till = await startWindow(folder);

  // Both links need the server. Offline, each must leave a way back to the PIN pad.
  await page.getByRole('button', { name: 'Choose another business' }).click();
  await page.getByRole('button', { name: 'Retry' }).waitFor();
  await page.getByRole('button', { name: 'Back' }).click();
  await signOwnerOut();
  await page.getByRole('alert').getByText('Could not reach the Pelluvo server').waitFor();

  await page.keyboard.type(ASHAS_PIN);
  await waitForRegister(page, 'Corner Pantry');
});

it('keeps a second owner’s staff and PINs separate from the first shop', async () => {
  server = await startVendorServer({ port: Number(new URL(server.url).port) });
  await lock(ASHA);
  await signOwnerOut();
  await signUpAndCreateShop(page, BEN, {
    trade: 'Pharmacy & chemist',
    shop: 'Greenleaf',
    pin: BENS_PIN,
  });

  await lock(BEN);
  await page.getByText(`Continue as ${BEN.name}`).waitFor();
  const staff = await till.ask('auth:users', { branchId: 'primary' });
  expect(staff.map(({ name }) => name)).toEqual([BEN.name]);
  await page.keyboard.type(ASHAS_PIN);
  await page.keyboard.press('Enter');
  await page.getByText('Incorrect PIN.').waitFor();
  // The pad remembers that this owner's PIN is longer than four digits.
  await page.keyboard.type(BENS_PIN);
  await page.keyboard.press('Enter');
  await waitForRegister(page, 'Greenleaf');
});
