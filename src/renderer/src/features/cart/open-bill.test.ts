// Putting a cover's bill on the register, tested against a real main process.
import type { Product } from '@shared/routes/catalog';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { openShop } from '../../../../../test/shop';
import { startTill, type TestTill } from '../../../../../test/till';
import { useDialogs } from '../../state/dialogs';
import { useApp } from '../../state/store';
import { useToasts } from '../../state/toasts';
import { useCart } from './cart';
import { followTable } from './catch-up';
import { closeCover } from './close-cover';
import { followCover, ticketLabel } from './cover';
import { lockTill, recoverTickets } from './lock';
import { openBill, resumeParked } from './open-bill';
import { putAway } from './park';
import { saveTicket } from './save-ticket';

let till: TestTill;
let token: string;
let soup: Product;
let failingRoute: string | null;
/** How the user answers the question, and how often it was asked. */
let user: { agrees: boolean; asked: number; parks?: boolean };

beforeAll(async () => {
  till = await startTill();
  token = (await openShop(till, { businessType: 'restaurant' })).manager;
  soup = await till.ask('catalog:saveProduct', { name: 'Soup', price: 6 }, token);
  const invoke = async (route: string, payload: unknown) => {
    if (route === failingRoute) return { ok: false, error: 'The disk is full.' };
    // The tests share one session, which locking must not end.
    if (route === 'auth:logout') return { ok: true };
    return till.invoke(route as never, payload as never, token);
  };
  vi.stubGlobal('location', { hash: '#/' });
  vi.stubGlobal('window', Object.assign(new EventTarget(), { api: { invoke, setToken() {} } }));
  useDialogs.subscribe(({ confirm }) => {
    if (!confirm) return;
    user.asked++;
    if (user.parks) confirm.other?.choose();
    confirm.answer(user.agrees);
  });
});
afterAll(() => till.stop());

beforeEach(() => {
  failingRoute = null;
  user = { agrees: false, asked: 0 };
  cart().clear();
});

const cart = () => useCart.getState();
const quantity = () => cart().itemCount();
const statusOf = async (id: string) => (await till.ask('orders:get', { id }, token))?.status;

async function seat(code: string, guests = 2) {
  const table = await till.ask('tables:save', { code, name: 'Window' }, token);
  return { sessionId: (await till.ask('tables:seat', { tableId: table.id, guests }, token)).id };
}

/** Saves a bill as another screen would. */
async function saveBill(cover: { sessionId: string }, qty: number, id?: string): Promise<string> {
  const lines = [{ name: 'Soup', qty, unitPrice: 6, taxRate: 0, seat: 3 }];
  const order = { id, businessType: 'restaurant', mode: 'dine_in', lines } as const;
  return (await till.ask('orders:save', { ...order, tableSessionId: cover.sessionId }, token)).id;
}

it('loads the newest unsettled bill, and starts a new one once all are settled', async () => {
  const cover = await seat('T1', 4);
  const [older, newer] = [await saveBill(cover, 1), await saveBill(cover, 2)];
  await till.ask('orders:hold', { id: older }, token);
  const bound = { tableSessionId: cover.sessionId, tableLabel: 'Window · T1', guests: 4 };

  for (const orderId of [newer, older, null]) {
    expect(await openBill(cover)).toBe(true);
    expect(cart()).toMatchObject({ ...bound, orderId, mode: 'dine_in' });
    if (!orderId) break;
    expect(await statusOf(orderId)).toBe('open');
    await till.ask('orders:void', { id: orderId, reason: 'Walked out' }, token);
  }
  expect([quantity(), user.asked]).toEqual([0, 0]);
});

it('opens the order of a kitchen ticket under its own table, with every seat in use', async () => {
  const [three, five] = [await seat('T3', 6), await seat('T5', 2)];
  await saveBill(three, 1);
  const orderId = await saveBill(five, 2);
  await saveBill(five, 3);
  await openBill(three);
  await openBill({ orderId });
  expect(cart()).toMatchObject({ orderId, tableLabel: 'Window · T5', guests: 3 });
  expect(user.asked).toBe(0);
});

const namesOn = async (id: string | null) =>
  (await till.ask('orders:get', { id: id ?? '' }, token))?.items.map(({ name }) => name);

it('saves what was rung up on its own table when another one is opened', async () => {
  const [own, other] = [await seat('T6'), await seat('T7')];
  const orderId = await saveBill(own, 1);
  await openBill(own);
  cart().addProduct(soup);
  cart().setDiscount(0, 10);
  expect([await openBill(own), quantity()]).toEqual([true, 2]);
  // Another screen changes the bill meanwhile.
  await saveBill(own, 5, orderId);
  expect([await openBill(other), quantity()]).toEqual([true, 0]);
  expect(await namesOn(orderId)).toEqual(['Soup', 'Soup']);
  expect(user.asked).toBe(0);
});

it('asks before it drops lines that are on no order and no table, and parks any other', async () => {
  const cover = await seat('T13');
  cart().addProduct(soup);
  expect([await openBill(cover), quantity(), user.asked]).toEqual([false, 1, 1]);
  const first = (await saveTicket()).id;
  expect([await openBill(cover), user.asked]).toEqual([true, 1]);

  // The wrong parked ticket, then the right one.
  cart().clear();
  cart().addProduct(soup);
  const second = await saveTicket();
  await resumeParked((await till.ask('orders:get', { id: first }, token)) ?? second);
  expect([cart().orderId, await statusOf(first)]).toEqual([first, 'open']);
  await resumeParked(second);
  expect([cart().orderId, await statusOf(first), user.asked]).toEqual([second.id, 'held', 1]);

  cart().clear();
  cart().addProduct(soup, { qty: 7 });
  user = { agrees: true, asked: 0, parks: true };
  expect([await openBill(cover), cart().tableSessionId]).toEqual([true, cover.sessionId]);
  const [parked] = await till.ask('orders:held', null, token);
  expect(parked?.subtotal).toBe(7 * 6);
});

it('has a parked ticket on the register before it stops being parked, in case the page reloads', async () => {
  cart().addProduct(soup);
  const parked = await saveTicket();
  await putAway();
  failingRoute = 'orders:resume';
  await resumeParked(parked);
  expect(await statusOf(parked.id)).toBe('held');
  expect(await till.ask('orders:draft', null, token)).toMatchObject({ orderId: parked.id });
});

it('opens the bill that was chosen last, and a double tap once', async () => {
  const [first, second] = [await seat('T27'), await seat('T28')];
  await saveBill(first, 1);
  const orderId = await saveBill(second, 2);
  const opened = await Promise.all([first, first, second, second].map((cover) => openBill(cover)));
  expect(opened).toEqual([false, false, true, false]);
  expect(cart()).toMatchObject({ orderId, tableLabel: 'Window · T28', lines: [{ qty: 2 }] });
  const opening = openBill(first);
  location.hash = '#/reports';
  expect(await opening, 'the user has gone to another page').toBe(false);
});

it('puts each dish on the table that was chosen before it, however late that opens', async () => {
  const [first, second] = [await seat('T30'), await seat('T31')];
  const opening = openBill(first);
  cart().addProduct(soup);
  const next = openBill(second);
  cart().addProduct(soup, { qty: 2 });
  await Promise.all([opening, next]);
  expect(cart()).toMatchObject({ tableLabel: 'Window · T31', lines: [{ qty: 2 }] });
  await openBill(first);
  expect(cart().lines).toMatchObject([{ qty: 1 }]);
});

it('keeps a change to a parked ticket whose goods have just appeared', async () => {
  cart().addProduct(soup);
  const parked = await saveTicket();
  await putAway();
  const stop = useCart.subscribe(({ lines: [line] }) => {
    if (!line) return;
    stop();
    queueMicrotask(() => {
      cart().setQty(line.lineId, 3);
      cart().setDiscount(0, 10);
    });
  });
  await resumeParked(parked);
  expect(cart()).toMatchObject({ lines: [{ qty: 3 }], orderDiscountPct: 10 });
});

it('puts all that a party orders on one bill, whichever till started it', async () => {
  const cover = await seat('T14');
  await openBill(cover);
  const orderId = await saveBill(cover, 2);
  cart().addProduct(soup, { qty: 5 });
  cart().setDiscount(0, 10);
  cart().setCustomer(null, 'Lena');
  await putAway();
  expect(await namesOn(orderId)).toEqual(['Soup', 'Soup']);
  // What the guest was promised here, and no more: it isn't taken off the other dishes.
  expect(await till.ask('orders:get', { id: orderId }, token)).toMatchObject({
    customerName: 'Lena',
    discount: 3,
  });
});

it('keeps what was rung up after the table was paid elsewhere, on the table while it is open', async () => {
  const cover = await seat('T15');
  const orderId = await saveBill(cover, 1);
  await openBill(cover);
  cart().addProduct(soup);
  const paid = (await till.ask('orders:tender', { orderId, method: 'card', amount: 7 }, token))
    .order;
  await openBill(cover);
  expect(cart()).toMatchObject({ orderId: null, tableSessionId: cover.sessionId });
  expect(quantity()).toBe(1);
  // Its payment was the end of the visit for the other till only.
  await closeCover(paid);
  await putAway();
  const space = (await till.ask('tables:list', null, token)).find(({ code }) => code === 'T15');
  expect(await namesOn(space?.session?.unsettledOrderId ?? null)).toEqual(['Soup']);
});

it('parks a ticket whose table was closed, also one that an outage left there', async () => {
  const cover = await seat('T16');
  await openBill(cover);
  cart().addProduct(soup);
  await till.ask('tables:close', cover, token);
  await putAway();
  const held = () => till.ask('orders:held', null, token);
  expect((await held())[0]).toMatchObject({ tableSessionId: null, items: [{ name: 'Soup' }] });

  const stranded = await saveBill(cover, 4);
  const [listed] = await held();
  expect(listed).toMatchObject({ id: stranded, status: 'open' });
  if (listed) await resumeParked(listed);
  expect(cart()).toMatchObject({ orderId: stranded, tableSessionId: null });
  expect((await held()).map(({ id }) => id)).not.toContain(stranded);
});

it('lets a table be closed whose last dish was taken off', async () => {
  const cover = await seat('T17');
  await saveBill(cover, 1);
  await openBill(cover);
  cart().removeLine(cart().lines[0]?.lineId ?? '');
  expect([await openBill(cover), quantity()]).toEqual([true, 0]);
  await putAway();
  await till.ask('tables:close', cover, token);
});

it('follows a cover that another screen moves, and lets go of it once it is closed', async () => {
  const { sessionId } = await seat('T11');
  await openBill({ sessionId });
  const { id: toTableId } = await till.ask('tables:save', { code: 'T12', name: 'Bar' }, token);
  await till.ask('tables:transfer', { sessionId, toTableId }, token);
  await followCover(sessionId);
  expect(cart().tableLabel).toBe('Bar · T12');

  cart().addProduct(soup);
  await till.ask('tables:close', { sessionId }, token);
  await followCover(sessionId);
  expect(await saveTicket()).toMatchObject({ tableSessionId: null, items: [{ name: 'Soup' }] });
});

it('clears a bill that another screen settled, and keeps what was added since as a counter order', async () => {
  const cover = await seat('T18');
  for (const added of [0, 1]) {
    const id = await saveBill(cover, 1);
    await openBill(cover);
    if (added) cart().addProduct(soup);
    await till.ask('orders:tender', { orderId: id, method: 'cash', amount: 9 }, token);
    if (added) await till.ask('tables:close', cover, token);
    await followTable(cover.sessionId);
    expect([quantity(), cart().orderId]).toEqual([added, null]);
  }
  const titles = useToasts.getState().toasts.map(({ title }) => title);
  expect(titles.slice(-3)).toEqual([
    expect.stringMatching(/^Ticket .* has been closed\.$/),
    'The items added since then are still to be paid.',
    'Window · T18 was closed on another screen.',
  ]);
});

it('shows what guests who were seated here have ordered elsewhere', async () => {
  const cover = await seat('T26');
  await openBill(cover);
  const orderId = await saveBill(cover, 2);
  await followTable(cover.sessionId);
  expect(cart()).toMatchObject({ orderId, lines: [{ qty: 2 }], tableLabel: 'Window · T26' });
});

it('tells whoever signs out, and whoever is next, of dishes that were not sent, and only of those', async () => {
  useApp.setState({ settings: await till.ask('settings:get', null, token) });
  await recoverTickets('sam');
  const cover = await seat('T19');
  await saveBill(cover, 1);
  useToasts.setState({ toasts: [] });
  await openBill(cover);
  await recoverTickets('noor');
  await openBill(cover);
  cart().addProduct(soup);
  // As a look at the bill does.
  await saveTicket();
  await recoverTickets('sam');
  const unsent = [{ detail: 'Its last changes were not sent to the kitchen.' }];
  expect(useToasts.getState().toasts).toMatchObject(unsent);

  useToasts.setState({ toasts: [] });
  await openBill(cover);
  cart().addProduct(soup);
  await lockTill();
  expect(quantity()).toBe(0);
  expect(useToasts.getState().toasts).toMatchObject(unsent);
  useToasts.setState({ toasts: [] });
  await recoverTickets('sam');
  expect(useToasts.getState().toasts).toMatchObject(unsent);
});

it('calls no ticket closed that was only put away while its table was looked up', async () => {
  const cover = await seat('T20');
  await saveBill(cover, 1);
  await openBill(cover);
  useToasts.setState({ toasts: [] });
  const following = followTable(cover.sessionId);
  cart().clear();
  await following;
  expect(useToasts.getState().toasts).toEqual([]);
});

it('never brings a bill back that was put away while it was read again', async () => {
  const cover = await seat('T29');
  const orderId = await saveBill(cover, 1);
  await openBill(cover);
  const reading = cart().hydrateFrom(orderId, { keepsChanges: true });
  cart().clear();
  await reading;
  expect(cart().orderId).toBeNull();
});

it('keeps the next ticket off an order whose save returns after the register was cleared', async () => {
  cart().addProduct(soup, { qty: 3 });
  const saving = saveTicket();
  cart().clear();
  cart().addProduct(soup);
  const { id } = await saving;
  expect((await saveTicket()).id).not.toBe(id);
  expect(await till.ask('orders:get', { id }, token)).toMatchObject({ items: [{ qty: 3 }] });
});

it.each([
  ['Table B07', 'B07', 'Table B07'],
  ['Patio (b07)', 'B07', 'Patio (b07)'],
  ['Room 101', '10', 'Room 101 · 10'],
])('heads a ticket at %s, code %s, with %s', (name, code, label) => {
  expect(ticketLabel({ name, code })).toBe(label);
});

it('parks a saved counter ticket with its latest lines, and stays on any failure', async () => {
  const cover = await seat('T8');
  await saveBill(cover, 5);
  cart().addProduct(soup);
  const { id } = await saveTicket();
  cart().addProduct(soup);

  for (failingRoute of ['tables:list', 'orders:get', 'orders:save', 'orders:hold']) {
    expect([await openBill(cover), cart().orderId, quantity()]).toEqual([false, id, 2]);
  }
  failingRoute = null;
  expect([await openBill(cover), quantity(), user.asked]).toEqual([true, 5, 0]);
  const [parked] = await till.ask('orders:held', null, token);
  expect(parked).toMatchObject({ id, items: [{ qty: 2 }] });
});
