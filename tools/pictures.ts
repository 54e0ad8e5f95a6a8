// npm run pictures: rings up a sale in the real window and takes the README's screenshots.
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import sharp from 'sharp';
import { startTill } from '../test/till';
import { ringUpSampleTrade } from './sample-trade';
import { startVendorServer } from './vendor-server';

const FOLDER = join(import.meta.dirname, '../docs/pictures');
const PIN = '4711';
const MIRA = { name: 'Mira Patel', email: 'mira@shop.test', password: 'correct horse' };

const server = await startVendorServer();
process.env.ORVANE_VENDOR_URL = server.url;
const till = await startTill({ window: true });
const { page } = till;

/** Waits for animations to settle, then saves a palette PNG to keep the file small. */
async function screenshot(name: string): Promise<void> {
  await page.waitForTimeout(800);
  const file = join(FOLDER, `${name}.png`);
  await sharp(await page.screenshot())
    .png({ palette: true, quality: 90 })
    .toFile(file);
  console.log(`docs/pictures/${name}.png`);
}

const button = (name: string | RegExp) => page.getByRole('button', { name });
const product = (name: string) =>
  page.getByRole('list', { name: 'Products' }).getByRole('button', { name });

try {
  await mkdir(FOLDER, { recursive: true });
  await till.ask('account:signup', MIRA);
  const shop = await till.ask('account:createBusiness', {
    name: 'Corner Pantry',
    businessType: 'retail',
    country: 'US',
    currency: 'USD',
  });
  await till.ask('account:connect', { shopId: shop.id });
  const owner = await till.ask('setup:owner', {
    ownerPin: PIN,
    currencySymbol: '$',
    taxRate: 8.875,
    seedDemo: true,
  });
  if (!owner.ok) throw new Error(owner.error);

  await page.reload();
  await page.getByText(MIRA.name).waitFor();
  await screenshot('sign-in');

  await page.keyboard.type(PIN);
  for (const name of ['Bananas', 'Free Range Eggs', 'Cold Brew Can', 'Cold Brew Can', 'Avocado']) {
    await product(name).click();
  }
  await page.getByText(/^Welcome back/).waitFor({ state: 'hidden' });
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

  await ringUpSampleTrade(till, owner.session.token);
  await page.evaluate(() => location.assign('#/dashboard'));
  await page.setViewportSize({ width: 1440, height: 1166 });
  await button('Week').click();
  await page.getByText(/^Showing the 10 most recent/).waitFor();
  await page.getByText(/\d+ to send/).waitFor({ state: 'hidden', timeout: 120_000 });
  await page.getByText('Still to pay').waitFor();
  await page.waitForTimeout(1000);
  await screenshot('dashboard');
} finally {
  await till.stop();
  await server.stop();
}
