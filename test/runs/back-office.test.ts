// A manager's work between customers, in the real window. Each write is double-clicked.
import { readFileSync } from 'node:fs';
import { setTimeout } from 'node:timers/promises';
import { DAY_MS } from '@shared/days';
import type { Product } from '@shared/routes/catalog';
import type { Order } from '@shared/routes/orders';
import sharp from 'sharp';
import { afterAll, beforeAll, expect, it, onTestFinished } from 'vitest';
import { getDb } from '../../src/main/database/store';
import { answerLate, failOnce, holdRequests, interceptors, interceptRequests } from '../intercept';
import { startMailServer } from '../mail-server';
import { OWNER_PIN } from '../online';
import { PRINTER_SETUP_TIMEOUT_MS, startPrinter, type TestPrinter } from '../printer';
import { scan } from '../scanner';
import { signIn } from '../shop';
import { closeShopWindow, openShopWindow, till, token } from '../shop-window';
import { button, dialogsClosed, goTo, page, reloadAsOwner, see, unlockAsOwner } from '../window';

const BARCODE = '4006381333931';

/**
 * The tests below share this shop and run in order: later ones count on the stock, orders and
 * debts that earlier ones leave, so one changed quantity can break totals further down.
 */
let printer: TestPrinter;
let tea: Product;

beforeAll(async () => {
  // The interception is set up before the window opens, and the printer runs before its name goes
  // into the settings. The reload at the end lets the window pick up the tax, the printer and the
  // tea.
  interceptRequests();
  printer = await startPrinter();
  await openShopWindow('Corner Pantry');
  await till.ask(
    'settings:set',
    { taxRate: 0, currencySymbol: '$', receiptPrinter: printer.name },
    token,
  );
  // The numbers behind the later sums: 50 in stock, bought at 4 and sold at 10, so each sale earns
  // 6.
  const stock = { trackStock: true, stockQty: 50, cost: 4, dealer: 'Hill Estates' };
  tea = await till.ask(
    'catalog:saveProduct',
    { name: 'Tea', price: 10, barcode: BARCODE, ...stock },
    token,
  );
  await reloadAsOwner();
}, PRINTER_SETUP_TIMEOUT_MS);

afterAll(async () => {
  await closeShopWindow();
  await printer?.stop();
});

const stockOfTea = async () => (await till.ask('catalog:product', { id: tea.id }, token))?.stockQty;

/**
 * Gives method and amount pairs, refunds as negative amounts. Comparing the whole list also
 * catches a payment that a double click made twice.
 */
async function paymentsOn({ id }: Order) {
  const order = await till.ask('orders:get', { id }, token);
  return order?.payments.map(({ method, amount }) => [method, amount]);
}

/**
 * Saves an order of tea at 10 each, still unpaid. What it becomes depends on the next call:
 * tendered, held as a parked ticket, or put on credit.
 */
function saveOrder(qty: number, customerName?: string): Promise<Order> {
  const lines = [{ productId: tea.id, name: 'Tea', qty, unitPrice: 10 }];
  return till.ask(
    'orders:save',
    { businessType: 'retail', mode: 'retail', lines, customerName },
    token,
  );
}

/**
 * Waits for the dialog before typing, since the PIN goes to whatever has the focus.
 */
async function approve(): Promise<void> {
  await page.getByRole('dialog', { name: 'Manager authorisation' }).waitFor();
  await page.keyboard.type(OWNER_PIN);
  await button('Approve').click();
}

it('finds yesterday’s bill, reprints it, e-mails it and refunds half with restock', async () => {
  const mail = await startMailServer();
  onTestFinished(mail.stop);
  await till.ask('mail:save', mail.config, token);
  const bill = await saveOrder(4, 'Priya Raman');
  await till.ask('orders:tender', { orderId: bill.id, method: 'cash', amount: 40 }, token);
  // This has no WHERE and moves every order back a day, so it runs while the bill is the only one.
  // The parked order is saved afterwards and keeps today's date.
  getDb().prepare('UPDATE orders SET created_at = created_at - ?').run(DAY_MS);
  await till.ask('orders:hold', { id: (await saveOrder(1)).id }, token);

  await goTo('Receipts');
  await see('2 receipts on this terminal');
  await page.getByRole('searchbox').fill('priya');
  await see('1 receipt on this terminal');
  await page.getByRole('searchbox').fill('nobody');
  await see('No receipts match “nobody”');
  await page.getByRole('searchbox').fill(`#${bill.orderNo}`);
  await see('1 receipt on this terminal');
  await page.getByRole('row', { name: bill.orderNo }).click();
  await button('Reprint').click();
  expect((await printer.nextPrintout()).text).toContain(bill.orderNo);
  await page.getByPlaceholder('customer@example.com').fill('priya@home.test');
  await button('Send').dblclick();
  await button('Sent').waitFor();
  // The double click on Send must leave exactly one mail in the inbox.
  expect(mail.inbox.map(({ recipients }) => recipients)).toEqual([['priya@home.test']]);

  await button('Refund this receipt').click();
  await see('The bill was paid $40.00 by cash. Pay this refund in cash.');
  const restock = page.getByRole('switch', { name: 'Return the items to stock' });
  // The switch starts on for a full refund, and choosing 50% turns it off. The click below turns
  // it on again, so half the money goes back but the goods return to stock.
  await expect.poll(() => restock.isChecked()).toBe(true);
  await button('50%').click();
  expect(await restock.isChecked()).toBe(false);
  await restock.click();
  await page.getByLabel('Reason').fill('Stale');
  await button('Refund $20.00').dblclick();
  await approve();
  await see(`Refunded $20.00 on ${bill.orderNo}.`);
  expect(await paymentsOn(bill)).toEqual([
    ['cash', 40],
    ['cash', -20],
  ]);
  // Four were sold and all four came back, though half the money was refunded: 50 - 4 + 4 = 50.
  expect(await stockOfTea()).toBe(50);

  await page.getByRole('row', { name: bill.orderNo }).click();
  await see('Last emailed to priya@home.test');
  await button('Refund this receipt').click();
  // Of the 40 paid, 20 has been refunded. Restocking now starts off, so the same goods aren't
  // counted back in twice by default.
  await see('At most $20.00 remains.');
  expect(await restock.isChecked()).toBe(false);
  await button('Cancel').click();
});

it('goes back a page when a void empties the last one', async () => {
  // With the ticket parked in the first test these make 26, one more than a page of 25 holds.
  for (let i = 0; i < 25; i++)
    await till.ask('orders:hold', { id: (await saveOrder(1)).id }, token);
  // The search for the bill number is still in place from the test before and would hide the
  // parked tickets.
  await button('Clear search').click();
  await button('Parked').click();
  await see('26 receipts on this terminal');
  await button('Next').click();
  // The heading counts as a row: 2 means one ticket on the last page, and the 26 at the end means
  // a full page of 25 after going back.
  await expect.poll(() => page.getByRole('row').count()).toBe(2);
  await page.getByRole('row').last().click();
  await button('Void this ticket').click();
  await approve();
  await expect.poll(() => page.getByRole('row').count()).toBe(26);
});

it('collects a pay-later bill in cash and by card, charging the card only once', async () => {
  const bill = await saveOrder(8);
  await till.ask('orders:putOnCredit', { orderId: bill.id, customerName: 'Tom Becker' }, token);
  await till.ask('terminal:saveConfig', { enabled: 1, driver: 'simulator' }, token);
  await goTo('Pay later');
  await button('Collect').click();
  // A scan that a busy computer delivers too slowly to be recognised.
  await page.getByLabel('Amount paying now').fill(BARCODE);
  await page.keyboard.press('Enter');
  await see('That was a barcode, not an amount.');
  await page.getByLabel('Amount paying now').fill('30');
  // The bill is 8 x 10 = 80, so 30 in cash must leave 50 despite the double click. The printout
  // has to show that rest as well.
  await button('Collect $30.00').dblclick();
  await see('1 bill open · $50.00 to collect');
  expect((await printer.nextPrintout()).text).toContain('50.00');

  await button('Collect').click();
  await button('Card').click();
  // One cent more than the 50 still owed is already too much for a card.
  await page.getByLabel('Amount paying now').fill('50.01');
  await see('A card payment cannot be more than what is owed.');
  await button('All of it').click();
  // Makes every insert into payments fail, so the card is charged but the payment can't be written
  // down. A TEMP trigger belongs to one SQLite connection, so this relies on the till writing
  // through the one that getDb returns.
  getDb().exec(
    `CREATE TEMP TRIGGER full_disk BEFORE INSERT ON payments BEGIN SELECT RAISE(ABORT, 'full'); END`,
  );
  await button('Charge $50.00 on the card machine').dblclick();
  await see('Practice only: nobody is charged');
  await see('taken, but not recorded yet');
  // The trigger must go before the retry, or recording would fail again, as would the payments of
  // later tests.
  getDb().exec('DROP TRIGGER full_disk');
  await button('Record again').dblclick();
  await see("Tom Becker's bill is paid in full.");
  await see('Nobody owes the shop anything');
  expect(await paymentsOn(bill)).toEqual([
    ['cash', 30],
    ['card', 50],
  ]);
  // Counts how often a card sale was started. Two double clicks and a failed write must still
  // leave one, because the retry records the payment without charging again.
  const sales = getDb()
    .prepare(`SELECT 1 FROM audit_log WHERE action = 'terminal.sale_started'`)
    .all();
  expect(sales).toHaveLength(1);
});

it('shows what a dealer’s goods did', async () => {
  await goTo('Dealer');
  // The row shows 8 x 10 = 80 in sales and 8 x (10 - 4) = 48 in profit, all from the pay-later
  // bill.
  await page.getByRole('row', { name: /Hill Estates.*\$80\.00 \$48\.00/ }).click();
  await page.getByRole('table', { name: 'Products of Hill Estates' }).getByText('8 sold').waitFor();
});

it('records a scanned product as returned, at what it cost the customer with its tax', async () => {
  await till.ask('settings:set', { taxRate: 10 }, token);
  // Puts the tax back even if the test fails, since the amounts in the later tests are worked out
  // without tax.
  onTestFinished(async () => {
    await till.ask('settings:set', { taxRate: 0 }, token);
  });
  await goTo('Stock');
  await button('Returned items').click();
  await button('Record a return').click();
  // Escape leaves the form but not the dialog.
  await page.keyboard.press('Escape');
  await button('Record a return').click();
  await scan(page, BARCODE);
  await see('$10.00 each · cost $4.00');
  // The quantity is typed without clicking its field, so the scan must have moved the focus there.
  // Two pieces at a cost of 4 make the loss of 8.
  await page.keyboard.type('2');
  expect(await page.getByLabel('Loss to the shop').inputValue()).toBe('8');
  const refund = () => page.getByLabel('Refund given to the customer').inputValue();
  // Two at 10 plus 10% tax make 22.
  await expect.poll(refund).toBe('22');
  const { items } = await till.ask('orders:list', { search: 'Priya Raman' }, token);
  const receiptNo = items[0]?.orderNo ?? '';
  await page.getByLabel('Receipt number').fill(receiptNo);
  // It was sold before there was a tax.
  await expect.poll(refund).toBe('20');
  // One tea with tax is 11, all of it unpaid. There is nothing to give back on such a bill yet, so
  // the suggested refund falls to 0.
  const debt = await saveOrder(1);
  await till.ask('orders:putOnCredit', { orderId: debt.id, customerName: 'Tom Becker' }, token);
  await page.getByLabel('Receipt number').fill(debt.orderNo);
  await see('Collect the $11.00 still owed first, then refund $22.00 under Receipts.');
  expect(await refund()).toBe('0');
  // Pays the debt off, so that the number tried next is the one thing that changes, and later
  // tests find no open bill.
  await till.ask('orders:tender', { orderId: debt.id, method: 'cash', amount: 11 }, token);
  // No receipt matches this number, so the refund goes back to today's price with tax, 22.
  await page.getByLabel('Receipt number').fill('1');
  await see('Not found on that receipt: this is today’s price.');
  expect(await refund()).toBe('22');
  await page.getByLabel('Receipt number').fill('');
  await see('Leave as it is if the customer got the full price back.');
  await page.getByRole('combobox', { name: 'Reason' }).selectOption('Wrong item given');
  await button('Save return').dblclick();
  await see('$22.00 refunded');
  // One return in spite of the double click, and no loss, as these goods go back on the shelf.
  expect(await till.ask('returns:list', null, token)).toMatchObject({ count: 1, loss: 0 });
  // From 50, the pay-later bill took 8 and the small debt 1, and the return brought 2 back: 43.
  // Parked tickets take nothing.
  expect(await stockOfTea()).toBe(43);
  await page.keyboard.press('Escape');

  // Records a second return directly, against the first bill. Of its 40, 20 was refunded in the
  // first test and 5 goes here, so the refund form must offer 15.
  const stale = { productId: tea.id, qty: 1, reason: 'Expired', receiptNo, refund: 5 };
  await till.ask('returns:record', stale, token);
  await goTo('Receipts');
  await see('Transaction history');
  await page.getByRole('searchbox').fill(receiptNo);
  await page.getByRole('row', { name: receiptNo }).click();
  await button('Refund this receipt').click();
  await see('That leaves $15.00.');
  await button('Refund $15.00').waitFor();
  await button('Cancel').click();
});

it('refunds and charges only what is on the screen, on a till that answers late', async () => {
  // Takes the delay away even if the test fails, or it would slow down the tests after it.
  onTestFinished(() => answerLate(0));
  const [first, second, debt] = [await saveOrder(1), await saveOrder(1), await saveOrder(5)];
  for (const { id } of [first, second])
    await till.ask('orders:tender', { orderId: id, method: 'cash', amount: 10 }, token);
  await till.ask('orders:putOnCredit', { orderId: debt.id, customerName: 'Tom Becker' }, token);
  const receipt = ({ orderNo }: Order) => page.getByRole('row', { name: orderNo });
  await goTo('Receipts');
  await page.getByRole('searchbox').fill('');
  await receipt(first).click();
  await button('Refund this receipt').waitFor();
  answerLate(500);
  await button('Refund this receipt').click();
  // Leaves the first receipt while its refund is still being prepared. The late answer must not
  // open the refund form over the second receipt.
  await page.keyboard.press('Escape');
  await receipt(second).click();
  await page.getByRole('dialog', { name: second.orderNo }).waitFor();
  expect(await page.getByRole('dialog', { name: 'Refund a receipt' }).count()).toBe(0);
  await page.keyboard.press('Escape');
  await dialogsClosed();

  await goTo('Pay later');
  await button('Collect').click();
  await button('Card').click();
  await page.getByLabel('Amount paying now').fill('30');
  await button('Charge $30.00 on the card machine').click();
  // The first digit of a correction.
  await page.getByLabel('Amount paying now').fill('2');
  await expect.poll(() => paymentsOn(debt)).toEqual([['card', 30]]);
  await dialogsClosed();
  // Settles the other 20 of the 50, because the last test expects that nobody owes anything once
  // its own bill is paid.
  await till.ask('orders:tender', { orderId: debt.id, method: 'cash', amount: 20 }, token);
});

it('asks for no approval once the person who needed it has signed out', async () => {
  const parked = await saveOrder(1);
  await till.ask('orders:hold', { id: parked.id }, token);
  await goTo('Receipts');
  await page.getByRole('row', { name: parked.orderNo }).click();
  await button('Void this ticket').waitFor();
  // Keeps the void request waiting until the owner has signed out. Its answer would ask for a
  // manager's approval, which must not appear on the locked window; signing in at the end has to
  // work undisturbed.
  const release = holdRequests();
  await button('Void this ticket').click();
  await page.keyboard.press('Escape');
  await dialogsClosed();
  await button(/^Account of/).click();
  await button('Sign out').click();
  release();
  await unlockAsOwner();
});

it('makes an offer that sells at the register', async () => {
  await goTo('Sale');
  await page.getByLabel('Offer name').fill('Tea time');
  await page.getByLabel('Select Tea').check();
  // Saved without a price first, to see the form refuse it and keep what was entered.
  await button('Save offer').click();
  await see('Enter the price.');
  await page.getByLabel('Combo price before tax').fill('25');
  await page.getByLabel('Quantity of Tea').fill('3');
  // Three teas at 10 are 30 at the regular price, against 25 for the offer.
  await see('regular subtotal $30.00');
  await button('Save offer').dblclick();
  await see('1 product · $25.00 before tax');
  expect(await till.ask('offers:list', null, token)).toHaveLength(1);
  // Changes how prices are labelled, not the amount: with a tax rate of 0 the offer stays at 25.
  // The reload lets the window read the new setting.
  await till.ask('settings:set', { taxInclusive: 1 }, token);
  await reloadAsOwner();
  await goTo('Sale');
  await see('1 product · $25.00 with tax');

  await goTo('Register');
  await button('Offers').click();
  await page.getByRole('button', { name: 'Tea time' }).click();
  // The offer must ring up at its own 25, not at 30 for three single teas. This ticket stays open
  // and matters again when the owner signs out further down.
  await page.getByRole('button', { name: 'Place Order $25.00' }).waitFor();
});

it('opens, renames and removes a branch, and moves staff only when asked', async () => {
  await goTo('Branch');
  await page.getByLabel('Branch name').fill('Harbour');
  await button('Create branch').dblclick();
  await button('Rename Harbour').click();
  // The extra spaces must be trimmed and collapsed, since the account below refers to the branch
  // as plain "Old Town".
  await page.getByRole('listitem').getByLabel('Branch name').fill('  Old   Town ');
  await page.keyboard.press('Enter');
  await see('Branch renamed.');
  const [, branch] = await till.ask('branches:list', null, token);

  // This account stores its branch's name instead of the id.
  const ben = await till.ask(
    'staff:create',
    { name: 'Ben', role: 'cashier', pin: '9753', branch: 'Old Town' },
    token,
  );
  // Signs Ben in before his account is edited. The check of this token further down shows that a
  // change of pay doesn't end his session.
  const bensToken = await signIn(till, '9753', ben.id, branch?.id);
  await button('Delete Old Town').click();
  await see('1 staff member still works');

  await goTo('Staff');
  const manageBen = page
    .getByRole('article', { name: 'Ben' })
    .getByRole('button', { name: 'Manage' });
  const branchField = page.getByRole('combobox', { name: 'Branch' });
  await manageBen.click();
  // The field must find the branch by its name and select its id. Otherwise saving the form could
  // move Ben although nobody asked for it.
  await expect.poll(() => branchField.inputValue()).toBe(branch?.id);
  // Meanwhile on another till.
  await till.ask('staff:update', { id: ben.id, patch: { role: 'barista' } }, token);
  // The form was opened while Ben was still a cashier. Saving the new rate must not write that old
  // role back over "barista".
  await page.getByLabel('Hourly base rate').fill('12');
  // Holds the save and makes it fail, with Close clicked in between. The form must survive that
  // click, so the error can be seen and the same changes saved again.
  const answer = holdRequests();
  failOnce('staff:update');
  await button('Save changes').click();
  await button('Close').click();
  answer();
  await see('Could not save this account.');
  await button('Save changes').click();
  await see('$12.00/hr');
  expect((await till.invoke('orders:held', null, bensToken)).ok).toBe(true);
  const staff = await till.ask('staff:list', null, token);
  expect(staff.find(({ id }) => id === ben.id)?.role).toBe('barista');

  await manageBen.click();
  // With Ben moved, nobody works at the branch any more and the deletion that was refused above
  // goes through.
  await branchField.selectOption('primary');
  await button('Save changes').click();
  await goTo('Branch');
  await button('Delete Old Town').click();
  await button('Delete branch').click();
  await see('Your branches (1)');
});

/**
 * The same colour has to give the same bytes each time, as the stored file is compared with a
 * fresh picture below.
 */
const picture = (background: string): Promise<Buffer> =>
  sharp({ create: { width: 64, height: 64, channels: 3, background } })
    .png()
    .toBuffer();

/** Drops a picture on the frame. It is stored when the returned function is called. */
async function dropPhoto(colour = 'teal'): Promise<() => void> {
  const { promise: stored, resolve: store } = Promise.withResolvers<void>();
  // Holds back the upload until the caller releases it. The entry serves one request, so each drop
  // sets its own.
  interceptors.set('media:save', (send) => stored.then(send));
  // A DataTransfer has to be created inside the page, so the picture travels there as a plain
  // array of numbers.
  const dataTransfer = await page.evaluateHandle(
    (bytes) => {
      const transfer = new DataTransfer();
      transfer.items.add(new File([new Uint8Array(bytes)], 'sam.png', { type: 'image/png' }));
      return transfer;
    },
    [...(await picture(colour))],
  );
  await page.getByRole('button', { name: 'Add photo' }).dispatchEvent('drop', { dataTransfer });
  // The entry disappears once the window has sent the upload. Waiting for that keeps a second drop
  // from replacing an entry that is still in use.
  await expect.poll(() => interceptors.has('media:save')).toBe(false);
  return store;
}

it('adds a cashier with a photo and a PIN, who then signs in', async () => {
  await goTo('Staff');
  await button('Register staff member').click();
  await page.getByLabel('Full legal name').fill('Sam Silva');
  await page.getByLabel('Age group (optional)').selectOption('18-24');
  // React misses the submit event of a nested form, so Enter there would submit to the browser.
  expect(await page.locator('form form').count()).toBe(0);
  // Two drops with both uploads held: red first, then teal. The account must end up with the later
  // picture.
  const storeWrongPhoto = await dropPhoto('red');
  const storePhoto = await dropPhoto();
  const create = button('Create staff & authorise PIN');
  for (const digit of '2468') await button(digit).click();
  await see('Confirm the PIN');
  // A wrong confirmation asks for the confirmation again, not for the whole PIN: typing 2468 once
  // more is enough to enable the button.
  for (const digit of '2469') await button(digit).click();
  await see('Those PINs do not match.');
  expect(await create.isDisabled()).toBe(true);
  await page.keyboard.type('2468');
  // Clicked while both uploads are still held, so creating the account has to wait for the
  // picture. The double click must still add a single Sam, which is why findSam returns every
  // match.
  await create.dblclick();
  storeWrongPhoto();
  storePhoto();
  await see('Sam Silva can now sign in.');
  const findSam = async () =>
    (await till.ask('staff:list', null, token)).filter(({ name }) => name === 'Sam Silva');
  const added = await findSam();
  expect(added).toMatchObject([{ role: 'cashier', ageGroup: '18-24', photo: expect.any(String) }]);
  expect(readFileSync(added[0]?.photo ?? '')).toEqual(await picture('teal'));

  await page.getByRole('button', { name: /^Account of/ }).click();
  // The owner's own photo is still uploading when Sam signs in on the same window. It must not end
  // up on Sam's account.
  const storeOwnersPhoto = await dropPhoto();
  await button('Sign out').click();
  // The ticket left over from the offer test is still open, so signing out asks first.
  await page
    .getByRole('dialog', { name: 'unsaved ticket' })
    .getByText('Sign out', { exact: true })
    .click();
  await page.getByRole('button', { name: 'Sam Silva' }).click();
  await page.keyboard.type('2468');
  await page.getByRole('button', { name: /^Account of Sam/ }).waitFor();
  await button('Offers').waitFor();
  // The owner left from the Staff page, which must not load for the cashier on the way.
  expect(await page.getByText('needs manager permission').count()).toBe(0);
  storeOwnersPhoto();
  // A photo saved to the wrong account would show nothing on the screen to wait for, so a fixed
  // half second gives it time to happen.
  await setTimeout(500);
  expect((await findSam())[0]?.photo).toBe(added[0]?.photo);
});

it('notices that another till has collected a debt, before and after the card is charged', async () => {
  const { id: orderId } = await saveOrder(8);
  await till.ask('orders:putOnCredit', { orderId, customerName: 'Mia Lund' }, token);
  // With the card machine switched off, the cashier confirms the payment by hand. That leaves a
  // gap between charging and recording in which another till can step in.
  await till.ask('terminal:saveConfig', { enabled: 0 }, token);
  const collectElsewhere = (amount: number) =>
    till.ask('orders:tender', { orderId, method: 'cash', amount }, token);
  await goTo('Pay later');
  await button('Refresh').click();
  await button('Collect').click();
  await button('Card').click();
  // The dialog was opened with 80 owed. Paying 30 elsewhere leaves 50, so charging 80 must be
  // refused before any card is used.
  await collectElsewhere(30);
  await button('Charge $80.00 on the card machine').click();
  await see('Less is owed on this bill now.');
  await button('Cancel').click();

  await button('Collect').click();
  await button('Card').click();
  await button('Charge $50.00 on the card machine').click();
  await button('Payment received').waitFor();
  // This time the other till comes in after the card was charged. Of the 50 owed, 20 is now paid
  // in cash, so the card took 20 too much and that has to be given back.
  await collectElsewhere(20);
  await button('Payment received').click();
  await see('Give back $20.00 by cash');
  await button('It was given back').click();
  await see('Nobody owes the shop anything');
});
