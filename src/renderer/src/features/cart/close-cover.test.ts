// Guests who pay in advance, tested against a real main process.
import { DAY_MS } from '@shared/days';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { startHotel, type TestHotel } from '../../../../../test/hotel';
import { useApp } from '../../state';
import { closeCover, prepareCheckOut } from './close-cover';

let hotel: TestHotel;

beforeAll(async () => {
  hotel = await startHotel();
  const { till, cashier } = hotel;
  const invoke = (route: string, payload: unknown) =>
    till.invoke(route as never, payload as never, cashier);
  vi.stubGlobal('window', Object.assign(new EventTarget(), { api: { invoke } }));
  useApp.setState({ settings: await till.ask('settings:get', null, cashier) });
});
afterAll(() => hotel.till.stop());

async function pay100(orderId: string | null) {
  const payment = { orderId: orderId ?? '', method: 'cash', amount: 100 };
  return (await hotel.till.ask('orders:tender', payment, hotel.cashier)).order;
}

it('bills the nights that were added while the bill was being paid', async () => {
  const { till, cashier, checkIn, room } = hotel;
  const checkOutAt = Date.now() + 2 * DAY_MS;
  const { session, orderId } = await checkIn({ checkOutAt });
  await pay100(orderId);
  const patch = { checkOutAt: checkOutAt + DAY_MS };
  await till.ask('stay:update', { sessionId: session.id, patch }, cashier);
  await closeCover(await pay100(orderId));
  expect((await room())?.session).toMatchObject({ total: 300 });
});

it('ends a stay without an agreed check-out only when its guests are checked out', async () => {
  const { till, manager, checkIn, room } = hotel;
  const { session, orderId } = await checkIn({ tableId: '102' });
  await closeCover(await pay100(orderId));
  expect(await room('102')).toMatchObject({ status: 'occupied' });

  await till.ask('orders:refund', { orderId: orderId ?? '', amount: 100, reason: 'Card' }, manager);
  await prepareCheckOut(session.id);
  await closeCover(await pay100((await room('102'))?.session?.unsettledOrderId ?? null));
  expect(await room('102')).toMatchObject({ status: 'needs_bussing', session: null });
});
