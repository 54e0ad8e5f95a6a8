// The register in the real window: what a cashier with a queue can't afford to lose.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type { VendorServer } from '../tools/vendor-server/index.mjs';
import { ASHA, OWNER_PIN, openBusiness, startVendor } from './online';
import { startTill, type TestTill } from './till';

const TEA = '4006381333931';

let server: VendorServer;
let till: TestTill;
let token: string;
let page: Page;

// The order matters: signing up and opening the business yield the token that the catalogue calls
// need, and the goods are saved before the reload so that the window comes up with them. Waiting
// for the Bread tile keeps the first test from starting on a half-loaded register.
beforeAll(async () => {
  server = await startVendor();
  till = await startTill({ window: true });
  await till.ask('account:signup', ASHA);
  ({ token } = await openBusiness(till, 'Corner Pantry'));
  // Honey is tracked with a stock of 0, for the test of a sold-out tile. Tea and Honey carry
  // barcodes for the scans, while Bread has none and is reached by its tile.
  const goods = [
    { name: 'Green tea', price: 7.5, barcode: TEA, trackStock: false },
    { name: 'Bread', price: 2, trackStock: false },
    { name: 'Honey', price: 9, barcode: '12345', trackStock: true, stockQty: 0 },
  ];
  for (const product of goods) await till.ask('catalog:saveProduct', product, token);
  ({ page } = till);
  await page.reload();
  await page.getByText(ASHA.name).waitFor();
  await page.keyboard.type(OWNER_PIN);
  await tile('Bread').waitFor();
});

afterAll(async () => {
  await till?.stop();
  await server?.stop();
});

const button = (name: string | RegExp) => page.getByRole('button', { name });
/**
 * Looks inside the product list alone, so a button elsewhere with the same product name doesn't
 * match.
 */
const tile = (name: string) =>
  page.getByRole('list', { name: 'Products' }).getByRole('button', { name });
const search = () => page.getByRole('textbox', { name: 'Search or scan a barcode…' });
/**
 * Reads the ticket as one string a line, quantity first: twenty loaves give "20 Bread". The name
 * comes from the label of the quantity field.
 */
const ticket = () =>
  page
    .getByTitle('Type a quantity')
    .evaluateAll((fields: HTMLInputElement[]) =>
      fields.map((field) => `${field.value} ${field.ariaLabel?.replace('Quantity of ', '')}`),
    );
/** A busy computer may take its time. */
const SOON = { timeout: 15_000 };
/**
 * Polls until the whole ticket equals these lines in this order, so an extra line fails too.
 * Without arguments it waits for an empty ticket.
 */
const holds = (...lines: string[]) => expect.poll(ticket, SOON).toEqual(lines);

// All tests share one window, so a ticket left by the test before is cleared here. The early
// return is needed because the ticket is already empty before the first test.
beforeEach(async () => {
  if ((await ticket()).length === 0) return;
  await button('Ticket actions').click();
  await button('Clear the ticket').click();
  await holds();
});

/** All keys at once, faster than any scanner. */
const scan = (code: string) =>
  Promise.all([...code, 'Enter'].map((key) => page.keyboard.press(key)));

test('every tap counts, at the very edge of a tile too', async () => {
  // Once it stands still: its edge is where the taps go.
  await tile('Bread').click({ trial: true });
  const box = await tile('Bread').boundingBox();
  if (!box) throw new Error('The tile is not on the screen.');
  // One pixel in from the left and one up from the bottom. The clicks go to raw coordinates, so
  // Playwright doesn't wait for the tile between them, and all 20 must be counted.
  for (let i = 0; i < 20; i++) await page.mouse.click(box.x + 1, box.y + box.height - 1);
  await tile('Honey').click();
  await page.getByText('Honey is out of stock.').waitFor();
  await holds('20 Bread');
});

// Honey has no stock, yet its scan is expected to add a line, unlike the tap on its tile in the
// test above. The unknown code comes just before it, so leftovers of that code must not spoil the
// next scan.
test('a scan lands once, wherever the focus was and whatever stood in the search box', async () => {
  await scan(TEA);
  await scan('no such code');
  await page.getByText('Check the code, or add the product from the Stock screen.').waitFor();
  await scan('12345');
  await holds('1 Green tea', '1 Honey');

  // Pressing a key on the button also puts the focus there, so the Enter that ends the next scan
  // could press it instead of adding tea.
  await button('Member').press('Escape');
  await scan(TEA);
  await holds('2 Green tea', '1 Honey');

  // A scanner that sends no Enter.
  await page.keyboard.type(TEA);
  await holds('3 Green tea', '1 Honey');
  expect(await search().inputValue()).toBe('');
});

test('Enter takes the only match of this very text, not what an older one had found', async () => {
  await search().fill('bread');
  // Once the tea tile is gone, the results for "bread" are on the screen. The next text is then
  // followed by Enter at once, while those older results may still show; taking them would add
  // Bread.
  await expect.poll(() => tile('Green tea').count(), SOON).toBe(0);
  await search().fill('tea');
  await search().press('Enter');
  await holds('1 Green tea');
});

test('keys belong to the field and to the dialog that they are typed in', async () => {
  await tile('Bread').click();
  const qty = page.getByLabel('Quantity of Bread');
  await qty.click();
  // The comma is a decimal separator here: "2,5" must become 2.5, not 25.
  await page.keyboard.type('2,5');
  await page.keyboard.press('Enter');
  await holds('2.5 Bread');

  await button('Custom price').click();
  // Keys typed before the dialog takes the focus would land elsewhere. The empty search box
  // checked below shows that the 4 didn't leak into it.
  await page.locator('[data-autofocus]:focus').waitFor();
  await page.keyboard.type('4');
  await page.keyboard.press('Enter');
  await holds('2.5 Bread', '1 Custom item');
  expect(await search().inputValue()).toBe('');

  await button('Ticket actions').click();
  await button('Apply a discount').click();
  await page.locator('[data-autofocus]:focus').waitFor();
  await page.keyboard.type('10');
  await page.keyboard.press('Enter');
  await page.getByText('Discount applied.').waitFor();
  // The focus is back on "Ticket actions" by then: the same Enter must not press it.
  await expect.poll(() => page.getByRole('dialog').count(), SOON).toBe(0);
});

test('a parked ticket comes back, unless another screen was faster', async () => {
  const parked = page.getByRole('region', { name: 'Parked tickets' });
  for (const name of ['Bread', 'Green tea']) {
    await tile(name).click();
    await button('Ticket actions').click();
    await button('Park this ticket').click();
    await holds();
  }
  // The newest ticket comes first, so tea, parked last, leads the list.
  const [tea, bread] = await till.ask('orders:held', null, token);
  // Voided past the window, as another screen would do it: the parked list here still offers the
  // ticket when it is clicked.
  await till.ask('orders:void', { id: tea?.id ?? '', reason: 'Left' }, token);
  await parked.getByRole('button', { name: tea?.orderNo }).click();
  await page.getByText('Could not continue this order.').waitFor();
  await expect.poll(() => parked.getByRole('listitem').count(), SOON).toBe(1);
  // The failed attempt must drop the dead entry from the list and leave the register empty.
  await holds();

  await parked.getByRole('button', { name: bread?.orderNo }).click();
  await holds('1 Bread');
  await parked.waitFor({ state: 'detached' });
});

test('whoever signs in next finds an empty register', async () => {
  await tile('Bread').click();
  await button(/Account of/).click();
  await button('Lock terminal').click();
  // Locking with a line on the ticket warns first. Signing out from there must discard the Bread,
  // even though the same owner comes back.
  await page.getByText('There is 1 line on the register').waitFor();
  await button('Sign out').last().click();
  await page.getByText(ASHA.name).waitFor();
  await page.keyboard.type(OWNER_PIN);
  await page.getByText('Nothing on this ticket yet').waitFor();
});
