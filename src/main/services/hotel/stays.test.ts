/*
 * These tests run hotel stays from check-in to closing through the till's own routes and read the
 * resulting bills back. Before each test a new hotel is started with the clock at 23:00 on 28
 * March, and tests move that clock by hand to make nights and late hours pass. Check-ins and
 * updates write the stay's terms and bring its bill in line at once; a sync does the same for time
 * that has passed. The amounts follow from a room at 100 a night, 15 for an extra guest and 10 for
 * a late hour, unless a test sets other prices.
 */
import type { LineInput, Order } from '@shared/routes/orders';
import type { CheckInInput, StayPatch } from '@shared/routes/stay';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { startHotel, type TestHotel } from '../../../../test/hotel';
import { sql } from '../../database/sql';

let hotel: TestHotel;

/** A local time in March 2026. Berlin's clocks go forward on the 29th. */
const march = (day: number, hour = 12, minute = 0) =>
  new Date(2026, 2, day, hour, minute).getTime();
/**
 * Comes to 2 × 5 = 10. It has no product id, which is how it differs from the stay's own lines on
 * a bill.
 */
const TEA = { lineId: 'tea', name: 'Tea', qty: 2, unitPrice: 5 };

// The time zone has to be set before the first call of march, which builds local times: in another
// zone 23:00 would be another instant, and the nights around the clock change would shift.
beforeEach(async () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  // Replaces the Date alone. Timeouts stay real, so whatever the till awaits can still finish
  // while the clock stands still.
  vi.useFakeTimers({ toFake: ['Date'], now: march(28, 23) });
  hotel = await startHotel();
});
// Stops the till while the faked clock and zone still hold, then restores both for the next test.
afterEach(async () => {
  await hotel.till.stop();
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

/**
 * Stands for time passing: the terms stay as they are, and the charges are worked out again for
 * the current clock.
 */
const sync = (sessionId: string) => hotel.till.ask('stay:sync', { sessionId }, hotel.cashier);
const update = (sessionId: string, patch: StayPatch) =>
  hotel.till.ask('stay:update', { sessionId, patch }, hotel.cashier);
const bill = async (id: string | null) =>
  (await hotel.till.ask('orders:get', { id: id ?? '' }, hotel.cashier)) as Order;
/**
 * Names a line by its product id where it has one, as stay:nights and stay:late do, and by its
 * name otherwise. That keeps the room's dated text out of the comparisons.
 */
const linesOf = async (id: string | null) =>
  (await bill(id)).items.map(({ productId, name, lineTotal }) => [productId ?? name, lineTotal]);
/**
 * A bill's items carry their key as id, but a save expects it as lineId. Copying it lets a test
 * send stored lines back as the same lines.
 */
const savedLines = async (id: string | null) =>
  (await bill(id)).items.map((line) => ({ ...line, lineId: line.id }));
/**
 * An amount below the total leaves the bill in tendering, the state in which its stay charges
 * stand still.
 */
const pay = (orderId: string | null, amount: number) =>
  hotel.till.ask(
    'orders:tender',
    { orderId: orderId ?? '', method: 'cash', amount },
    hotel.cashier,
  );
/**
 * Opens a new bill unless rest names the id of an existing one. The lines are the bill's full
 * list, so tests that add something send the stored lines along.
 */
const save = (tableSessionId: string | null, lines: LineInput[], rest = {}) =>
  hotel.till.ask(
    'orders:save',
    { businessType: 'hotel', mode: 'dine_in', tableSessionId, lines, ...rest },
    hotel.cashier,
  );

// A negative rate is no price, so the room's 100 applies, while an hourly rate of 0 is kept. From
// the 28th to the 30th is 2 nights, 200, and the third guest is one over the room's 2, for 2 × 15
// = 30: 230 in all.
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
  // The agreed hourly rate belongs to the stay. The room still has its own 10 for the next guests,
  // and the booking is used up.
  expect(await hotel.room()).toMatchObject({ status: 'occupied', booking: null, hourlyRate: 10 });
  expect(await bill(orderId)).toMatchObject({
    customerName: 'Lena Hart',
    items: [
      { name: expect.stringMatching(/^Room 101 · 2 nights \(.*28.* – .*30.*\)$/), qty: 2 },
      { name: 'Extra guest · 1 × 2 nights', qty: 2, unitPrice: 15 },
    ],
  });
});

// The booking starts on the 30th, after this arrival, so neither its name nor its phone may reach
// the walk-in, and it has to survive the check-in.
it('checks a walk-in into a room that is booked for later, and keeps that booking', async () => {
  const booking = { tableId: '101', name: 'Lena Hart', phone: '555 0101', from: march(30, 0) };
  await hotel.till.ask('tables:book', booking, hotel.cashier);
  const { session } = await hotel.checkIn({ checkOutAt: march(29, 10) });
  expect(session.stay).toMatchObject({ guestName: null, guestPhone: null });
  expect(await hotel.room()).toMatchObject({ status: 'occupied', booking: { name: 'Lena Hart' } });
});

it("keeps today's booking of a room that other guests were moved to", async () => {
  const { till, cashier } = hotel;
  await till.ask('tables:book', { tableId: '102', name: 'Lena Hart', from: march(28, 0) }, cashier);
  // Free, so that there is no bill to hold up the closing below.
  const { session } = await hotel.checkIn({ rate: 0 });
  await till.ask('tables:transfer', { sessionId: session.id, toTableId: '102' }, cashier);
  await till.ask('tables:close', { sessionId: session.id }, cashier);
  expect(await hotel.room('102')).toMatchObject({ booking: { name: 'Lena Hart' } });
});

// A check-out at this very moment is refused as well, since it has to be later than now. Text that
// isn't a time becomes NaN, which is not later than anything.
it('refuses a check-in that can’t be honoured, and leaves the room free', async () => {
  const refusals: [Partial<CheckInInput>, string][] = [
    [{ tableId: 'gone' }, 'That room no longer exists.'],
    [{ checkOutAt: Date.now() }, 'Check-out has to be after now.'],
    [{ checkOutAt: 'soon' as never }, 'Check-out has to be after now.'],
    // The bill is what fails here, after the cover has been written.
    [{ checkOutAt: march(31), rate: 9e11 }, 'too large'],
  ];
  // One after another in the same room: a cover left behind by one refusal would make the next
  // fail with the message about guests already being there.
  for (const [input, error] of refusals) await expect(hotel.checkIn(input)).rejects.toThrow(error);
  expect(await hotel.room()).toMatchObject({ status: 'available', session: null });

  // Too many guests are no reason to refuse. The number is cut to the limit of 40.
  expect((await hotel.checkIn({ guests: 41 })).session.guests).toBe(40);
  await expect(hotel.checkIn()).rejects.toThrow('101 already has guests in it.');
});

// The grace decides whether late time is charged, but is not taken off it. Up to 14:15 nothing is
// due, at 14:16 one hour is, and at 15:01, 61 minutes after check-out, a second hour has begun.
it('charges late hours after the grace, and writes the bill only when they change', async () => {
  await hotel.till.ask('settings:set', { serviceCharge: 10 }, hotel.manager);
  const { session, orderId } = await hotel.checkIn({ checkOutAt: march(29, 14) });
  // Tea is sent ahead of the room, and the bill gets a state, discount, tip and note of its own.
  // Later syncs have to keep all of these while they replace the stay's lines, which they put
  // first.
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
  // An unchanged revision shows that the sync wrote nothing. A write for each tick of the clock
  // would get in the way of a register that has the bill open.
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
  // Without the service charge, as on the register: it would raise the agreed room price.
  expect(await bill(orderId)).toMatchObject({ status: 'held', note: 'Quiet room', total: 113 });

  // Takes the two late hours off again: 100 + 10 for tea, less 20, plus the tip of 3, is 93.
  await update(session.id, { autoLate: false });
  expect((await bill(orderId)).total).toBe(93);
});

// From the 28th to half past midnight on the 31st is 3 nights. The rate is rounded before it is
// multiplied: 80.005 becomes 80.01, times 3 is 240.03. An empty phone clears the stored one, and
// fields left out keep their value.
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
  // Day 40 of March is 9 April. The stay was closed on the 31st, so it keeps its 3 nights however
  // late it is looked at.
  vi.setSystemTime(march(40));
  expect(await sync(session.id)).toMatchObject({ orderId: null, charges: { nights: 3 } });
  await expect(update(session.id, { guests: 1 })).rejects.toThrow('already checked out');
});

// The clocks go forward in this night, from 2:00 to 3:00.
it.each<[string, arrival: [hour: number, minute: number], leavingOn: number, days: RegExp, number]>(
  [
    ['shortly after midnight and leave in the morning', [0, 20], 29, /28.* – .*29/, 1],
    ['shortly after midnight and stay another night', [0, 20], 30, /28.* – .*30/, 2],
    ['late in the night', [3, 0], 30, /29.* – .*30/, 1],
  ],
)('bills guests who arrive %s', async (_case, arrival, leavingOn, days, nights) => {
  // A guest who comes at 0:20 still gets the night of the 28th, and one who comes at 3:00 starts
  // with the 29th. On this date 3:00 is just two elapsed hours after midnight, so a limit worked
  // out in milliseconds instead of clock time could pick the wrong day.
  vi.setSystemTime(march(29, ...arrival));
  const { session, orderId } = await hotel.checkIn({ checkOutAt: march(leavingOn, 10) });
  expect((await bill(orderId)).items).toMatchObject([
    { name: expect.stringMatching(days), qty: nights },
  ]);
  // Without a check-out the stay counts up to now, which is the moment of arrival. One night is
  // the least that is billed, so the second case drops from 2 nights to 1.
  await update(session.id, { checkOutAt: null });
  expect((await bill(orderId)).items).toMatchObject([{ qty: 1 }]);
});

// With nothing to charge, the check-in returns null for the bill. The first price makes one.
it('creates no bill for a free stay until it has a price', async () => {
  const { session, orderId } = await hotel.checkIn({ rate: 0 });
  expect(orderId).toBeNull();
  expect((await update(session.id, { rate: 60 })).session.total).toBe(60);
});

// The tea bill is newer and can be edited too, but the bill that already has stay lines comes
// first. Otherwise the new rate would put the room on a second bill.
it('keeps the charges on their bill beside a second one, and still while it is being paid', async () => {
  const { session, orderId } = await hotel.checkIn();
  const second = await save(session.id, [TEA]);
  await update(session.id, { rate: 90 });
  expect(await linesOf(orderId)).toEqual([['stay:nights', 90]]);

  // 40 of 90 puts the bill in tendering. Two more nights pass, yet neither bill may change: not
  // the one being paid, nor the second in its place.
  await pay(orderId, 40);
  vi.setSystemTime(march(31));
  expect((await sync(session.id)).orderId).toBeNull();
  expect((await bill(second.id)).revision).toBe(second.revision);
  expect((await bill(orderId)).total).toBe(90);

  // Once the first bill is paid it counts as carrying 1 of the 3 nights. The other 2, at 90 each,
  // go to the open tea bill instead of a new one.
  await pay(orderId, 50);
  expect((await sync(session.id)).orderId).toBe(second.id);
  expect(await linesOf(second.id)).toEqual([
    ['stay:nights', 180],
    ['Tea', 10],
  ]);
  expect((await hotel.room())?.session?.stay).toMatchObject({ nightsOnBills: 3 });
});

// The stay costs 3 × 100 for the room and 3 × 15 for the third guest, 345. In all three cases the
// quantities on the bill count as charged, whatever money has come in or gone back, so a refund of
// 10 doesn't bring 10 back as due.
it.each<[string, (orderId: string) => Promise<unknown>]>([
  ['paid', (orderId) => pay(orderId, 345)],
  [
    'on pay later',
    (orderId) =>
      hotel.till.ask('orders:putOnCredit', { orderId, customerName: 'Lena' }, hotel.cashier),
  ],
  [
    'partly refunded',
    async (orderId) => {
      await pay(orderId, 345);
      const refund = { orderId, amount: 10, reason: 'No towels' };
      await hotel.till.ask('orders:refund', refund, hotel.manager);
    },
  ],
])('bills only what is added to a stay whose bill is %s', async (_, settle) => {
  const { session, orderId } = await hotel.checkIn({ guests: 3, checkOutAt: march(31, 10) });
  await settle(orderId ?? '');
  expect(await sync(session.id)).toMatchObject({ orderId: null, charges: { total: 345 } });

  // Five nights less the 3 billed leaves 2 at the new rate: 2 × 80 + 2 × 15 = 190. The first three
  // stay at 100, because quantities are compared and not amounts.
  await update(session.id, { checkOutAt: march(33, 10), rate: 80 });
  const { orderId: added } = await sync(session.id);
  expect(added).not.toBe(orderId);
  expect((await bill(added)).items).toMatchObject([
    { name: expect.stringMatching(/^Room 101 · 2 nights, 3 billed before \(.*\)$/), qty: 2 },
    { name: 'Extra guest · 2 guest nights, 3 billed before', qty: 2, lineTotal: 30 },
  ]);
  expect((await bill(added)).total).toBe(190);

  // They leave early after all: nothing more is due, and the empty bill doesn't hold them up.
  await update(session.id, { checkOutAt: march(30, 10) });
  expect(await bill(added)).toMatchObject({ items: [], total: 0 });
  expect((await sync(session.id)).orderId).toBeNull();
  await hotel.till.ask('tables:close', { sessionId: session.id }, hotel.cashier);
  expect((await bill(added)).status).toBe('void');
  expect((await bill(orderId)).total).toBe(345);
});

// Each list reads settled, owed, refunded, unbilled, billed nights. What is left on a bill being
// paid is not owed yet; owed is what was put on pay later.
it('says what a stay has settled less its refunds, and what it owes beyond its bills', async () => {
  const { till, cashier, manager } = hotel;
  const { session, orderId } = await hotel.checkIn({ checkOutAt: march(29, 10) });
  const figures = async () => {
    const detail = await till.ask('stay:detail', { sessionId: session.id }, cashier);
    return [detail.settled, detail.owed, detail.refunded, detail.unbilled, detail.billedNights];
  };
  await pay(orderId, 40);
  expect(await figures()).toEqual([40, 0, 0, 0, 0]);
  await pay(orderId, 60);
  await till.ask('orders:refund', { orderId: orderId ?? '', amount: 10, reason: 'Cold' }, manager);
  // Set after the room was paid, so the tax applies to the late charge alone. At 11:30 two hours
  // have begun: 20 plus 12 % is 22.40, unbilled until the next sync.
  await till.ask('settings:set', { taxRate: 12, taxInclusive: 0 }, manager);
  vi.setSystemTime(march(29, 11, 30));
  expect(await figures()).toEqual([90, 0, 10, 22.4, 1]);
  const { orderId: late } = await sync(session.id);
  expect(await linesOf(late)).toEqual([['stay:late', 20]]);
  // 5 of the 22.40 is paid before the rest goes on pay later, which makes 95 settled and 17.40
  // owed.
  await pay(late, 5);
  const debt = { orderId: late ?? '', customerName: 'Lena' };
  await till.ask('orders:putOnCredit', debt, cashier);
  expect(await figures()).toEqual([95, 17.4, 10, 0, 1]);
  expect((await hotel.room())?.session).toMatchObject({ isOnCredit: true });
});

it('lists a room as checking out after a meal only if paying for it ends the stay', async () => {
  const { till, manager } = hotel;
  const { session, orderId: roomBill } = await hotel.checkIn({ checkOutAt: march(30, 10) });
  // Puts tea on a new bill, or adds it to the bill with the given id, takes it through the kitchen
  // up to the request for the bill, and returns the room's status. Without a lineId, each tea
  // becomes a line of its own.
  const serveMeal = async (id?: string | null) => {
    const lines = id ? await savedLines(id) : [];
    const { id: orderId } = await save(session.id, [...lines, { ...TEA, lineId: undefined }], {
      id,
    });
    await till.ask('kitchen:send', { orderId }, manager);
    for (const state of ['preparing', 'ready', 'served', 'bill_requested'] as const) {
      await till.ask('kitchen:state', { orderId, state }, manager);
    }
    return (await hotel.room())?.status;
  };
  // A separate meal bill on the first evening, then another on the day of departure: the room's
  // own bill is still open both times. The third meal goes on that bill, so asking for it is
  // asking to leave.
  expect(await serveMeal()).toBe('occupied');
  vi.setSystemTime(march(30, 8));
  expect(await serveMeal()).toBe('occupied');
  expect(await serveMeal(roomBill)).toBe('bill_requested');
});

// Four nights come to 400, of which 100 is on the bill being paid, so 300 waits as unbilled.
it('bills the nights added to a part-paid stay once its payment is over', async () => {
  const { session, orderId } = await hotel.checkIn({ checkOutAt: march(29, 10) });
  await pay(orderId, 40);
  await update(session.id, { checkOutAt: march(32, 10) });
  const { till, cashier } = hotel;
  const detail = await till.ask('stay:detail', { sessionId: session.id }, cashier);
  expect([(await bill(orderId)).total, detail.unbilled]).toEqual([100, 300]);
  // Reopening lets the bill take the waiting nights without losing the 40 already paid. The next
  // 60 would have settled the old total, but is now a part payment again.
  await till.ask('stay:sync', { sessionId: session.id, reopen: true }, cashier);
  expect(await bill(orderId)).toMatchObject({ status: 'open', total: 400, paid: 40 });
  await pay(orderId, 60);
  expect((await bill(orderId)).status).toBe('tendering');
});

// For 5 nights the line discount is 100, so for one it is 20. The bill's discount of 41 is a tenth
// of 500 − 100 + 10 = 410, so on 100 − 20 + 10 = 90 it is 9.
it('keeps discounts in proportion to the stay, up to what was given', async () => {
  const { session, orderId } = await hotel.checkIn({ checkOutAt: march(33, 10) });
  const [nights] = await savedLines(orderId);
  const lines = [{ ...nights, discount: 100, notes: 'Sea view' } as LineInput, TEA];
  await save(session.id, lines, { id: orderId, orderDiscount: 41 });
  const figures = async () => {
    const { items, discount } = await bill(orderId);
    return [items[0]?.qty, items[0]?.discount, items[0]?.notes, discount];
  };
  const leaveOn = (day: number) => update(session.id, { checkOutAt: march(day, 10) });

  await leaveOn(29);
  expect(await figures()).toEqual([1, 20, 'Sea view', 9]);
  // A change on the register leaves the bill's discount as it was given.
  await save(session.id, [...(await savedLines(orderId)), { ...TEA, lineId: 'more' }], {
    id: orderId,
    orderDiscount: 9,
  });
  // Goes past the 5 nights that the discounts were given for and back again. They must return to
  // 100 and 41, neither grown by the longer stay nor raised for the second tea.
  for (const day of [35, 33]) await leaveOn(day);
  expect(await figures()).toEqual([5, 100, 'Sea view', 41]);

  // Late hours come and go.
  vi.setSystemTime(march(33, 12));
  await sync(session.id);
  expect(await linesOf(orderId)).toContainEqual(['stay:late', 20]);
  await update(session.id, { autoLate: false });
  expect(await figures()).toEqual([5, 100, 'Sea view', 41]);
});

// The free night leaves the bill, and the register then saves that bill with tea alone. Its
// discount still has to come back with the night: two nights are added, 200 less 100 is 100.
it('gives an added night free again that the guests had given up', async () => {
  const { session, orderId } = await hotel.checkIn({ checkOutAt: march(29, 10) });
  await pay(orderId, 100);
  const leaveOn = (day: number) => update(session.id, { checkOutAt: march(day, 10) });
  await leaveOn(30);
  const { orderId: added } = await sync(session.id);
  const [night] = await savedLines(added);
  await save(session.id, [{ ...night, discount: 100 } as LineInput], { id: added });
  await leaveOn(29);
  await save(session.id, [TEA], { id: added });
  await leaveOn(31);
  expect(await linesOf(added)).toEqual([
    ['stay:nights', 100],
    ['Tea', 10],
  ]);
});

it('leaves a bill alone that a till with another clock and date format has written', async () => {
  const { session, orderId } = await hotel.checkIn({ checkOutAt: march(29, 14) });
  vi.setSystemTime(march(29, 15, 2));
  await sync(session.id);
  // Gives the dated names another format, as a till with other settings would write them. A
  // difference in the text alone must not make the sync write.
  sql(`UPDATE order_items SET name = replace(name, '(', '(Sat ')`).run();
  const { revision } = await bill(orderId);
  // By this clock 59 minutes have passed, one late hour, while the bill has the two of 15:02. A
  // plain sync leaves the higher count, or two tills would keep undoing each other.
  vi.setSystemTime(march(29, 14, 59));
  expect((await sync(session.id)).charges.lateHours).toBe(1);
  expect((await bill(orderId)).revision).toBe(revision);

  // Changed terms count at once.
  await update(session.id, { checkOutAt: march(29, 14, 1) });
  expect(await linesOf(orderId)).toContainEqual(['stay:late', 10]);
});

// Saving without a session takes the bill off the table, but it still holds the stay's lines. The
// stay has to go on finding it, both to refuse closing and to count the 100 as billed and settled.
it('does not charge the room twice when its bill is detached and paid at the counter', async () => {
  const { session, orderId } = await hotel.checkIn();
  await save(null, await savedLines(orderId), { id: orderId });
  await expect(
    hotel.till.ask('tables:close', { sessionId: session.id }, hotel.cashier),
  ).rejects.toThrow('There is still an unsettled bill on this table.');
  expect((await sync(session.id)).orderId).toBe(orderId);
  await pay(orderId, 100);
  expect((await sync(session.id)).orderId).toBeNull();
  const detail = await hotel.till.ask('stay:detail', { sessionId: session.id }, hotel.cashier);
  expect(detail).toMatchObject({ unbilled: 0, billed: 100, settled: 100 });
});

// A voided bill no longer counts as carrying the night, but a refunded one does. The tea is paid
// first so that no open bill is there to take the room, and a new one has to be made.
it('bills the room again after its bill was voided, but not after a full refund', async () => {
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
  expect((await sync(session.id)).orderId).toBeNull();
  await till.ask('tables:close', { sessionId: session.id }, hotel.cashier);
});
