// Guests who pay on arrival, and then change their minds: each night is billed once.
import { dayStart, isoDay } from '@shared/days';
import { HOUR_MS } from '@shared/stay';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { sql } from '../../src/main/database/sql';
import { holdRequests, interceptRequests } from '../intercept';
import { OWNER_PIN } from '../online';
import { placeOf, tapQuickly } from '../quick-taps';
import { closeShopWindow, openShopWindow, till, token } from '../shop-window';
import { moveToNoon } from '../trade-day';
import {
  button,
  dialogsClosed,
  field,
  goTo,
  inDialog,
  labelled,
  page,
  payCash,
  reloadAsOwner,
  see,
  space,
} from '../window';

beforeAll(async () => {
  moveToNoon();
  interceptRequests();
  await openShopWindow('Lagoon View', 'hotel');
  await till.ask('settings:set', { taxRate: 0, currencySymbol: '$' }, token);
  for (const id of ['101', '102', '103']) {
    const room = { id, code: id, name: `Room ${id}`, seats: 2, rate: 100, hourlyRate: 10 };
    await till.ask('tables:save', room, token);
  }
  await reloadAsOwner();
});
afterAll(closeShopWindow);

const floor = () => till.ask('tables:list', null, token);
const select = (code: string) => space(code).getByRole('button').first().click();
const checkOut = () => button('Check out and settle the bill').click();

/** Chooses the day in the check-out field's calendar. */
async function leaveIn(days: number) {
  await button(/^Check-out date/).click();
  await page.getByRole('dialog', { name: 'Choose a date' }).waitFor();
  const format = { day: 'numeric', month: 'short', year: 'numeric' } as const;
  const day = await page.evaluate(
    ([time, options]) => new Intl.DateTimeFormat(undefined, options).format(time),
    [dayStart(isoDay(days)), format] as const,
  );
  if (!(await button(day).isVisible())) await button('Previous month').click();
  await button(day).click();
}

async function payInCash(amount: string) {
  await button(/^Place Order/).click();
  await payCash(amount);
}

it('bills every night once when a prepaid stay is extended, moved, refunded and shortened', async () => {
  await goTo('Rooms');
  await space('101').getByRole('button', { name: 'Check guests in' }).click();
  await leaveIn(3);
  await field("Main guest's name").fill('Lena Hart');
  await button('Check in and open the bill').click();
  await payInCash('300');
  await see('101 stays checked in.');
  await page.keyboard.press('Escape');
  await dialogsClosed();

  await goTo('Rooms');
  await space('101').getByText('Settled').waitFor();
  await select('101');
  await see('Extend the stay');
  const answer = holdRequests();
  await page.getByText('Charge late hours automatically').click();
  await tapQuickly(page, await placeOf(button('+1 night')), 2);
  answer();
  await space('101').getByText('$500.00').waitFor();
  await field('Move to another room').fill('102');
  await button('Move').click();
  await see('Moved to 102.');
  await select('102');
  await see('Settled already');

  await goTo('Receipts');
  await page.getByRole('row', { name: '$300.00' }).click();
  await button('Refund this receipt').click();
  await labelled('Amount to refund').fill('10');
  await labelled('Reason').fill('No towels');
  await inDialog('Refund $10.00').click();
  await see('Manager authorisation');
  await page.keyboard.type(OWNER_PIN);
  await inDialog('Approve').click();
  await see(/^Refunded \$10.00/);
  await page.keyboard.press('Escape');
  await dialogsClosed();

  await goTo('Rooms');
  await select('102');
  await see(/^\$10.00 was refunded. Refunded nights are not billed again/);
  await button('Change').click();
  await leaveIn(4);
  // A refused change leaves the form open.
  for (const rate of ['5000000000000', '100']) {
    await labelled('Per night').fill(rate);
    if (rate !== '100') await see(/^Nights already settled keep their price/);
    await button('Save and update the bill').click();
    await see(rate === '100' ? 'Stay updated.' : /too large/);
  }
  await space('102').getByText('$400.00').waitFor();
  await till.ask('tables:status', { id: '102', status: 'bill_requested' }, token);
  await checkOut();
  await see(/^Room 102 · 1 night, 3 billed before/);
  await payInCash('100');
  await see('102 stays checked in.');
  await expect.poll(async () => (await floor())[1]?.status).toBe('occupied');
  await page.keyboard.press('Escape');
  await dialogsClosed();

  // They leave early after all, with nothing left to settle.
  await goTo('Rooms');
  await select('102');
  await checkOut();
  await see('Close the cover on 102?');
  await see(/^Nothing is left to settle. \$10.00 was refunded/);
  await inDialog('Close cover').click();
  await see('Cover closed.');
  expect((await floor())[1]).toMatchObject({ status: 'needs_bussing', session: null });
});

it('bills the late hours of a prepaid stay at check-out, not before', async () => {
  const input = { tableId: '103', guests: 2, checkOutAt: Date.now() + HOUR_MS };
  const { session, orderId } = await till.ask('stay:checkIn', input, token);
  const payment = { orderId: orderId ?? '', method: 'cash', amount: 100 };
  await till.ask('orders:tender', payment, token);
  const checkOutAt = Date.now() - 1.1 * HOUR_MS;
  sql('UPDATE table_sessions SET opened_at = ?, check_out_at = ? WHERE id = ?').run(
    checkOutAt - 1,
    checkOutAt,
    session.id,
  );
  await goTo('Rooms');
  await space('103').getByText('past check-out').waitFor();
  expect(await space('103').getByText('Settled').count()).toBe(0);
  await select('103');
  await button('Close cover').click();
  await see(/^\$20.00 for this stay is not billed yet./);
  await inDialog('Cancel').click();
  expect((await floor())[2]).toMatchObject({ session: { total: 100, unsettledOrderId: null } });

  await checkOut();
  await see(/^Late check-out/);
  await goTo('Rooms');
  await select('103');
  const lateHours = page.getByText('Charge late hours automatically');
  await lateHours.click();
  await see('Late hours will not be charged.');
  await checkOut();
  await see(/^Nothing is left to settle./);
  await inDialog('Cancel').click();
  await lateHours.click();
  await see('Late hours will be charged.');
  await checkOut();
  await payInCash('20');
  await expect.poll(async () => (await floor())[2]?.status).toBe('needs_bussing');
});
