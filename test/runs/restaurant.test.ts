// A table's evening in the real window, as the waitress, the chef and the cashier work it.
import { afterAll, beforeAll, expect, it } from 'vitest';
import { holdRequests, interceptRequests } from '../intercept';
import { placeOf, tapQuickly } from '../quick-taps';
import { closeShopWindow, openShopWindow, server, till, token } from '../shop-window';
import { button, field, goTo, inDialog, page, payCash, see, signInAs, tile } from '../window';

const STAFF = {
  Lena: { name: 'Lena', role: 'waitress', pin: '5555' },
  Kofi: { name: 'Kofi', role: 'chef', pin: '4444' },
  Sam: { name: 'Sam', role: 'cashier', pin: '2222' },
} as const;

beforeAll(async () => {
  interceptRequests();
  await openShopWindow('Harbour Café', 'restaurant');
  await till.ask('setup:seed', { businessType: 'restaurant' }, token);
  await till.ask('settings:set', { taxRate: 10, serviceCharge: 10, currencySymbol: '$' }, token);
  for (const member of Object.values(STAFF)) await till.ask('staff:create', member, token);
  // Records the chime's notes on the page, where the test can wait for them.
  await page.addInitScript(() => {
    const { start } = OscillatorNode.prototype;
    OscillatorNode.prototype.start = function (when) {
      document.body.dataset.heard = `${document.body.dataset.heard ?? ''} ${this.frequency.value}`;
      start.call(this, when);
    };
  });
  await page.reload();
});

afterAll(closeShopWindow);

const line = (name: string) => page.getByRole('list', { name: 'Lines' }).getByText(name);
const seat = (name: RegExp) =>
  page.getByRole('group', { name: 'Seats' }).getByRole('button', { name });
const hear = (notes: string) => page.locator(`body[data-heard$="${notes}"]`).waitFor();
const queue = () => till.ask('kitchen:list', null, token);

it('seats four, orders with modifiers and seats, and sends once', async () => {
  await signInAs(STAFF.Lena);
  await button('Seat guests').click();
  await page
    .getByRole('listitem', { name: 'T01' })
    .getByRole('button', { name: 'Seat guests' })
    .click();
  await inDialog('4').click();
  await inDialog('Seat guests and open the bill').click();

  await seat(/^1/).click();
  await tile(/^Latte/).dblclick();
  await inDialog(/^Oat Milk/).click();
  await page.getByLabel('Note for the line').fill('Extra hot');
  await inDialog('Add to order · $4.60').dblclick();
  await seat(/^Shared/).click();
  await tile(/Avocado Toast/).click();
  await tile(/Quinoa Salad/).click();
  await line('Quinoa Salad').click();
  await inDialog('2').click();
  await inDialog('Save').click();
  await button(/^Place Order/).click();
  await see('The kitchen does not have this order yet.');
  await button('Send to kitchen').dblclick();
  await see(/^Ticket .* sent\.$/);
  expect((await till.ask('orders:list', null, token)).total).toBe(1);
});

it('lets the chef hear the order, start it and send a dish back', async () => {
  await signInAs(STAFF.Kofi);
  await see(/^Order waiting for the kitchen/);
  await hear('659 880');
  await see('Extra hot');
  await button('Accept & start cooking').dblclick();
  await see('Lena - Preparing');
  await button('Send back').click();
  await page.getByLabel('Quinoa Salad').check();
  await inDialog('Send back').click();
  await see('Waiting for service to change the order.');
});

it('tells the waitress, who changes the order and serves it', async () => {
  await signInAs(STAFF.Lena);
  await see(/^Order sent back by the kitchen/);
  await hear('523 392');
  await goTo('Kitchen & service');
  await button('Change order and resend').click();
  await button('Send to kitchen').click();
  await see('Not available now: Quinoa Salad. Remove it before sending.');
  await line('Quinoa Salad').click();
  await inDialog('Remove line').click();
  await button('Send to kitchen').click();
  await expect.poll(queue).toMatchObject([{ state: 'queued' }]);

  // The kitchen's steps raise the order's revision, which must not block her next change.
  const orderId = (await queue())[0]?.orderId ?? '';
  await till.ask('kitchen:state', { orderId, state: 'preparing' }, token);
  await seat(/^2/).click();
  await tile(/Acai Bowl/).click();
  await button('Send to kitchen').click();
  await expect.poll(queue).toMatchObject([{ state: 'queued' }]);
  for (const state of ['preparing', 'ready'] as const) {
    await till.ask('kitchen:state', { orderId, state }, token);
  }
  await see(/is ready to collect\.$/);
  await button('Split bill').click();
  await see('Send the served order to the counter from Kitchen & service.');
  await goTo('Register');
  await button(/^Place Order/).click();
  await button('Collected & served').click();
  await button('Send bill to counter').click();
  await see('No orders in progress');
});

it('splits the bill by seat, takes cash with a tip, and frees the table', async () => {
  await signInAs(STAFF.Sam);
  await goTo('Kitchen & service');
  // 14.10, plus 10% tax and 10% service.
  await button('Open bill - $16.92').click();
  await page.getByRole('complementary', { name: 'Ticket' }).getByText('$16.92').first().waitFor();
  const answer = holdRequests();
  await button('Split bill').click();
  await inDialog(/Seat 1.*\$7\.26/).click();
  await inDialog(/^20%/).click();
  answer();
  await payCash('10');
  await see('$1.29');
  await page.keyboard.press('Escape');
  await inDialog(/Seat 2.*\$8\.25/).click();
  await payCash('8.25');
  await page.keyboard.press('Escape');
  await see('The $1.41 outstanding is the service charge.');
  await inDialog('Charge the remaining $1.41').click();
  await payCash('5');
  await see(/^Table settled/);
  await see('$3.59');
  await page.keyboard.press('Escape');
  await see('No table selected');

  expect((await till.ask('orders:list', null, token)).items).toMatchObject([
    { status: 'paid', serviceCharge: 1.41, tip: 1.45, total: 18.37, paid: 18.37 },
  ]);
  const table = async () =>
    (await till.ask('tables:list', null, token)).find(({ code }) => code === 'T01');
  await expect.poll(table).toMatchObject({ status: 'needs_bussing', session: null });
});

it("asks for a drink's options when the billing panel's search finds it", async () => {
  await button('Shift panel').click();
  await page.getByPlaceholder('Search name').fill('Latte');
  await page.getByRole('list', { name: 'Suggestions' }).getByRole('button').first().click();
  await inDialog(/^Add to order/).click();
  await see('1 item');
  await button('Normal panel').click();
});

it('gives a drink with options a seat and a discount', async () => {
  await line('Latte').click();
  await inDialog('1').click();
  await page.getByLabel('Line discount').fill('1.5');
  await inDialog('Add to order · $3.40').click();
  await see('Seat 1');
  const ticket = () => till.ask('orders:draft', null, token);
  await expect.poll(ticket).toMatchObject({ lines: [{ seat: 1, discount: 1.5 }] });
  // A new seat leaves the button under the finger.
  await tapQuickly(page, await placeOf(button('Add a seat')), 3);
  await seat(/^4/).waitFor();
});

it('keeps what the guest has chosen when the product has lost those options', async () => {
  await line('Latte').click();
  await inDialog(/^Oat Milk/).click();
  await inDialog('Add to order · $4.20').click();
  const { items } = await till.ask('catalog:products', { search: 'Latte' }, token);
  for (const { id, name, price } of items) {
    await till.ask('catalog:saveProduct', { id, name, price, modifierGroupIds: ['gone'] }, token);
  }
  await line('Latte').click();
  await inDialog('Add to order · $4.20').waitFor();
  await inDialog(/^Oat Milk/).click();
  await inDialog('Add to order · $3.40').click();
});

it('closes a split bill whose shares cover it once a dish is taken off', async () => {
  const save = (qty: number, id?: string) => {
    const lines = [{ name: 'Paella', qty, unitPrice: 20, seat: 1 }];
    return till.ask(
      'orders:save',
      { id, businessType: 'restaurant', mode: 'dine_in', lines },
      token,
    );
  };
  const { id, orderNo } = await save(3);
  const share = { method: 'card', amount: 30, seat: 1, meta: { share: 'Seat 1' } };
  await till.ask('orders:tender', { orderId: id, ...share }, token);
  await save(1, id);
  await till.ask('orders:hold', { id }, token);
  await page.reload();
  await signInAs(STAFF.Sam);
  await page.getByText(orderNo).first().click();
  await line('Paella').waitFor();
  await button('Split bill').click();
  await see('Fully settled');
  await inDialog('Finish the sale').click();
  await see('Give back $6.00 by card');
  await inDialog('Finish the sale').click();
  await see('Payment complete');
  await see('Give back $6.00 by card');
  await inDialog('Start the next sale').click();
  await see('Nothing on this ticket yet');
  expect(await till.ask('orders:get', { id }, token)).toMatchObject({ status: 'paid', total: 24 });
});

it('charges no share that another till has taken, and no total that it has changed', async () => {
  const save = (id?: string) => {
    const lines = [1, 2].map((seat) => ({ name: 'Tapas', qty: 1, unitPrice: 10, seat }));
    const soup = { name: 'Soup', qty: 1, unitPrice: 5 };
    const bill = { id, businessType: 'restaurant', mode: 'dine_in' } as const;
    return till.ask('orders:save', { ...bill, lines: id ? [...lines, soup] : lines }, token);
  };
  const { id, orderNo } = await save();
  await till.ask('orders:hold', { id }, token);
  await page.reload();
  await signInAs(STAFF.Sam);
  await page.getByText(orderNo).first().click();
  await line('Tapas').first().waitFor();
  await button('Split bill').click();
  const share = inDialog(/^1\s*Pending\s*Seat 1/);
  await share.waitFor();
  const payment = { orderId: id, method: 'card', amount: 11, meta: { share: 'Seat 1' } };
  await till.ask('orders:tender', payment, token);
  await share.click();
  await see('This bill has just changed.');
  await inDialog(/Paid\s*Seat 1/).waitFor();
  await inDialog('Close').click();

  await save(id);
  await button(/^Place Order/).click();
  await see(/was changed on another screen\.$/);
  await see('$19.00 due');
  await payCash('20');
  await see('$1.00');
  await inDialog('Start the next sale').click();
});

it('shows most of a ticket, and a dozen products beside it, on a small screen', async () => {
  const [table] = (await till.ask('tables:list', null, token)).filter(({ session }) => !session);
  const cover = await till.ask('tables:seat', { tableId: table?.id ?? '', guests: 4 }, token);
  const bill = { businessType: 'restaurant', mode: 'dine_in' } as const;
  const dishes = [
    'Latte',
    'Cheesecake with salted caramel and pecans',
    'Soup',
    'Bread',
    'Tea',
    'Pie',
  ];
  const lines = dishes.map((name) => ({ name, qty: 1, unitPrice: 5, seat: 1, notes: '' }));
  for (const order of [{ lines }, { lines, tableSessionId: cover.id }]) {
    const { id } = await till.ask('orders:save', { ...bill, ...order }, token);
    await till.ask('orders:hold', { id }, token);
  }
  await page.reload();
  await signInAs(STAFF.Sam);
  const parked = page.getByRole('region', { name: 'Parked tickets' }).getByRole('listitem');
  await parked.first().getByRole('button').click();
  await line('Pie').waitFor();

  /** Counts the items that can be seen whole. */
  const countShown = (list: string) =>
    page.getByRole('list', { name: list, exact: true }).evaluate((list) => {
      const frame = list.parentElement?.getBoundingClientRect();
      return [...list.children]
        .map((item) => item.getBoundingClientRect())
        .filter(({ top, bottom }) => frame && top >= frame.top - 1 && bottom <= frame.bottom + 1)
        .length;
    });
  for (const [width, height, lineCount, productCount] of [
    [1093, 534, 3, 6],
    [1100, 700, 3, 8],
    [1366, 768, 5, 12],
  ] as const) {
    await page.setViewportSize({ width, height });
    await expect.poll(() => countShown('Lines')).toBeGreaterThanOrEqual(lineCount);
    await expect.poll(() => countShown('Products')).toBeGreaterThanOrEqual(productCount);
  }
});

it('keeps the customer and the button that finishes a step in view on a small laptop', async () => {
  await page.setViewportSize({ width: 1093, height: 534 });
  /** Waits until more than half of the button can be seen. */
  const seeMost = (name: RegExp | string) =>
    expect
      .poll(() =>
        inDialog(name).evaluate(
          (control) =>
            new Promise<number>((resolve) => {
              new IntersectionObserver(([entry], observer) => {
                observer.disconnect();
                resolve(entry?.intersectionRatio ?? 0);
              }).observe(control);
            }),
        ),
      )
      .toBeGreaterThan(0.5);

  const customer = field('Customer name');
  await customer.fill('Nimal Fernando');
  expect(await customer.evaluate((input) => input.scrollWidth - input.clientWidth)).toBe(0);

  await button('Split bill').click();
  await inDialog('Custom amount').click();
  await inDialog('50%').click();
  await seeMost(/^Take/);
  await inDialog(/^Take/).click();
  await seeMost(/^20%/);
  await payCash('100');
  await page.keyboard.press('Escape');
  await inDialog('Split evenly').click();
  await seeMost(/Guest 1/);
  // What has been paid is listed above.
  await inDialog('Custom amount').click();
  await seeMost(/^Take/);
  await page.keyboard.press('Escape');

  await button('Ticket actions').click();
  await button(/^Apply a discount/).click();
  await page.keyboard.type('30');
  await page.keyboard.press('Enter');
  await seeMost('Approve');
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await page.setViewportSize({ width: 1440, height: 900 });
});

it('warns everybody while the server refuses the till, and when a ticket is sent', async () => {
  server.intercept = ({ path }) => (path === '/v1/sync/live' ? { status: 401 } : undefined);
  await page.reload();
  await signInAs(STAFF.Kofi);
  await see(/^Nothing from this till reaches the other tills\. .* The owner has to sign in/);
  await signInAs(STAFF.Lena);
  await goTo('Register');
  await tile(/Avocado Toast/).click();
  const answer = holdRequests();
  await button('Send to kitchen').click();
  await button('Ticket actions').click();
  await button('Clear the ticket').click();
  answer();
  await see(/^Ticket .* is only on this till\.$/);
  await see(/^Ticket .* parked\. It is still in the kitchen\.$/);
});
