import type { KitchenItem } from '@shared/routes/kitchen';
import type { LiveRow } from '@shared/routes/live';
import { expect, it } from 'vitest';
import { mergeChanges } from './merge';
import type { Change } from './wire';

/** What one till did to the agreed record: columns of the order, and its child rows. */
interface Edit {
  order?: LiveRow;
  lines?: LiveRow[];
  payments?: LiveRow[];
  ticket?: LiveRow;
}

const TEA = { id: 'tea', product_id: 'p1', name: 'Tea', qty: 1, line_total: 10 };
const STRUCK_OUT = { ...TEA, voided: 1 };
const CAKE = { id: 'cake', product_id: 'p2', name: 'Cake', qty: 1, line_total: 5 };
const SOUP = { id: 'soup', product_id: 'p3', name: 'Soup', qty: 1, line_total: 7 };
const ONE_NIGHT = { id: 'c-nights', product_id: 'stay:nights', name: '1 night', line_total: 90 };
/** A kitchen ticket with one of each of these lines. */
const round = (sentAt: number, lineIds: string[], served: Record<string, number> = {}) => {
  const dish = (lineId: string) => ({ lineId, qty: 1, served: served[lineId] ?? 0, modifiers: [] });
  const payload = JSON.stringify({ sentAt, items: lineIds.map(dish) });
  return { state: 'queued', content_hash: `${sentAt}`, payload };
};
const SENT = round(1, ['tea']);
const AGAIN = round(2, ['tea', 'cake']);
const CASH = { id: 'm1', method: 'cash', amount: 10, tip: 0, status: 'captured' };

const orderCopy = ({ order, lines, payments, ticket }: Edit): Change => ({
  entity: 'orders',
  id: 'o',
  revision: 7,
  rows: {
    orders: [{ id: 'o', status: 'open', total: 10, paid: 0, note: null, ...order }],
    order_items: lines ?? [TEA],
    payments: payments ?? [],
    kitchen_tickets: [{ ...SENT, ...ticket }],
  },
});

const agreedOrder = orderCopy({}).rows;
const merge = (local: Edit, shared: Edit, agreed: Change['rows'] | null = agreedOrder) =>
  mergeChanges(agreed, orderCopy(local), orderCopy(shared))?.rows;

const dishesIn = (rows?: Change['rows']): KitchenItem[] =>
  JSON.parse(String(rows?.kitchen_tickets?.[0]?.payload)).items;

/** How many of each dish the kitchen ticket shows as served, by order line. */
const servedIn = (rows?: Change['rows']) =>
  Object.fromEntries(dishesIn(rows).map(({ lineId, served }) => [lineId, served]));

const PAID: Edit = { order: { status: 'paid', paid: 10 }, payments: [CASH] };
const ACCEPTED: Edit = { ticket: { state: 'preparing' } };
const SERVED: Edit = { ticket: { state: 'served' } };
const SECOND_ROUND: Edit = { order: { total: 15 }, lines: [TEA, CAKE], ticket: AGAIN };
const MORE_TEA: Edit = {
  order: { total: 20 },
  lines: [{ ...TEA, qty: 2, line_total: 20 }],
  ticket: round(2, ['tea']),
};
const PARKED: Edit = { order: { status: 'held' } };
const CHARGED: Edit = { order: { total: 100 }, lines: [ONE_NIGHT, TEA] };
const NOTED: Edit = { order: { note: 'Window' } };
const ROOM_DISCOUNT: Edit = { order: { total: 80 }, lines: [{ ...ONE_NIGHT, discount: 20 }, TEA] };

it.each<[name: string, one: Edit, other: Edit, merged: Edit]>([
  ['a payment and a step in the kitchen', PAID, ACCEPTED, PAID],
  ['a payment and a parked ticket', PAID, PARKED, PAID],
  ['a second round and a step on the first', SECOND_ROUND, ACCEPTED, SECOND_ROUND],
  ['a second round and new room charges', SECOND_ROUND, CHARGED, SECOND_ROUND],
  ['a discount on the room and new room charges', ROOM_DISCOUNT, CHARGED, ROOM_DISCOUNT],
  ['a note and a step in the kitchen', NOTED, ACCEPTED, { ...NOTED, ...ACCEPTED }],
  ['a parked ticket and a step in the kitchen', PARKED, ACCEPTED, { ...PARKED, ...ACCEPTED }],
  ['two steps in the kitchen', SERVED, ACCEPTED, SERVED],
])('merges %s of one order, on whichever till', (_, one, other, merged) => {
  const expected = orderCopy(merged).rows;
  expect([merge(one, other), merge(other, one)]).toEqual([expected, expected]);
});

it.each<[name: string, one: Edit, other: Edit]>([
  ['a payment and a new dish', PAID, SECOND_ROUND],
  ['two payments', PAID, { ...PAID, payments: [{ ...CASH, id: 'm2' }] }],
  [
    'a sale on pay later that two tills booked',
    { order: { status: 'credit', credited_at: 1 } },
    { order: { status: 'credit', credited_at: 2 } },
  ],
  ['a payment and a void', PAID, { order: { status: 'void' } }],
  ['a quantity and a note', MORE_TEA, { lines: [{ ...TEA, notes: 'Hot' }] }],
  [
    'all the money that it comes to',
    { order: { paid: 5 }, payments: [{ ...CASH, amount: 5 }] },
    { order: { paid: 5 }, payments: [{ ...CASH, id: 'm2', amount: 5 }] },
  ],
])('leaves %s on one order to a manager', (_, one, other) => {
  expect([merge(one, other), merge(other, one)]).toEqual([undefined, undefined]);
});

it('takes the sale of a ticket that a restored till has saved again, unless that holds more', () => {
  expect(merge(PARKED, PAID, null)).toEqual(orderCopy(PAID).rows);
  expect([merge(SECOND_ROUND, PAID, null), merge(MORE_TEA, PAID, null)]).toEqual([
    undefined,
    undefined,
  ]);
});

const laterAt = (at: number): Edit => ({
  order: { status: 'credit', credited_at: at },
  lines: [ONE_NIGHT],
});
const emptiedBy = (name: string): Edit => ({
  order: { status: 'void', note: `Emptied by ${name}`, user_id: name },
  lines: [STRUCK_OUT],
});

it.each<[name: string, ours: Edit, theirs: Edit]>([
  ['a stay without goods that both put on pay later', laterAt(1), laterAt(2)],
  ['a ticket that both emptied', emptiedBy('Ann'), emptiedBy('Bob')],
])("takes another till's copy of %s", (_, ours, theirs) => {
  expect(merge(ours, theirs)).toEqual(orderCopy(theirs).rows);
});

it('unites the dishes, money and kitchen rounds that two tills add to one open bill', () => {
  const share = { ...CASH, amount: 4 };
  const bar: Edit = {
    order: { total: 17, status: 'tendering', paid: 4 },
    lines: [TEA, SOUP],
    payments: [share],
    // The kitchen has cooked this round.
    ticket: { ...round(3, ['tea', 'soup']), state: 'served' },
  };
  for (const united of [merge(bar, SECOND_ROUND), merge(SECOND_ROUND, bar)]) {
    expect(united).toMatchObject({
      orders: [{ total: 22, paid: 4, status: 'tendering' }],
      payments: [share],
      kitchen_tickets: [{ state: 'queued' }],
    });
    expect(united?.order_items?.map(({ id }) => id).sort()).toEqual(['cake', 'soup', 'tea']);
    expect(servedIn(united)).toEqual({ tea: 1, soup: 1, cake: 0 });
  }
});

it.each<[name: string, agreed: Edit, one: Edit, other: Edit]>([
  [
    'was filled again on both',
    { order: { total: 0, user_id: 'bob' }, lines: [STRUCK_OUT] },
    { order: { total: 5, user_id: 'ann' }, lines: [CAKE] },
    { order: { total: 7, user_id: 'eve' }, lines: [SOUP] },
  ],
  [
    'got more on another',
    { order: { user_id: 'ann' } },
    { order: { total: 0, user_id: 'bob' }, lines: [STRUCK_OUT] },
    { order: { total: 22, user_id: 'ann' }, lines: [TEA, CAKE, SOUP] },
  ],
])('keeps what is on an emptied order that %s', (_, agreed, one, other) => {
  const before = orderCopy(agreed).rows;
  for (const united of [merge(one, other, before), merge(other, one, before)]) {
    expect(united?.orders).toMatchObject([
      { total: 12, user_id: expect.stringMatching('ann|eve') },
    ]);
    expect(united?.order_items?.map(({ id }) => id).sort()).toEqual(['cake', 'soup']);
  }
});

it.each([2, 3])(
  'adds up what two waiters put on one line, also if it is the same: 2 and %d',
  (qty) => {
    const more: Edit = {
      order: { total: qty * 10 },
      lines: [{ ...TEA, qty, line_total: qty * 10 }],
      ticket: round(3, ['tea']),
    };
    for (const merged of [merge(MORE_TEA, more), merge(more, MORE_TEA)]) {
      expect(merged).toMatchObject({
        orders: [{ total: (qty + 1) * 10 }],
        order_items: [{ ...TEA, qty: qty + 1, line_total: (qty + 1) * 10 }],
      });
      expect(dishesIn(merged)).toMatchObject([{ lineId: 'tea', qty: qty + 1 }]);
    }
    expect(merge(more, more), 'of a till that was restored').toEqual(orderCopy(more).rows);
  },
);

const THIRD_ROUND: Edit = {
  order: { total: 20 },
  lines: [TEA, CAKE, { ...CAKE, id: 'pie' }],
  ticket: round(3, ['tea', 'cake', 'pie']),
};

it.each<[name: string, agreed: Edit, sent: Edit, other: Edit, served: Record<string, number>]>([
  ['the last round', {}, SECOND_ROUND, SERVED, { tea: 1, cake: 0 }],
  [
    'a round before the last',
    SECOND_ROUND,
    THIRD_ROUND,
    { ...SECOND_ROUND, ticket: round(2, ['tea', 'cake'], { tea: 1 }) },
    { tea: 1, cake: 0, pie: 0 },
  ],
  // The waiter knew that it was served. The guests sent it back.
  [
    'nothing since',
    SERVED,
    SECOND_ROUND,
    { ticket: { state: 'bill_requested' } },
    { tea: 0, cake: 0 },
  ],
])(
  'tells the chef what was served when another till had finished %s',
  (_, agreed, sent, other, served) => {
    const before = orderCopy(agreed).rows;
    for (const merged of [merge(sent, other, before), merge(other, sent, before)]) {
      expect(servedIn(merged)).toEqual(served);
      expect(merged).toMatchObject({ kitchen_tickets: [{ state: 'queued' }] });
    }
  },
);

it('keeps a payment screen open while another till rewrites the room charges', () => {
  const tendering: Edit = { order: { status: 'tendering' } };
  expect(merge(tendering, CHARGED)).toEqual(orderCopy(tendering).rows);
});

it("merges a hotel's new dish with room charges that took the service charge off", () => {
  const bill = { business_type: 'hotel', service_charge: 1 };
  const dish: Edit = { order: bill, lines: [TEA, CAKE] };
  const charged: Edit = { order: { ...bill, service_charge: 0 }, lines: [ONE_NIGHT, TEA] };
  const agreed = orderCopy({ order: bill }).rows;
  expect(merge(dish, charged, agreed)).toEqual(orderCopy(dish).rows);
});

it('unites a dish and a payment on the bill of guests whose new room both tills have put on it', () => {
  const agreed = orderCopy({ lines: [ONE_NIGHT] }).rows;
  const moved = { ...ONE_NIGHT, name: 'Room 201' };
  const dish: Edit = { order: { total: 15 }, lines: [moved, CAKE] };
  const deposit: Edit = { order: { paid: 4 }, lines: [moved], payments: [{ ...CASH, amount: 4 }] };
  for (const united of [merge(dish, deposit, agreed), merge(deposit, dish, agreed)]) {
    expect(united).toMatchObject({
      orders: [{ total: 15, paid: 4 }],
      order_items: [moved, CAKE],
      payments: deposit.payments,
    });
  }
});

it('merges a room bill that both tills started once somebody has paid one, but not two sales', () => {
  const started: Edit = { lines: [ONE_NIGHT] };
  const paid: Edit = { ...PAID, ...started };
  const expected = orderCopy(paid).rows;
  expect([merge(started, paid, null), merge(paid, started, null)]).toEqual([expected, expected]);
  expect(merge({ lines: [CAKE] }, PAID, null)).toBeUndefined();
});

const MEMBER = { name: 'Ann', phone: '1', points: 10, total_spend: 10.1 };
const COVER = { guests: 2, status: 'open', closed_at: null, server_id: 'noor' };
const ROOM = { status: 'occupied', cleaning_cycle: null };
const DIRTY = { status: 'needs_bussing' };
const TASK = { status: 'pending', note: '', version: 1, updated_at: 1 };

it.each<
  [Change['entity'], agreed: LiveRow, local: LiveRow, shared: LiveRow, merged: LiveRow | null]
>([
  [
    'customers',
    MEMBER,
    { points: 15, total_spend: 15.2, phone: '2' },
    { points: 15, total_spend: 15.3, name: 'Anna' },
    { name: 'Anna', phone: '2', points: 20, total_spend: 20.4 },
  ],
  ['customers', MEMBER, { phone: '2' }, { phone: '3' }, null],
  [
    'table_sessions',
    COVER,
    { guests: 3 },
    { status: 'closed', closed_at: 5 },
    { guests: 3, status: 'closed', closed_at: 5 },
  ],
  [
    'table_sessions',
    COVER,
    { status: 'closed', closed_at: 4 },
    { status: 'closed', closed_at: 5 },
    { status: 'closed', closed_at: 5 },
  ],
  // This till doesn't know the waiter yet.
  [
    'table_sessions',
    COVER,
    { guests: 3, server_id: null },
    { guests: 2, check_out_at: 9 },
    { guests: 3, check_out_at: 9, server_id: 'noor' },
  ],
  [
    'housekeeping_tasks',
    TASK,
    { note: 'Cot', version: 2, updated_at: 2 },
    { status: 'in_progress', version: 2, updated_at: 3 },
    { note: 'Cot', status: 'in_progress', version: 3, updated_at: 3 },
  ],
  ['housekeeping_tasks', TASK, { status: 'in_progress' }, { status: 'completed' }, null],
  // Both tills have checked the same guests out.
  [
    'tables',
    ROOM,
    { ...DIRTY, cleaning_cycle: 'a' },
    { ...DIRTY, cleaning_cycle: 'b' },
    { ...DIRTY, cleaning_cycle: 'b' },
  ],
  // Another till has approved the cleaning, and the next guests have already left here.
  [
    'tables',
    { ...DIRTY, cleaning_cycle: 'a' },
    { cleaning_cycle: 'b' },
    { status: 'available', cleaning_cycle: null },
    { status: 'available', cleaning_cycle: 'b' },
  ],
])('merges %s by column: %j, %j and %j give %j', (entity, agreed, local, shared, merged) => {
  const copy = (changes: LiveRow): Change => ({
    entity,
    id: 'r',
    revision: 7,
    rows: { [entity]: [{ id: 'r', check_out_at: null, ...agreed, ...changes }] },
  });
  const result = mergeChanges(copy({}).rows, copy(local), copy(shared));
  expect(result?.rows[entity]).toEqual(merged ? copy(merged).rows[entity] : undefined);
});

it("unites a cleaning task's history, and keeps a removal only if nobody else changed the record", () => {
  const task = (...events: string[]): Change => ({
    entity: 'housekeeping_tasks',
    id: 't',
    revision: 7,
    rows: {
      housekeeping_tasks: [{ id: 't', ...TASK }],
      housekeeping_events: events.map((id) => ({ id, task_id: 't' })),
    },
  });
  const agreed = task('asked');
  const merged = mergeChanges(agreed.rows, task('asked', 'here'), task('asked', 'there'));
  expect(merged?.rows.housekeeping_events?.map(({ id }) => id)).toEqual(['asked', 'here', 'there']);

  const removed = { ...agreed, rows: { housekeeping_tasks: [], housekeeping_events: [] } };
  expect(mergeChanges(agreed.rows, removed, agreed)).toEqual(removed);
  expect(mergeChanges(agreed.rows, removed, task('asked', 'there'))).toBeNull();
});

it('keeps a table that one till removed while the other seated guests', () => {
  const table = (...rows: LiveRow[]): Change => ({
    entity: 'tables',
    id: 't',
    revision: 7,
    rows: { tables: rows },
  });
  const [free, taken, removed] = [
    table({ status: 'available' }),
    table({ status: 'occupied' }),
    table(),
  ];
  expect(mergeChanges(free.rows, taken, removed)).toEqual(taken);
  expect(mergeChanges(free.rows, removed, taken)).toEqual(taken);
  expect(mergeChanges(free.rows, removed, removed)).toEqual(removed);
  expect(mergeChanges(free.rows, removed, table({ status: 'available', seats: 9 }))).toBeNull();
});

it('merges a cleaning task that both tills created and one has worked on', () => {
  const created = { kind: 'turnover', assigned_to: null, priority: 'normal', checklist: '{}' };
  const copy = (changes: LiveRow): Change => ({
    entity: 'housekeeping_tasks',
    id: 't',
    revision: 7,
    rows: { housekeeping_tasks: [{ id: 't', ...created, ...TASK, ...changes }] },
  });
  const started = copy({ status: 'in_progress', assigned_to: 'rosa', version: 3 });
  for (const copies of [
    [copy({}), started],
    [started, copy({})],
  ] as const) {
    const merged = mergeChanges(null, ...copies);
    expect(merged?.rows.housekeeping_tasks).toEqual(started.rows.housekeeping_tasks);
  }
});
