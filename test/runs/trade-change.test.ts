// A till that changes its trade during the day, in the real window and on a slow computer.
import { afterAll, beforeAll, expect, it } from 'vitest';
import { answerLate, interceptRequests } from '../intercept';
import { closeShopWindow, openShopWindow, till, token } from '../shop-window';
import { button, goTo, inDialog, page, payCash, reloadAsOwner, see, space, tile } from '../window';

beforeAll(async () => {
  interceptRequests();
  await openShopWindow('Harbour House', 'restaurant');
  // Without tax and with 10% service, one postcard costs 10 at a counter and 11 at a table, so the
  // total on a button tells which kind of ticket it belongs to.
  await till.ask('settings:set', { taxRate: 0, serviceCharge: 10, currencySymbol: '$' }, token);
  await till.ask('catalog:saveProduct', { name: 'Postcard', price: 10, trackStock: false }, token);
  for (const code of ['T1', 'T2']) await till.ask('tables:save', { code }, token);
  await reloadAsOwner();
  // Comes last, so that the set-up above is done before answers are slowed down.
  answerLate(150);
});
afterAll(closeShopWindow);

async function serve(code: string): Promise<void> {
  await goTo('Tables');
  await space(code).getByRole('button', { name: 'Seat guests' }).click();
  await inDialog('Seat guests and open the bill').click();
  await page.getByRole('heading', { name: code }).waitFor();
  await tile('Postcard').click();
  // The total of 11 shows that the postcard has reached the ticket. Parking it or leaving the page
  // sooner could miss the item.
  await button(/^Place Order.*11/).waitFor();
}

async function switchTo(trade: RegExp): Promise<void> {
  await goTo('Settings');
  await button(trade).click();
  await button('Switch mode').click();
  await see(/^Now running as/);
  await goTo('Register');
}

const parked = (text: RegExp) =>
  page.getByRole('region', { name: 'Parked tickets' }).getByRole('button', { name: text });

// The hotel test below needs the state this one leaves: T1 paid for, but not yet cleared.
it("sells at a shop's counter after a table, and frees a table whose parked bill is paid there", async () => {
  await serve('T1');
  await button('Ticket actions').click();
  await inDialog('Park this ticket').click();
  await serve('T2');
  await switchTo(/^Retail store/);

  // The next customer doesn't buy on the table's ticket, nor pays for its service.
  await tile('Postcard').click();
  // If the postcard had joined T2's open ticket, the total would be 2 × 10 plus 10% = 22, and this
  // button would not match.
  await button(/^Place Order.*10/).click();
  await payCash('10');
  await page.keyboard.press('Escape');

  // Playwright refuses to click when several elements match, so just one parked ticket may show
  // 11.
  await parked(/11/).click();
  await button(/^Place Order.*11/).click();
  await payCash('11');
  await page.keyboard.press('Escape');
  const statuses = async () =>
    (await till.ask('tables:list', null, token)).map(({ status }) => status);
  // T1 is paid and waits to be cleared, while T2 stays occupied because its bill is still open.
  await expect.poll(statuses).toEqual(['needs_bussing', 'occupied']);
});

it("shows a clinic's prescription at its pharmacy's counter", async () => {
  const bill = { businessType: 'clinic', mode: 'retail', status: 'held' } as const;
  const lines = [{ name: 'Consultation', qty: 1, unitPrice: 30 }];
  await till.ask('orders:save', { ...bill, lines, note: 'Amoxicillin 500 mg, 3 × 7 days' }, token);
  await switchTo(/^Pharmacy/);
  // One consultation at 30, without the restaurant's service charge: a total of 33 would not
  // match.
  await parked(/30/).click();
  await page.getByRole('region', { name: 'Note' }).getByText('Amoxicillin').waitFor();
});

it("lets a hotel's reception clear a table that its restaurant has left dirty", async () => {
  await switchTo(/^Hotel/);
  await goTo('Rooms');
  await space('T1').getByRole('button', { name: 'Mark clean & open' }).click();
  const status = async () => (await till.ask('tables:list', null, token))[0]?.status;
  await expect.poll(status).toBe('available');
});
