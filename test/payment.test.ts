// A queue at the counter: money is taken through the real window, by keyboard and by touch.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { VendorServer } from '../tools/vendor-server/index.mjs';
import { ASHA, OWNER_PIN, openBusiness, startVendor } from './online';
import { startTill, type TestTill } from './till';

const TEA = '4006381333931';

/**
 * Set once and shared: the tests run in order on one window, and the second continues the ticket
 * that the first leaves open.
 */
let server: VendorServer;
let till: TestTill;
let token: string;
let page: Page;

beforeAll(async () => {
  server = await startVendor();
  till = await startTill({ window: true });
  await till.ask('account:signup', ASHA);
  ({ token } = await openBusiness(till, 'Corner Pantry'));
  // Without tax, a tea costs exactly $7.50, on which all amounts below rest.
  await till.ask('settings:set', { taxRate: 0, currencySymbol: '$' }, token);
  await till.ask('catalog:saveProduct', { name: 'Tea', price: 7.5, barcode: TEA }, token);
  ({ page } = till);
  // The business, settings and product were made through routes, behind the window's back.
  // Reloading makes it start again with them.
  await page.reload();
  // Either element shows that the sign-in screen is up. Keys typed sooner would be lost.
  await page
    .getByRole('button', { name: 'Use the PIN pad' })
    .or(page.getByText(ASHA.name))
    .waitFor();
  await page.keyboard.type(OWNER_PIN);
  await button('Place Order').waitFor();
});

afterAll(async () => {
  // If the setup failed, either may be undefined.
  await till?.stop();
  await server?.stop();
});

/**
 * Matches part of a name, ignoring case. Use `exact` for short names such as "5".
 */
const button = (name: string) => page.getByRole('button', { name });

/** A scanner types the code and presses Enter, wherever the focus is. */
async function scan(): Promise<void> {
  await page.keyboard.type(TEA);
  await page.keyboard.press('Enter');
}

async function lastOrder() {
  // Relies on the list starting with the newest order.
  const { items } = await till.ask('orders:list', { limit: 1 }, token);
  return till.ask('orders:get', { id: items[0]?.id ?? '' }, token);
}

test('by keyboard alone, and the next customer’s goods are scanned over the change', async () => {
  await scan();
  await button('Place Order').press('Enter');
  // Finds the button only if Cash is already chosen, so this also checks the default.
  await page.getByRole('button', { name: 'Cash', pressed: true }).press('Enter');
  // An item scanned now must not become an amount.
  await scan();
  await page.getByText('That was a barcode, not an amount.').waitFor();
  await page.keyboard.type('20');
  await page.getByText('Change to give').waitFor();
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');
  await page.getByText('Change due').locator('..').getByText('$12.50').waitFor();
  // The payment records the 20 handed over, not the 7.50 due; the change is 12.50.
  expect(await lastOrder()).toMatchObject({ status: 'paid', payments: [{ amount: 20 }] });

  // Scanned while the change is still showing, this tea must open a new ticket. The next test pays
  // for it.
  await scan();
  await page.getByText('1 item', { exact: true }).waitFor();
  await page.getByText('New ticket').waitFor();
});

test('by touch alone: a part in cash, the rest on pay later', async () => {
  await button('Place Order').click();
  await button('Cash').click();
  await page.getByRole('button', { name: '5', exact: true }).click();
  // A double tap must take the money once. A second 5 would leave nothing of the 7.50 to collect,
  // instead of 2.50.
  await button('Tender').dblclick();
  await page.getByText('$2.50 still to collect').waitFor();
  await button('Back to the ticket').click();

  await button('Place Order').click();
  await button('Pay later').click();
  await page.getByRole('dialog').getByLabel('Customer name').fill('Ana');
  await button('Save bill').click();
  await page.getByText('Ana owes $2.50').waitFor();
  // `toMatchObject` compares the array's length too, so this proves that paying later added no
  // payment.
  expect(await lastOrder()).toMatchObject({ status: 'credit', paid: 5, payments: [{ amount: 5 }] });
  await button('Start the next sale').click();
  await page.getByText('Nothing on this ticket yet').waitFor();
});
