import type { LineInput, Order } from '@shared/routes/orders';
import type { CheckInInput, StayPatch } from '@shared/routes/stay';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { startHotel, type TestHotel } from '../../../../test/hotel';

let hotel: TestHotel;

/** A local time in March 2026. Berlin's clocks go forward on the 29th. */
const march = (day: number, hour = 12, minute = 0) =>
  new Date(2026, 2, day, hour, minute).getTime();
const TEA = { lineId: 'tea', name: 'Tea', qty: 2, unitPrice: 5 };

beforeEach(async () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  vi.useFakeTimers({ toFake: ['Date'], now: march(28, 23) });
  hotel = await startHotel();
});
afterEach(async () => {
  await hotel.till.stop();
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

const sync = (sessionId: string) => hotel.till.ask('stay:sync', { sessionId }, hotel.cashier);
const update = (sessionId: string, patch: StayPatch) =>
  hotel.till.ask('stay:update', { sessionId, patch }, hotel.cashier);
const bill = async (id: string | null) =>
  (await hotel.till.ask('orders:get', { id: id ?? '' }, hotel.cashier)) as Order;
const linesOf = async (id: string | null) =>
  (await bill(id)).items.map(({ productId, name, lineTotal }) => [productId ?? name, lineTotal]);
const savedLines = async (id: string | null) =>
  (await bill(id)).items.map((line) => ({ ...line, lineId: line.id }));
const pay = (orderId: string | null, amount: number) =>
  hotel.till.ask(
    'orders:tender',
    { orderId: orderId ?? '', method: 'cash', amount },
    hotel.cashier,
  );
const save = (tableSessionId: string | null, lines: LineInput[], rest = {}) =>
  hotel.till.ask(
    'orders:save',
    { businessType: 'hotel', mode: 'dine_in', tableSessionId, lines, ...rest },
    hotel.cashier,
  );

it('checks a booked guest in on the room’s terms, and bills nights and extra guests', async () => {
  const booking = { tableId: '101', name: 'Lena Hart', phone: '555 0101' };
  await hotel.till.ask('tables:book', booking, hotel.cashier);
  const { session, orderId } = await hotel.checkIn({
    guests: 3,
    checkOutAt: march(30, 10),
    rate: -5,
    hourlyRate: 0,
  });
  expect(session).toMatchObject({ serverId: null, total: 230, orderId });
  expect(session.stay).toMatchObject({
    guestName: 'Lena Hart',
    guestPhone: '555 0101',
    baseGuests: 2,
    rate: 100,
    hourlyRate: 0,
  });
  expect(await hotel.room()).toMatchObject({ status: 'occupied', booking: null, hourlyRate: 10 });
  expect(await bill(orderId)).toMatchObject({
    customerName: 'Lena Hart',
    items: [
      { name: expect.stringMatching(/^Room 101 · 2 nights \(.*28.* – .*30.*\)$/), qty: 2 },
      { name: 'Extra guest · 1 × 2 nights', qty: 2, unitPrice: 15 },
    ],
  });
});

it('checks a walk-in into a room that is booked for later, and keeps that booking', async () => {
  const booking = { tableId: '101', name: 'Lena Hart', phone: '555 0101', from: march(30, 0) };
  await hotel.till.ask('tables:book', booking, hotel.cashier);
  const { session } = await hotel.checkIn({ checkOutAt: march(29, 10) });
  expect(session.stay).toMatchObject({ guestName: null, guestPhone: null });
  expect(await hotel.room()).toMatchObject({ status: 'occupied', booking: { name: 'Lena Hart' } });
});

it('refuses a check-in that can’t be honoured, and leaves the room free', async () => {
  const refusals: [Partial<CheckInInput>, string][] = [
    [{ tableId: 'gone' }, 'That room no longer exists.'],
    [{ checkOutAt: Date.now() }, 'Check-out has to be after now.'],
    [{ checkOutAt: 'soon' as never }, 'Check-out has to be after now.'],
    // The bill is what fails here, after the cover has been written.
    [{ checkOutAt: march(31), rate: 9e11 }, 'too large'],
  ];
  for (const [input, error] of refusals) await expect(hotel.checkIn(input)).rejects.toThrow(error);
  expect(await hotel.room()).toMatchObject({ status: 'available', session: null });

  expect((await hotel.checkIn({ guests: 41 })).session.guests).toBe(40);
  await expect(hotel.checkIn()).rejects.toThrow('101 already has guests in it.');
});

it('charges late hours after the grace, and writes the bill only when they change', async () => {
  await hotel.till.ask('settings:set', { serviceCharge: 10 }, hotel.manager);
  const { session, orderId } = await hotel.checkIn({ checkOutAt: march(29, 14) });
  const { revision } = await save(session.id, [TEA, ...(await savedLines(orderId))], {
    id: orderId,
    status: 'held',
    orderDiscount: 20,
    serviceChargePct: 10,
    tip: 3,
    note: 'Quiet room',
  });

  vi.setSystemTime(march(29, 14, 15));
  expect((await sync(session.id)).charges).toMatchObject({ lateHours: 0, overdueMs: 900_000 });
  expect((await bill(orderId)).revision).toBe(revision);
  vi.setSystemTime(march(29, 14, 16));
  expect((await sync(session.id)).charges.lateHours).toBe(1);
  vi.setSystemTime(march(29, 15, 1));
  await sync(session.id);
  expect(await linesOf(orderId)).toEqual([
    ['stay:nights', 100],
    ['stay:late', 20],
    ['Tea', 10],
  ]);
  expect(await bill(orderId)).toMatchObject({ status: 'held', note: 'Quiet room', total: 124 });

  await update(session.id, { autoLate: false });
  expect((await bill(orderId)).total).toBe(102);
});

it('changes only the terms that are named, and counts an open-ended stay up to today', async () => {
  const { session, orderId } = await hotel.checkIn({ guestName: 'Lena', guestPhone: '555' });
  vi.setSystemTime(march(31, 0, 30));
  const changed = await update(session.id, {
    guestName: ' Lena Hart ',
    guestPhone: '',
    rate: 80.005,
  });
  expect(changed.session.stay).toMatchObject({
    checkOutAt: null,
    guestName: 'Lena Hart',
    guestPhone: null,
    extraPersonRate: 15,
    autoLate: true,
  });
  expect(await linesOf(orderId)).toEqual([['stay:nights', 240.03]]);
  await expect(update(session.id, { checkOutAt: session.openedAt })).rejects.toThrow(
    'Check-out has to be after the guests checked in.',
  );

  await pay(orderId, 300);
  await hotel.till.ask('tables:close', { sessionId: session.id }, hotel.cashier);
  vi.setSystemTime(march(40));
  expect(await sync(session.id)).toMatchObject({ orderId: null, charges: { nights: 3 } });
  await expect(update(session.id, { guests: 1 })).rejects.toThrow('already checked out');
});

it('creates no bill for a free stay until it has a price', async () => {
  const { session, orderId } = await hotel.checkIn({ rate: 0 });
  expect(orderId).toBeNull();
  expect((await update(session.id, { rate: 60 })).session.total).toBe(60);
});

it.each([
  ['paid', 100],
  ['part paid', 40],
])('keeps the charges on their bill beside a second one, and off it once %s', async (_, amount) => {
  const { session, orderId } = await hotel.checkIn();
  const second = await save(session.id, [TEA]);
  await update(session.id, { rate: 90 });
  expect(await linesOf(orderId)).toEqual([['stay:nights', 90]]);

  await pay(orderId, amount);
  vi.setSystemTime(march(31));
  expect((await sync(session.id)).orderId).toBeNull();
  expect((await bill(second.id)).revision).toBe(second.revision);
  expect((await bill(orderId)).total).toBe(90);
});

it('does not charge the room twice when its bill is detached and paid at the counter', async () => {
  const { session, orderId } = await hotel.checkIn();
  await save(null, await savedLines(orderId), { id: orderId });
  expect((await sync(session.id)).orderId).toBe(orderId);
  await pay(orderId, 100);
  expect((await sync(session.id)).orderId).toBeNull();
});

it('bills the room again after its bill was voided, and after that one was refunded', async () => {
  const { till, manager } = hotel;
  const { session, orderId: first } = await hotel.checkIn();
  await pay((await save(session.id, [TEA])).id, 10);
  await till.ask('orders:void', { id: first ?? '', reason: 'Wrong rate' }, manager);
  const { orderId: second } = await sync(session.id);
  expect(second).not.toBe(first);
  const { revision, total } = await bill(second);
  expect(total).toBe(100);
  await sync(session.id);
  expect((await bill(second)).revision).toBe(revision);

  await pay(second, 100);
  await till.ask('orders:refund', { orderId: second ?? '', amount: 100, reason: 'Card' }, manager);
  const snacks = await save(session.id, [{ ...TEA, lineId: 'more' }]);
  expect((await sync(session.id)).orderId).toBe(snacks.id);
  expect((await bill(snacks.id)).total).toBe(110);
});
