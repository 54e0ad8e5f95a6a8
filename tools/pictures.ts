// npm run pictures: works a shop and a restaurant in the real window and takes screenshots of them.
// With `-- --readme` they replace the README's.
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import type { BusinessType } from '@shared/business';
import sharp from 'sharp';
import { forgetSignedOutOnReload } from '../test/online';
import { startTill } from '../test/till';
import { seatSampleParties } from './sample-service';
import { ringUpSampleTrade } from './sample-trade';
import { build } from './setup.mjs';
import { startVendorServer } from './vendor-server';

const FOLDER = process.argv.includes('--readme') ? 'docs/pictures' : 'out/pictures';
const PIN = '4711';
const MIRA = { name: 'Mira Patel', email: 'mira@shop.test', password: 'correct horse' };

build();
const server = await startVendorServer();
process.env.ORVANE_VENDOR_URL = server.url;
const till = await startTill({ window: true });
const { page } = till;

/** Waits for toasts and animations to end, then saves a palette PNG to keep the file small. */
async function screenshot(name: string): Promise<void> {
  await page
    .getByText(/^(Welcome back|Order (waiting|ready))/)
    .last()
    .waitFor({ state: 'hidden' });
  await page.waitForTimeout(800);
  const file = join(FOLDER, `${name}.png`);
  await sharp(await page.screenshot())
    .png({ palette: true, quality: 90 })
    .toFile(file);
  console.log(file);
}

const button = (name: string | RegExp) => page.getByRole('button', { name });
const product = (name: string) =>
  page.getByRole('list', { name: 'Products' }).getByRole('button', { name });

/** Sets up a business with its sample catalogue and shows its sign-in. Returns the owner's token. */
async function openBusiness(name: string, businessType: BusinessType): Promise<string> {
  await till.ask('account:login', MIRA);
  const business = { name, businessType, country: 'US', currency: 'USD' };
  const shop = await till.ask('account:createBusiness', business);
  await till.ask('account:connect', { shopId: shop.id });
  const owner = await till.ask('setup:owner', {
    ownerPin: PIN,
    currencySymbol: '$',
    taxRate: 8.875,
    seedDemo: true,
  });
  if (!owner.ok) throw new Error(owner.error);

  await forgetSignedOutOnReload();
  await page.reload();
  await page.getByText(MIRA.name).waitFor();
  return owner.session.token;
}

try {
  await mkdir(FOLDER, { recursive: true });
  await till.ask('account:signup', MIRA);
  const token = await openBusiness('Corner Pantry', 'retail');

  await page.keyboard.type(PIN);
  for (const name of ['Bananas', 'Free Range Eggs', 'Cold Brew Can', 'Cold Brew Can', 'Avocado']) {
    await product(name).click();
  }
  // Clicking a tile may have scrolled the list.
  await page
    .getByRole('list', { name: 'Products' })
    .evaluate((list) => list.parentElement?.scrollTo(0, 0));
  await screenshot('register');
  await button('Switch to dark mode').click();
  await screenshot('register-dark');
  await button('Switch to light mode').click();

  await button('Place Order').click();
  await button('Cash').click();
  await page.keyboard.type('20');
  await screenshot('payment');

  await ringUpSampleTrade(till, token);
  await page.evaluate(() => location.assign('#/dashboard'));
  await page.setViewportSize({ width: 1440, height: 1166 });
  await button('Week').click();
  await page.getByText(/^Showing the 10 most recent/).waitFor();
  await page.getByText(/\d+ to send/).waitFor({ state: 'hidden', timeout: 120_000 });
  await page.getByText('Still to pay').waitFor();
  await page.waitForTimeout(1000);
  await screenshot('dashboard');

  await page.setViewportSize({ width: 1440, height: 900 });
  await seatSampleParties(till, await openBusiness('Harbour Café', 'restaurant'));
  await page.keyboard.type(PIN);
  await page.getByRole('link', { name: 'Tables' }).click();
  await page.getByText('Okafor family').waitFor();
  await screenshot('floor');
  await page.getByRole('link', { name: 'Kitchen & service' }).click();
  await page.getByText('One nut allergy').waitFor();
  await screenshot('kitchen');
} finally {
  await till.stop();
  await server.stop();
}
