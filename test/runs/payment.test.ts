// Taking payment in the real window, by keyboard and by touch.
import { afterAll, beforeAll, expect, it } from 'vitest';
import { holdRequests, interceptRequests } from '../intercept';
import { OWNER_PIN } from '../online';
import { PRINTER_SETUP_TIMEOUT_MS, startPrinter, type TestPrinter } from '../printer';
import { placeOf, tapQuickly } from '../quick-taps';
import { scan } from '../scanner';
import { closeShopWindow, openShopWindow, till, token } from '../shop-window';
import { button, dialogsClosed, goTo, page, reloadAsOwner, see } from '../window';

const TEA = '4006381333931';

let printer: TestPrinter;

beforeAll(async () => {
  printer = await startPrinter();
  interceptRequests();
  await openShopWindow('Corner Pantry');
  const settings = { taxRate: 0, currencySymbol: '$', receiptPrinter: printer.name };
  await till.ask('settings:set', settings, token);
  const tea = { name: 'Tea', price: 7.5, barcode: TEA, trackStock: true, stockQty: 9 };
  await till.ask('catalog:saveProduct', tea, token);
  await reloadAsOwner();
}, PRINTER_SETUP_TIMEOUT_MS);

afterAll(async () => {
  await closeShopWindow();
  await printer?.stop();
});

async function lastOrder() {
  const { items } = await till.ask('orders:list', { limit: 1 }, token);
  return till.ask('orders:get', { id: items[0]?.id ?? '' }, token);
}

it('completes a sale by keyboard, prints the bill and reduces the stock', async () => {
  await scan(page, TEA);
  // The button is disabled until the ticket has a line.
  await page.getByText('1 item', { exact: true }).waitFor();
  const cash = page.getByRole('button', { name: 'Cash Drawer', disabled: false });
  // Not by the button: the search box takes the focus a moment after the register appears.
  await page.keyboard.press('Control+Enter');
  await cash.waitFor();
  // A late scan closes the modal and adds to the ticket.
  await scan(page, TEA);
  await page.getByText('2 items', { exact: true }).waitFor();
  await dialogsClosed();
  await page.keyboard.press('Control+Enter');
  await cash.press('Enter');
  // An item scanned now must not become an amount.
  await scan(page, TEA);
  await page.getByText('That was a barcode, not an amount.').waitFor();
  await page.keyboard.type('20');
  await page.getByText('Change to give').waitFor();
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');
  await page.getByText('Change due').locator('..').getByText('$5.00').waitFor();
  const order = await lastOrder();
  expect(order).toMatchObject({ status: 'paid', payments: [{ amount: 20 }] });
  const bill = (await printer.nextPrintout()).text;
  for (const words of [order?.orderNo ?? '', 'Tea', '$15.00']) expect(bill).toContain(words);
  expect(await till.ask('catalog:byBarcode', { code: TEA }, token)).toMatchObject({ stockQty: 7 });

  // A scan on the done stage starts the next sale.
  await scan(page, TEA);
  await page.getByText('1 item', { exact: true }).waitFor();
  await page.getByText('New ticket').waitFor();
});

it.each(['mouse', 'finger'] as const)(
  'opens at once, and takes a payment that a %s taps before the till has answered',
  async (hand) => {
    const place = async (name: string | RegExp) => {
      const control = page.getByRole('button', { name, exact: true }).last();
      // A trial click waits for the entrance animation.
      await control.click({ trial: true });
      return placeOf(control);
    };
    const order = await place(/^Place Order/);
    await button(/^Place Order/).click();
    const cash = await place(/^Cash/);
    await button(/^Cash/).click();
    const keys = [await place('1'), await place('0')];
    // It is disabled until there is an amount.
    const tender = await placeOf(button(/^Tender/));
    const answer = holdRequests();
    await page.keyboard.press('Escape');
    await dialogsClosed();
    // A method that was tapped by mistake can be left meanwhile.
    await button(/^Place Order/).click();
    await button(/^Pay later/).click();
    await button('Back').click();
    await page.keyboard.press('Escape');
    await dialogsClosed();

    for (const spot of [order, cash, ...keys, tender]) await tapQuickly(page, spot, 1, hand);
    expect(await page.getByLabel('Cash received').textContent()).toBe('$10.00');
    await page.getByRole('button', { name: 'Tender', disabled: true }).waitFor();
    // The cash is in the drawer.
    await page.keyboard.press('Escape');
    answer();
    await page.getByText('Change due').locator('..').getByText('$2.50').waitFor();
    expect(await lastOrder()).toMatchObject({ status: 'paid', payments: [{ amount: 10 }] });
    await scan(page, TEA);
    await page.getByText('New ticket').waitFor();
  },
);

it('takes part in cash and the rest on pay later, by touch', async () => {
  // The second tap must not close the modal that the first one opened.
  await button(/^Place Order/).dblclick();
  await button(/^Cash/).click();
  await page.getByRole('button', { name: '5', exact: true }).click();
  // A short code must neither extend the amount nor tender it.
  await Promise.all([...'04252614', 'Enter'].map((key) => page.keyboard.press(key)));
  await page.getByText('That was a barcode, not an amount.').last().waitFor();
  await button(/^Tender/).dblclick();
  await page.getByText('$2.50 still to collect').waitFor();
  await button('Back to the ticket').click();

  await button(/^Place Order/).click();
  await button(/^Pay later/).click();
  // Typed on a form that is then left, so nobody hands it over.
  await page.getByLabel('Paying now').fill('1');
  await button('Back').click();
  await button(/^Pay later/).click();
  await page.getByRole('dialog').getByLabel('Customer name').fill('Ana');
  await button(/^Save bill/).click();
  await page.getByText('Ana owes $2.50').waitFor();
  expect(await lastOrder()).toMatchObject({ status: 'credit', paid: 5, payments: [{ amount: 5 }] });
  // Recorded, because a busy machine may tap only once the cover has gone.
  await page.evaluate(() => {
    const { animate } = Element.prototype;
    Element.prototype.animate = function (frames, ms) {
      if (frames && 'visibility' in frames) document.body.dataset.covered = String(ms);
      return animate.call(this, frames, ms);
    };
  });
  await button('Start the next sale').click();
  await page.getByText('Nothing on this ticket yet').waitFor();
  // A slow double tap must not ring up the product behind the dialog.
  await page.locator('body[data-covered="500"]').waitFor();
});

it('closes a bill that shrank below its card deposit, and says what goes back by card', async () => {
  const save = (unitPrice: number, id?: string) => {
    const lines = [{ name: 'Party room', qty: 1, unitPrice }];
    return till.ask('orders:save', { id, businessType: 'retail', mode: 'retail', lines }, token);
  };
  const { id, orderNo } = await save(500);
  await till.ask('orders:tender', { orderId: id, method: 'card', amount: 300 }, token);
  await save(104.5, id);
  await till.ask('orders:hold', { id }, token);
  await reloadAsOwner();
  await page.getByText(orderNo).first().click();
  await see('Party room');
  await button(/^Place Order/).click();
  await see('Give back $195.50 by card');
  await button('Finish the sale').dblclick();
  await see('Payment complete');
  await see('Give back $195.50 by card');
  expect(await lastOrder()).toMatchObject({ status: 'paid', payments: [{ amount: 300 }] });
  await button('Start the next sale').click();

  await goTo('Receipts');
  await page.getByRole('row', { name: orderNo }).click();
  await page
    .getByRole('listitem')
    .filter({ hasText: 'Given back' })
    .getByText('-$195.50')
    .waitFor();
});

it('gives back a cash deposit only once a manager has typed their PIN', async () => {
  const lines = [{ name: 'Ring', qty: 1, unitPrice: 500 }];
  const cart = { businessType: 'retail', mode: 'retail', lines } as const;
  const { id, orderNo } = await till.ask('orders:save', cart, token);
  await till.ask('orders:tender', { orderId: id, method: 'cash', amount: 300 }, token);
  await till.ask('orders:hold', { id }, token);
  await reloadAsOwner();
  await page.getByText(orderNo).first().click();
  await button('Delete Ring').click();
  await button('Give back $300.00').click();

  const approval = page.getByRole('dialog', { name: 'Manager authorisation' });
  await button('Finish the sale').dblclick();
  await approval.waitFor();
  await page.keyboard.press('Escape');
  await approval.waitFor({ state: 'detached' });
  expect(await lastOrder()).toMatchObject({ status: 'tendering' });

  await button('Finish the sale').click();
  await approval.waitFor();
  await page.keyboard.type(OWNER_PIN);
  await button('Approve').click();
  await see('Payment complete');
  expect(await lastOrder()).toMatchObject({ status: 'paid', total: 0, items: [{ voided: 1 }] });
});
