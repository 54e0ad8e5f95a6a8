import type { KitchenTicketState } from '@shared/routes/kitchen';
import type { CartOrder, LineInput } from '@shared/routes/orders';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { openShop, type ShopTokens, signIn } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { sql } from '../../database/sql';
import { loginVerifiedOwner, provisionOwner } from '../accounts/override';

let till: TestTill;
let as: ShopTokens & { chef: string; waitress: string };
let soup: LineInput & { productId: string };
let pie: typeof soup;

beforeAll(async () => {
  till = await startTill();
  const tokens = await openShop(till, { businessType: 'restaurant' });
  const hire = async (name: string, role: 'chef' | 'waitress', pin: string) =>
    signIn(till, pin, (await till.ask('staff:create', { name, role, pin }, tokens.admin)).id);
  as = {
    ...tokens,
    chef: await hire('Kofi', 'chef', '4444'),
    waitress: await hire('Lena', 'waitress', '5555'),
  };
  const dish = async (name: string) => {
    const { id } = await till.ask('catalog:saveProduct', { name, price: 10 }, as.manager);
    return { productId: id, name, qty: 1, unitPrice: 10 };
  };
  soup = await dish('Soup');
  pie = await dish('Pie');
});
afterEach(() => {
  vi.useRealTimers();
  for (const table of ['kitchen_tickets', 'menu_availability', 'menu_prep', 'audit_log']) {
    sql(`DELETE FROM ${table}`).run();
  }
});
afterAll(() => till.stop());

const save = (lines: LineInput[], more: Partial<CartOrder> = {}, token = as.waitress) =>
  till.ask('orders:save', { businessType: 'restaurant', mode: 'dine_in', lines, ...more }, token);
const send = (orderId: string, token = as.waitress) => till.ask('kitchen:send', { orderId }, token);
const move = (orderId: string, state: KitchenTicketState, token = as.manager) =>
  till.ask('kitchen:state', { orderId, state }, token);
const queue = (token = as.chef) => till.ask('kitchen:list', null, token);
const setMinutes = (productId: string, minutes: number | null, token = as.chef) =>
  till.ask('kitchen:prepTime', { productId, minutes }, token);
const audited = () =>
  sql<{ action: string }>(`SELECT action FROM audit_log ORDER BY rowid`)
    .all()
    .map(({ action }) => action);

async function sendNew(lines: LineInput[], more?: Partial<CartOrder>): Promise<string> {
  const { id } = await save(lines, more);
  await send(id);
  return id;
}

it('takes a ticket through its stages in order, each by its own team', async () => {
  const table = await till.ask('tables:save', { code: 'T5', name: 'Window' }, as.manager);
  const cover = await till.ask('tables:seat', { tableId: table.id, guests: 2 }, as.waitress);
  await setMinutes(soup.productId, 12.6);
  await setMinutes(pie.productId, 5);
  const { id } = await save([soup, pie], { tableSessionId: cover.id, note: 'Birthday' });
  await expect(move(id, 'preparing')).rejects.toThrow('Send the order to the kitchen first.');
  await expect(send(id, as.chef)).rejects.toThrow('Only service or counter staff');
  await send(id);
  expect(await queue()).toMatchObject([
    { table: 'Window', server: 'Lena', state: 'queued', note: 'Birthday', prepMinutes: 13 },
  ]);

  await expect(move(id, 'ready')).rejects.toThrow('moved to a different stage');
  await expect(move(id, 'returned')).rejects.toThrow('Use "Send back"');
  for (const [state, allowed, refused] of [
    ['preparing', as.chef, as.cashier],
    ['ready', as.chef, as.waitress],
    ['served', as.waitress, as.chef],
    ['bill_requested', as.waitress, as.chef],
  ] as const) {
    await expect(move(id, state, refused)).rejects.toThrow('belongs to kitchen or service staff');
    await move(id, state, allowed);
    await move(id, state, allowed);
  }
  expect(await queue()).toMatchObject([{ state: 'bill_requested', startedAt: expect.any(Number) }]);
  expect(await till.ask('tables:list', null, as.chef)).toMatchObject([
    { status: 'bill_requested' },
  ]);
  expect(audited().slice(-5)).toEqual(['kitchen.sent', ...Array(4).fill('kitchen.status')]);

  await till.ask('orders:tender', { orderId: id, method: 'cash', amount: 100 }, as.cashier);
  expect(await queue()).toEqual([]);
  await expect(move(id, 'served')).rejects.toThrow('This order is already closed.');
  await expect(send(id)).rejects.toThrow('This order is already paid.');
});

const OAT = { groupId: 'g', groupName: 'Milk', modifierId: 'm', name: 'Oat', priceDelta: 0 };

it.each([
  ['nothing', {}, 'preparing'],
  ['the price', { unitPrice: 8 }, 'preparing'],
  ['the quantity', { qty: 2 }, 'queued'],
  ['the note', { notes: 'No salt' }, 'queued'],
  ['a modifier', { modifiers: [OAT] }, 'queued'],
  ['the seat', { seat: 2 }, 'queued'],
])('sends again after changing %s', async (_, change, state) => {
  const id = await sendNew([soup]);
  await move(id, 'preparing');
  await save([{ ...soup, ...change }], { id });
  expect((await queue())[0]?.items).toMatchObject([{ qty: 1, notes: null, modifiers: [] }]);
  const { unchanged, revision } = await send(id);
  expect(unchanged).toBe(state === 'preparing');
  expect(await queue()).toMatchObject([
    { state, startedAt: unchanged ? expect.any(Number) : null },
  ]);
  expect(await till.ask('orders:get', { id }, as.waitress)).toMatchObject({ revision });
});

it('sends an order back, and blocks its dishes until they are available again', async () => {
  const custom = await till.ask('catalog:customItem', null, as.waitress);
  const special = { productId: custom.id, name: 'Special', qty: 1, unitPrice: 4 };
  const orderId = await sendNew([pie, soup, { ...pie, seat: 1 }, special]);
  const sendBack = (items: string[], token = as.chef) =>
    till.ask('kitchen:return', { orderId, items, reason: ' ', markUnavailable: true }, token);
  await expect(sendBack(['Pie'], as.waitress)).rejects.toThrow('Only kitchen staff');
  await expect(sendBack([' '])).rejects.toThrow('Choose the items');
  await sendBack([' Soup ', 'Pie', 'Soup', 'Special']);
  expect((await queue())[0]?.returned).toMatchObject({
    items: ['Soup', 'Pie', 'Special'],
    reason: 'Out of stock in the kitchen',
    by: 'Kofi',
  });
  await expect(sendBack(['Pie'])).rejects.toThrow('Only an order still in the kitchen');
  await expect(move(orderId, 'queued')).rejects.toThrow('moved to a different stage');

  const switchOn = (productId: string, token = as.chef) =>
    till.ask('kitchen:available', { productId, available: true }, token);
  await expect(send(orderId)).rejects.toThrow('Not available now: Pie, Soup. Remove them before');
  await expect(switchOn(pie.productId, as.waitress)).rejects.toThrow('Only kitchen staff');
  await switchOn(pie.productId);
  await expect(send(orderId)).rejects.toThrow('Not available now: Soup. Remove it before');
  await switchOn(soup.productId);
  expect(await send(orderId)).toMatchObject({ unchanged: false });
  expect(await queue()).toMatchObject([{ state: 'queued', returned: null }]);
});

const serve = async (id: string) => {
  for (const state of ['preparing', 'ready', 'served'] as const) await move(id, state);
};

it('sends the next round after a dish that was served has sold out, unless it is to be remade', async () => {
  const setPie = (available: boolean) =>
    till.ask('kitchen:available', { productId: pie.productId, available }, as.chef);
  const first = { ...pie, lineId: 'eaten' };
  const id = await sendNew([first]);
  await serve(id);
  await setPie(false);
  const sendRound = async (lines: LineInput[]) => {
    await save(lines, { id });
    return send(id);
  };
  await expect(sendRound([pie])).rejects.toThrow('Not available now: Pie.');
  expect(await sendRound([first, soup])).toMatchObject({ unchanged: false });
  const second = { ...pie, lineId: 'second', seat: 2 };
  await expect(sendRound([first, soup, second])).rejects.toThrow(
    'Not available now: 1 more Pie. Remove it before sending.',
  );

  // The kitchen sends the second pie back; the first one has been eaten.
  await setPie(true);
  await send(id);
  const returned = { orderId: id, items: ['Pie'], markUnavailable: true };
  await till.ask('kitchen:return', returned, as.chef);
  await expect(send(id)).rejects.toThrow('Not available now: 1 more Pie.');
  expect(await sendRound([first, soup])).toMatchObject({ unchanged: false });
});

/** Saves the order's lines and sends them. Returns what the board says of each dish. */
async function sendRound(id: string, ...lines: LineInput[]) {
  await save(lines, { id });
  await send(id);
  const [ticket] = await queue();
  return ticket?.items.map(({ qty, served }) => [qty, served]);
}

it('says on each line of a later round how many were served before', async () => {
  const line = (lineId: string, qty: number) => ({ ...soup, lineId, qty });
  const id = await sendNew([line('first', 2)]);
  expect(await sendRound(id, line('first', 3)), 'still in the kitchen').toEqual([[3, 0]]);
  await serve(id);
  expect(await sendRound(id, line('first', 4), pie)).toEqual([
    [4, 3],
    [1, 0],
  ]);
  expect(await sendRound(id, line('first', 1))).toEqual([[1, 1]]);
  expect(await sendRound(id, line('first', 2)), 'one was taken off and rung up again').toEqual([
    [2, 1],
  ]);
});

it('cooks a dish again that was taken off and rung up again once it had been served', async () => {
  const line = (lineId: string) => ({ ...soup, lineId });
  const id = await sendNew([line('ordered')]);
  await move(id, 'preparing');
  expect(await sendRound(id, line('swapped'))).toEqual([[1, 0]]);
  expect((await queue())[0]?.state, 'it was still being cooked').toBe('preparing');
  await move(id, 'ready');
  expect(await send(id)).toMatchObject({ unchanged: true });
  expect(await sendRound(id, line('remade'))).toEqual([[1, 0]]);
  expect((await queue())[0]?.state).toBe('queued');
});

it('marks a served dish that gets a new note or option, until the kitchen is done with it', async () => {
  const line = { ...soup, lineId: 'wish' };
  const salted = { ...line, notes: 'No salt', modifiers: [OAT] };
  const id = await sendNew([salted]);
  const isChanged = async (...lines: LineInput[]) => {
    await sendRound(id, ...lines);
    return (await queue())[0]?.items[0]?.isChanged;
  };
  await serve(id);
  expect(await isChanged(line), 'an option taken off').toBe(false);
  expect(await isChanged({ ...line, modifiers: [OAT] })).toBe(true);
  await serve(id);
  expect(await isChanged({ ...salted, notes: 'More bread' })).toBe(true);
  expect(await isChanged({ ...salted, notes: 'More bread' }, pie), 'not done yet').toBe(true);
  await serve(id);
  expect(await isChanged({ ...salted, notes: 'More bread' })).toBe(false);
});

it('takes back only the dish that was sent back, not one whose name begins alike', async () => {
  const order = [pie, { ...soup, name: 'Pie soup' }];
  const id = await sendNew(order);
  await till.ask('kitchen:available', { productId: soup.productId, available: false }, as.chef);
  await till.ask('kitchen:return', { orderId: id, items: ['Pie'] }, as.chef);
  expect(await send(id)).toMatchObject({ unchanged: false });
});

it('sells no offer with a dish that has sold out', async () => {
  const items = [{ productId: soup.productId, qty: 1 }];
  const dates = { startsAt: Date.now() - 1, endsAt: Date.now() + 60_000 };
  const offer = { name: 'Lunch', kind: 'combo', items, pricing: 'price', value: 8 } as const;
  const { id } = await till.ask('offers:save', { ...offer, ...dates, active: true }, as.manager);
  await till.ask('kitchen:available', { productId: soup.productId, available: false }, as.chef);
  await expect(till.ask('offers:lines', { id }, as.cashier)).rejects.toThrow('no longer available');
});

it('checks and clears a cooking time', async () => {
  for (const minutes of [0, 601, Number.NaN]) {
    await expect(setMinutes(soup.productId, minutes)).rejects.toThrow('from 1 to 600 minutes');
  }
  await expect(setMinutes('gone', 5)).rejects.toThrow('That menu item no longer exists.');
  await expect(setMinutes(soup.productId, 5, as.cashier)).rejects.toThrow('Only kitchen staff');
  await setMinutes(soup.productId, 600);
  await setMinutes(soup.productId, null);
  await sendNew([soup]);
  expect(await queue()).toMatchObject([{ prepMinutes: null, table: 'Counter order' }]);
});

it("keeps each branch's tickets and menu to itself", async () => {
  const ownerAt = (branchId?: string) => {
    const owner = provisionOwner({ id: 'o1', name: 'Ora', email: 'o@shop.test' });
    const result = loginVerifiedOwner(owner, branchId);
    return result.ok ? result.session.token : '';
  };
  const harbour = ownerAt((await till.ask('branches:create', { name: 'Harbour' }, ownerAt())).id);
  await till.ask('kitchen:available', { productId: soup.productId, available: false }, as.chef);
  await setMinutes(soup.productId, 9);
  await send((await save([soup], {}, harbour)).id, harbour);
  expect(await queue(harbour)).toMatchObject([{ prepMinutes: null }]);
  expect(await queue()).toEqual([]);
});

it('lists served and closed tickets in the history, by age and by search', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const old = await sendNew([soup], { customerName: '100% Ana' });
  await till.ask('orders:void', { id: old, reason: 'Left' }, as.manager);
  vi.advanceTimersByTime(25 * 3_600_000);
  const served = await sendNew([pie]);
  await serve(served);
  await sendNew([soup]);

  for (const [query, ids] of [
    [{ days: 0 }, [served]],
    [{ days: 7 }, [served, old]],
    [{ days: 7, search: ' % ' }, [old]],
    [{ days: 7, search: 'lena' }, [served, old]],
  ] as const) {
    const history = await till.ask('kitchen:history', query, as.chef);
    expect(history.map(({ orderId }) => orderId)).toEqual(ids);
  }
});

it('prints a service charge as a row of the bill', async () => {
  const print = async (serviceChargePct: number) => {
    const { id } = await save([soup], { serviceChargePct });
    return till.ask('print:preview', { orderId: id }, as.cashier);
  };
  expect(await print(12.5)).toMatch(/Service charge<\/td><td[^>]*>\$1\.25/);
  expect(await print(0)).not.toContain('Service charge');
});

it("keeps a hotel's room charges out of the kitchen, and a shop out altogether", async () => {
  await till.ask('settings:set', { businessType: 'hotel' }, as.admin);
  const nights = { productId: 'stay:nights', name: 'Room 101', qty: 1, unitPrice: 80 };
  const { id } = await save([nights]);
  await expect(send(id)).rejects.toThrow('Add an item before sending this order.');
  await save([nights, soup], { id });
  await send(id);
  await save([{ ...nights, qty: 2 }, soup], { id });
  expect(await send(id)).toMatchObject({ unchanged: true });
  expect((await queue())[0]?.items).toMatchObject([{ name: 'Soup' }]);
  const docket = await till.ask(
    'print:preview',
    { orderId: id, opts: { copy: 'kitchen' } },
    as.cashier,
  );
  expect(docket).not.toContain('Room 101');
  await save([nights], { id });
  expect(await queue(), 'the guests took it all back').toEqual([]);

  await till.ask('settings:set', { businessType: 'retail' }, as.admin);
  for (const name of [
    'list',
    'history',
    'send',
    'state',
    'return',
    'available',
    'prepTime',
  ] as const) {
    await expect(till.ask(`kitchen:${name}`, null, as.admin)).rejects.toThrow('businesses only.');
  }
});
