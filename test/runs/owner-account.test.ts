// Owner sign-in with Google or the owner PIN, and switching business, in the real window.
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import type { VendorServer } from '../../tools/vendor-server';
import { hashSecret } from '../../tools/vendor-server/secrets';
import { saveSnapshot } from '../../tools/vendor-server/services/snapshots';
import {
  ASHA,
  BEN,
  createBusiness,
  holdResponse,
  OWNER_PIN,
  openBusiness,
  startVendor,
} from '../online';
import type { TestTill } from '../till';
import { button, page, see, startWindow } from '../window';

let server: VendorServer;
let till: TestTill;

beforeAll(async () => {
  server = await startVendor();
  till = await startWindow();
});

afterAll(async () => {
  await till?.stop();
  await server?.stop();
});

const approve = (url: string, fields: Record<string, string> = {}) =>
  fetch(url, { method: 'POST', body: new URLSearchParams(fields) }).then((response) =>
    response.text(),
  );

it('sends a new code once on a double tap, and stays cancelled when the response is late', async () => {
  const { url } = await till.ask('account:googleStart', { openBrowser: false });
  await approve(url, BEN);
  await page.reload();
  await see('Confirm your email');
  const printed = vi.spyOn(console, 'log').mockImplementation(() => {});
  const { reached, release } = holdResponse(server, '/v1/auth/google/resend');
  await button('Send a new code').dblclick();
  await reached;
  await button('Cancel').click();
  release();
  await expect.poll(() => printed.mock.calls.length).toBeGreaterThan(0);
  // A later round trip to the server, so that the page has received the held response.
  await page.evaluate(() => window.api.invoke('account:catalogue'));
  expect
    .soft(
      printed.mock.calls
        .flat()
        .join()
        .match(/Sign-in code/g),
    )
    .toHaveLength(1);
  printed.mockRestore();
  expect(await page.getByText('Confirm your email').count()).toBe(0);
});

it('resumes a Google sign-in after a reload and completes it with the code', async () => {
  const { url } = await till.ask('account:googleStart', { openBrowser: false });
  await page.reload();
  await page.getByText('Waiting for Google…').waitFor();
  const [code = ''] = /\b\d{6}\b/.exec(await approve(url, ASHA)) ?? [];

  const field = page.getByLabel('Code');
  const wrong = code === '111111' ? '222222' : '111111';
  await field.pressSequentially(`no${wrong}9`);
  expect(await field.inputValue()).toBe(wrong);
  await page.keyboard.press('Enter');
  await page.getByText('That code is not right.').waitFor();
  await field.fill(code);
  await page.keyboard.press('Enter');
  await page.getByText('What kind of business do you run?').waitFor();
});

it('signs in with the owner PIN and a link, then prefills that PIN for the new till', async () => {
  const shop = await createBusiness(till, 'Corner Pantry');
  const { hash, salt } = hashSecret(OWNER_PIN);
  const owner = { role: 'owner', email: ASHA.email, pin_hash: hash, pin_salt: salt };
  saveSnapshot(server.db, shop.id, { users: [owner], branches: [], settings: {}, media: [] });
  const printed = vi.spyOn(console, 'log').mockImplementation(() => {});

  await page.getByRole('button', { name: 'Use a different account' }).click();
  await page.getByRole('button', { name: 'I have an account' }).click();
  await page.getByPlaceholder('Email address').fill(ASHA.email);
  const password = page.getByPlaceholder('Password or owner PIN');
  for (const [typed, error] of [
    ['not her password', 'Email or password is incorrect.'],
    // Eight digits are also tried as a password, but the PIN's error is the one shown.
    ['12345678', 'This email address and owner PIN do not belong together.'],
  ] as const) {
    await password.fill(typed);
    await page.keyboard.press('Enter');
    await page.getByText(error).waitFor();
  }
  await password.fill(OWNER_PIN);
  await page.keyboard.press('Enter');
  await page.getByText('Check your email').waitFor();
  const [link = ''] = /http\S+/.exec(printed.mock.calls.flat().join(' ')) ?? [];
  printed.mockRestore();
  await approve(link);

  server.db.run('DELETE FROM snapshots');
  await page.getByRole('button', { name: 'Use on this computer' }).click();
  await page.getByLabel('Confirm PIN').waitFor();
  expect(await page.getByLabel('Confirm PIN').inputValue()).toBe(OWNER_PIN);
  await page.getByRole('button', { name: 'Register Owner and open register' }).click();
  await page.getByRole('link', { name: 'Register' }).waitFor();
});

it('switches business with the owner PIN while the owner is signed out', async () => {
  await openBusiness(till, 'Greenleaf', 'pharmacy');
  await till.ask('account:signOut');
  await page.reload();
  await page.getByRole('button', { name: 'Choose another business' }).click();
  await page.getByRole('button', { name: 'Open this business: Corner Pantry' }).click();
  const pin = page.getByLabel('Owner PIN');
  // Escape returns the focus to the business's card, so Enter asks again.
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).waitFor();
  await page.keyboard.press('Escape');
  await pin.waitFor({ state: 'detached' });
  await page.keyboard.press('Enter');
  // Typed, because an Enter right after the one that opened the dialog doesn't count.
  await pin.pressSequentially('9999');
  await page.keyboard.press('Enter');
  await page.getByText('PIN not recognised.').waitFor();
  expect(await pin.inputValue()).toBe('');
  await pin.fill(OWNER_PIN);
  await page.keyboard.press('Enter');
  await page.getByText('Welcome to Corner Pantry').waitFor();
});

it('leads from "Use on this computer" to the PIN pad of a business that is already set up', async () => {
  const { url } = await till.ask('account:googleStart', { openBrowser: false });
  await approve(url, ASHA);
  await till.ask('account:googlePoll');
  await createBusiness(till, 'Night Market');
  await page.getByRole('button', { name: 'Choose another business' }).click();
  await page.getByRole('button', { name: 'Open this business: Night Market' }).click();
  await page
    .getByRole('listitem')
    .filter({ hasText: 'Greenleaf' })
    .getByRole('button', { name: 'Use on this computer' })
    .click();
  await page.getByText('Welcome to Greenleaf').waitFor();
  expect(await page.getByRole('link', { name: 'Register' }).count()).toBe(0);
});
