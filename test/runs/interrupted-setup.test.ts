// The first set-up, when a response is lost and the window closes before the owner has a PIN.
import { afterAll, beforeAll, expect, it } from 'vitest';
import type { VendorServer } from '../../tools/vendor-server';
import { interceptors, interceptRequests } from '../intercept';
import { ASHA, OWNER_PIN, startVendor } from '../online';
import { waitForRegister } from '../sign-up';
import type { TestTill } from '../till';
import { button, labelled, page, see, startWindow } from '../window';

let server: VendorServer;
let till: TestTill;

beforeAll(async () => {
  interceptRequests();
  server = await startVendor();
  till = await startWindow();
});
afterAll(async () => {
  await till?.stop();
  await server?.stop();
});

it('creates the business once and keeps its details until the PIN is registered', async () => {
  await till.ask('account:signup', ASHA);
  await page.reload();
  await page.getByRole('button', { name: 'Retail store' }).click();
  await labelled('Business name').fill('Corner Pantry');
  await labelled('Branch / location').fill('Galle Road');
  await labelled('Shop address').fill('12 Galle Road');
  await labelled('Default tax rate').fill('18');
  interceptors.set('account:createBusiness', async (send) => {
    await send();
    return { ok: false, error: 'The response was lost.' };
  });
  await button('Continue').click();
  await see('The response was lost.');
  await button('Continue').click();
  await labelled('Owner PIN').waitFor();

  await page.reload();
  await button('Open this business: Corner Pantry').click();
  await button('Use on this computer').click();
  expect((await till.ask('account:me')).shops).toHaveLength(1);
  await labelled('Owner PIN').fill(OWNER_PIN);
  await labelled('Confirm PIN').fill(OWNER_PIN);
  await page.keyboard.press('Enter');
  await waitForRegister(page, 'Corner Pantry');
  expect(await till.ask('settings:get')).toMatchObject({
    branchName: 'Galle Road',
    address: '12 Galle Road',
    taxRate: 18,
  });
});
