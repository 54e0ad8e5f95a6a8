// A customer's order on the practice website, from the form to the till.
import { chromium } from 'playwright-core';
import { expect, it, onTestFinished, vi } from 'vitest';
import { findBrowser } from '../../../../src/main/platform/find-browser';
import { ASHA, openBusiness, startOnlineTill } from '../../../../test/online';

// The order goes in through the practice page's form, passes through the server and must come out
// of the till's `orders:held` with its price and deposit intact, cents included.
it("takes cents, and brings a restaurant's order as a take-away without service charge", async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  const { server, till } = await startOnlineTill();
  // Chromium refuses to start with its sandbox when run as root. Where `getuid` doesn't exist, as
  // on Windows, the comparison is still true and the sandbox stays on.
  const chromiumSandbox = process.getuid?.() !== 0;
  const browser = await chromium.launch({ executablePath: findBrowser(), chromiumSandbox });
  // Registered before the first sign-up and page steps, so a failure in any of them still closes
  // the browser, till and server.
  onTestFinished(async () => {
    await browser.close();
    await till.stop();
    await server.stop();
  });
  await till.ask('account:signup', ASHA);
  const { token } = await openBusiness(till, 'Corner Café', 'restaurant');
  const { secret } = await till.ask('settings:createApiSecret', null, token);

  const page = await browser.newPage();
  await page.goto(`${server.url}/website`);
  const fields = { 'Secret key': secret, Customer: 'Kim', Price: '12.50', 'Deposit paid': '2.25' };
  for (const [label, value] of Object.entries(fields)) {
    await page.getByLabel(label).fill(value ?? '');
  }
  await page.getByLabel('Number plate').fill('ABC 123');
  await page.getByRole('button', { name: 'Place the order' }).click();
  await page.getByText('is on its way to the tills').waitFor();

  // Syncs before reading, so each poll gives the till another chance to fetch the order.
  const held = async () => {
    await till.ask('live:sync', null, token);
    return till.ask('orders:held', null, token);
  };
  await expect.poll(held).toMatchObject([{ mode: 'takeaway', subtotal: 12.5, paid: 2.25 }]);
});
