// The floor plan in the real window: laying out, booking, seating, moving and closing.
import type { BusinessType } from '@shared/business';
import { afterEach, beforeAll, expect, it } from 'vitest';
import { holdRequests, interceptRequests } from '../intercept';
import { closeShopWindow, openShopWindow, till, token } from '../shop-window';
import { button, field, goTo, inDialog, page, reloadAsOwner, see, space } from '../window';

beforeAll(interceptRequests);
afterEach(closeShopWindow);

/** A dialog moves the focus shortly after it opens, which would split typed text. */
const focusIn = (name: string) => field(name).and(page.locator(':focus')).waitFor();
const select = (code: string) => space(code).getByRole('button').first().click();
const floor = () => till.ask('tables:list', null, token);

async function openFloor(businessType: BusinessType, floorName: string) {
  await openShopWindow('Harbour House', businessType);
  await reloadAsOwner();
  await goTo(floorName);
}

it('lays out tables, then books, seats, moves and clears them', async () => {
  await openFloor('restaurant', 'Tables');
  await button('Add tables').click();
  await focusIn('Table number');
  await inDialog('A run of tables').click();
  await field('How many').fill('3');
  await inDialog('Add 3 tables').click();

  await select('T01');
  await button('Hold as reserved').click();
  await field('Guest name').fill('Lena Hart');
  // A poll that brings another screen's change must leave the half-filled form alone.
  await till.ask('tables:seat', { tableId: (await floor())[2]?.id ?? '', guests: 2 }, token);
  await space('T03').getByText('Occupied').waitFor();
  await inDialog('Save booking').click();
  await see('T01 reserved for Lena Hart.');

  await space('T01').getByRole('button', { name: 'Seat guests' }).click();
  await inDialog('4').click();
  await inDialog('Seat guests and open the bill').dblclick();
  await page.waitForURL(/#\/sell/);
  await goTo('Tables');
  await select('T01');
  await button('Mark bill requested').click();
  await space('T01').getByText('Bill requested').waitFor();
  await see('2 of 3 tables in service · 6 guests in');

  await field('Transfer table').fill('t03');
  await button('Move').click();
  await see('The destination table is already occupied.');
  await field('Transfer table').fill('t02');
  await button('Move').click();
  await space('T02').getByText('4/4 guests').waitFor();

  await select('T02');
  await button('Close cover').click();
  await inDialog('Close cover').click();
  await space('T02').getByRole('button', { name: 'Mark clean & open' }).click();
  await see('Seat guests — T02');
  await inDialog('Cancel').click();

  // The next guests arrive before the till has marked the first table clean.
  const answer = holdRequests();
  await space('T01').getByRole('button', { name: 'Mark clean & open' }).click();
  await button('Seat guests').click();
  await see('Seat guests — T02');
  answer();
  await see('T01 marked available.');
  await inDialog('Seat guests and open the bill').click();
  await page.waitForURL(/#\/sell/);
  expect((await floor()).map(({ status }) => status)).toEqual([
    'available',
    'occupied',
    'occupied',
  ]);
});

it('adds a floor of rooms, and changes only what the bulk editor sets', async () => {
  await openFloor('hotel', 'Rooms');
  await button('Add rooms').click();
  await see('Each room can be changed on its own afterwards.');
  await field('How many floors').fill('');
  await field('How many floors').pressSequentially('1');
  await field('Rooms on each floor').fill('2');
  const price = (name: string) => page.getByRole('spinbutton', { name }).last();
  await price('Room price per night').fill('80.5');
  for (const name of ['AC', 'One more fans', 'King', 'TV', 'Add 2 rooms']) {
    await inDialog(name).click();
  }
  await see('101 to 102.');
  await button('Booked · 0').click();
  await see('No rooms are booked right now');
  expect(await button('Load a sample layout').count()).toBe(0);
  await button('Show all').click();

  await button('Edit all rooms').click();
  await inDialog('Update 2 rooms').click();
  await see('Nothing to change yet.');
  await price('Late check-out').fill('-9');
  await inDialog('Update 2 rooms').and(page.locator(':disabled')).waitFor();
  await price('Late check-out').fill('9');
  await page.getByRole('switch', { name: 'Set features' }).click();
  for (const name of ['One more beds', 'Balcony']) await inDialog(name).click();
  await field('Another facility').fill('Jacuzzi');
  await inDialog('Update 2 rooms').click();
  await see('2 rooms updated.');
  const features = {
    ac: 'ac',
    fans: 1,
    bedType: 'King',
    beds: 1,
    extras: ['TV', 'Balcony', 'Jacuzzi'],
  };
  const room = { rate: 80.5, extraPersonRate: 0, hourlyRate: 9, features };
  expect(await floor()).toMatchObject([room, room]);

  await select('102');
  await button('Edit room').click();
  await focusIn('Room number');
  await page.getByRole('combobox', { name: 'Floor' }).selectOption({ label: 'New…' });
  // The name passes through "Floor 1", which exists already.
  await field('New floor name').pressSequentially('Floor 10', { delay: 80 });
  await inDialog('Save changes').click();
  await see('102 updated.');
  expect((await floor())[1]).toMatchObject({ ...room, zone: 'Floor 10' });
});
