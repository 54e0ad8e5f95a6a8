import { DAY_MS } from '@shared/days';
import type { OfferInput } from '@shared/routes/offers';
import { afterEach, expect, it, vi } from 'vitest';
import { startHotel } from '../../../../test/hotel';
import { openShop } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { audit } from './audit';

let till: TestTill;

afterEach(async () => {
  vi.useRealTimers();
  await till.stop();
});

it('lists the newest entries, and what is sensitive in the whole period', async () => {
  till = await startTill();
  const { manager } = await openShop(till);
  const morning = new Date().setHours(8, 0, 0, 0) + DAY_MS;
  const log = (time: number, ...actions: string[]) => {
    vi.useFakeTimers({ toFake: ['Date'], now: time });
    for (const action of actions) audit(null, action, null, null);
  };
  log(morning - DAY_MS / 2, 'order.voided');
  const sensitive = ['order.refunded', 'order.voided', 'auth.override_granted', 'product.updated'];
  log(morning, 'order.held', ...sensitive);
  log(morning + 1, ...Array(3).fill('order.tendered'));

  const today = { from: morning - 1, to: morning + DAY_MS / 2, limit: 2 };
  const actions = async (query: object) =>
    (await till.ask('reports:audit', query, manager)).map(({ action }) => action);
  const newest = ['order.tendered', 'order.tendered'];
  expect(await actions(today)).toEqual([...newest, ...sensitive.toReversed()]);
  expect(await actions({ ...today, from: morning + 1 })).toEqual(newest);
});

it('always lists who set a price, also that of a room, a stay or an offer', async () => {
  const hotel = await startHotel();
  till = hotel.till;
  const from = Date.now();
  const { session } = await hotel.checkIn({ rate: 0 });
  await till.ask('stay:update', { sessionId: session.id, patch: { rate: 0 } }, hotel.cashier);
  const { manager } = hotel;
  await till.ask('tables:save', { id: '102', code: '102', rate: 1 }, manager);
  await till.ask('tables:updateMany', { ids: ['102'], patch: { rate: 2 } }, manager);
  const tea = { id: 'tea', name: 'Tea', price: 3 };
  for (const price of [3, 0]) await till.ask('catalog:saveProduct', { ...tea, price }, manager);
  const offer: OfferInput = {
    name: 'Free tea',
    kind: 'discount',
    items: [{ productId: 'tea', qty: 1 }],
    pricing: 'percent',
    value: 100,
    startsAt: Date.now(),
    endsAt: Date.now() + DAY_MS,
    active: true,
  };
  await till.ask('offers:save', offer, manager);

  const entries = await till.ask('reports:audit', { from, to: Date.now(), limit: 0 }, manager);
  expect(entries.map(({ action, user_name }) => `${user_name}: ${action}`).toReversed()).toEqual([
    'Sam: stay.checked_in',
    'Sam: stay.updated',
    'Noor: table.updated',
    'Noor: table.bulk_updated',
    'Noor: product.updated',
    'Noor: offer.saved',
  ]);
});
