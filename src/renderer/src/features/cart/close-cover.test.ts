// Guests who pay before they leave, tested against a real main process.
import { DAY_MS } from '@shared/days';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { startHotel, type TestHotel } from '../../../../../test/hotel';
import { useApp } from '../../state';
import { useToasts } from '../../state/toasts';
import { closeCover, prepareCheckOut } from './close-cover';

let hotel: TestHotel;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 3, 15) });
  hotel = await startHotel();
  const { till, cashier } = hotel;
  const invoke = (route: string, payload: unknown) =>
    till.invoke(route as never, payload as never, cashier);
  vi.stubGlobal('window', Object.assign(new EventTarget(), { api: { invoke } }));
  useApp.setState({ settings: await till.ask('settings:get', null, cashier) });
});
afterEach(async () => {
  await hotel.till.stop();
  vi.useRealTimers();
});

async function pay100(orderId: string | null) {
  const payment = { orderId: orderId ?? '', method: 'cash', amount: 100 };
  return (await hotel.till.ask('orders:tender', payment, hotel.cashier)).order;
}
const statusOf = async (room: string) => (await hotel.room(room))?.status;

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

it('ends stays without an agreed check-out only when their guests are checked out', async () => {
  const rooms = ['101', '102'];
  const stays = await Promise.all(rooms.map((tableId) => hotel.checkIn({ tableId })));
  for (const { orderId } of stays) await closeCover(await pay100(orderId));
  expect(await Promise.all(rooms.map(statusOf))).toEqual(['occupied', 'occupied']);
  // Their check-out may have been begun at another desk.
  expect(useToasts.getState().toasts.at(-1)).toMatchObject({
    title: '102 stays checked in.',
    detail: expect.stringMatching(/until you check the guests out under Rooms/),
  });

  // A group: both rooms are checked out before the first is paid.
  vi.setSystemTime(Date.now() + 2 * DAY_MS);
  for (const { session } of stays) expect(await prepareCheckOut(session.id)).toBe(true);
  for (const room of rooms) {
    await closeCover(await pay100((await hotel.room(room))?.session?.unsettledOrderId ?? null));
  }
  expect(await Promise.all(rooms.map(statusOf))).toEqual(['needs_bussing', 'needs_bussing']);
});

it('leaves prepaid guests in their room when they pay for breakfast on the last morning', async () => {
  const { session, orderId } = await hotel.checkIn({ checkOutAt: Date.now() + 0.9 * DAY_MS });
  await closeCover(await pay100(orderId));
  vi.setSystemTime(Date.now() + 0.7 * DAY_MS);
  const serveBreakfast = async () => {
    const lines = [{ name: 'Breakfast', qty: 1, unitPrice: 12 }];
    const order = { businessType: 'hotel', mode: 'dine_in', tableSessionId: session.id, lines };
    return (await hotel.till.ask('orders:save', order as never, hotel.cashier)).id;
  };
  await closeCover(await pay100(await serveBreakfast()));
  expect(await statusOf('101')).toBe('occupied');

  const second = await serveBreakfast();
  await prepareCheckOut(session.id);
  await closeCover(await pay100(second));
  expect(await statusOf('101')).toBe('needs_bussing');
});
