import type { RoomBulkPatch, TableInput } from '@shared/routes/tables';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openShop, type ShopTokens } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { sql } from '../../database/sql';

let till: TestTill;
let tokens: ShopTokens;

beforeEach(async () => {
  till = await startTill();
  tokens = await openShop(till, { businessType: 'restaurant' });
});
afterEach(() => till.stop());

const save = (input: TableInput) => till.ask('tables:save', input, tokens.manager);
const floor = () => till.ask('tables:list', null, tokens.cashier);
const setStatus = (id: string, status: 'available' | 'needs_bussing' | 'reserved') =>
  till.invoke('tables:status', { id, status }, tokens.cashier);
const remove = (id: string) => till.invoke('tables:delete', { id }, tokens.manager);

function seat(tableId: string, cover: { status?: string; guests?: number } = {}): string {
  const id = `cover-${tableId}`;
  sql(
    'INSERT INTO table_sessions (id, table_id, opened_at, guests, status) VALUES (?, ?, ?, ?, ?)',
  ).run(id, tableId, Date.now(), cover.guests ?? 2, cover.status ?? 'open');
  return id;
}

it('normalises a saved space and keeps the fields that a later save omits', async () => {
  const table = await save({
    code: ' b5 ',
    name: ' Window ',
    zone: ' ',
    seats: 99,
    sort: 3,
    rate: 79.999,
    hourlyRate: -4,
    features: { ac: 'ac', beds: 70, bedType: ' King ', extras: ['TV', ' TV ', ''] },
  });
  expect(table).toMatchObject({
    code: 'B5',
    name: 'Window',
    zone: 'Main',
    seats: 40,
    status: 'available',
    rate: 80,
    hourlyRate: 0,
    features: { ac: 'ac', beds: 50, bedType: 'King', extras: ['TV'] },
  });

  // Only an omitted name is reset (to the code). 0 and {} are real values, not omissions.
  expect(await save({ id: table.id, code: 'B5', status: 'occupied' })).toEqual({
    ...table,
    name: 'B5',
  });
  expect(await save({ id: table.id, code: 'B5', sort: 0, rate: 0, features: {} })).toEqual({
    ...table,
    name: 'B5',
    sort: 0,
    rate: 0,
    features: {},
  });
});

it('rejects a duplicate or empty code', async () => {
  const first = await save({ code: 'Terrace-number-1' });
  expect(first.code).toBe('TERRACE-NUMB');
  await expect(save({ code: 'terrace-numb' })).rejects.toThrow(
    'TERRACE-NUMB is already on the board. Choose another number.',
  );
  await expect(save({ code: '  ' })).rejects.toThrow('Give it a number or code.');
  expect(await floor()).toHaveLength(1);
});

it('numbers a run of tables with the next unused codes', async () => {
  await save({ code: 'T01' });
  await save({ code: 'T04' });
  const made = await till.ask(
    'tables:addMany',
    { zone: 'Terrace', prefix: 't', count: 3, seats: 4, startAt: 0 },
    tokens.manager,
  );
  expect(made.map(({ code, name, sort }) => [code, name, sort])).toEqual([
    ['T02', 'T 2', 2],
    ['T03', 'T 3', 3],
    ['T05', 'T 5', 4],
  ]);
  expect(made[0]).toMatchObject({ zone: 'Terrace', seats: 4 });
});

it('adds floors of rooms from the ground floor and skips existing rooms', async () => {
  const add = () =>
    till.ask(
      'tables:addFloors',
      { floors: 2, roomsPerFloor: 2, startFloor: 0, rate: 50 },
      tokens.manager,
    );
  await save({ code: '101' });
  expect((await add()).map(({ code, name, zone, seats }) => [code, name, zone, seats])).toEqual([
    ['G01', 'Room G01', 'Ground floor', 2],
    ['G02', 'Room G02', 'Ground floor', 2],
    ['102', 'Room 102', 'Floor 1', 2],
  ]);
  expect(await add()).toEqual([]);
});

it('updates many rooms at once and keeps the fields that the patch omits', async () => {
  const first = await save({ code: '1', rate: 60, features: { ac: 'ac', extras: ['TV'] } });
  const second = await save({ code: '2', rate: 90, features: { beds: 2 } });
  const update = (ids: string[], patch: RoomBulkPatch) =>
    till.ask('tables:updateMany', { ids, patch }, tokens.manager);

  const changed = await update([second.id, first.id, first.id, 'gone'], {
    hourlyRate: 7.5,
    features: { ac: null, beds: 0 },
    addExtras: ['TV', 'Balcony'],
  });
  expect(changed).toEqual([
    { ...first, hourlyRate: 7.5, features: { ac: 'ac', beds: 0, extras: ['TV', 'Balcony'] } },
    { ...second, hourlyRate: 7.5, features: { beds: 0, extras: ['TV', 'Balcony'] } },
  ]);
  const log = sql<{ meta: string }>(
    `SELECT meta FROM audit_log WHERE action = 'table.bulk_updated'`,
  ).get();
  expect(JSON.parse(log?.meta ?? '')).toEqual({
    rooms: 2,
    fields: ['hourlyRate', 'features', 'addExtras'],
  });
  await expect(update([], { rate: 1 })).rejects.toThrow('Choose at least one room.');
});

it('lists each open cover with its bill total and counts the guests', async () => {
  const [busy, free] = [await save({ code: 'A1' }), await save({ code: 'A2' })];
  await save({ code: 'A3', status: 'occupied' });
  const tableSessionId = seat(busy.id, { guests: 3 });
  const order = (unitPrice: number) =>
    till.ask(
      'orders:save',
      {
        businessType: 'restaurant',
        mode: 'dine_in',
        tableSessionId,
        lines: [{ name: 'Soup', qty: 1, unitPrice, taxInclusive: 1 }],
      },
      tokens.cashier,
    );
  const voided = await order(50);
  await till.ask('orders:void', { id: voided.id, reason: 'Mistake' }, tokens.manager);
  await order(10.1);
  const newest = await order(20.2);
  sql('UPDATE orders SET created_at = created_at + 1000 WHERE id = ?').run(newest.id);

  const tables = await floor();
  expect(tables.find(({ id }) => id === busy.id)?.session).toMatchObject({
    id: tableSessionId,
    guests: 3,
    orderId: newest.id,
    total: 30.3,
    stay: null,
  });
  expect(tables.find(({ id }) => id === free.id)?.session).toBeNull();
  expect(await till.ask('tables:summary', null, tokens.cashier)).toEqual({
    total: 3,
    available: 2,
    occupied: 1,
    billRequested: 0,
    reserved: 0,
    needsBussing: 0,
    guests: 3,
    occupancy: 33,
  });
});

it('clears the booking when a table is released', async () => {
  const { id } = await save({ code: 'A1' });
  sql(`UPDATE tables SET booking_name = 'Ana', booking_from = 1000 WHERE id = ?`).run(id);
  const booking = { name: 'Ana', phone: null, from: 1000, until: null, note: null };
  expect(await setStatus(id, 'reserved')).toMatchObject({ data: { status: 'reserved', booking } });
  expect(await setStatus(id, 'available')).toMatchObject({
    data: { status: 'available', booking: null },
  });
  expect(await setStatus(id, 'gone' as 'reserved')).toMatchObject({ ok: false });
});

it('rejects releasing or deleting a hotel room with an open cleaning task', async () => {
  await till.ask('settings:set', { businessType: 'hotel' }, tokens.admin);
  const { id } = await save({ code: '101' });
  await setStatus(id, 'needs_bussing');
  await setStatus(id, 'needs_bussing');
  const tasks = sql<{ status: string; kind: string }>(
    'SELECT status, kind FROM housekeeping_tasks WHERE table_id = ?',
  );
  expect(tasks.all(id)).toEqual([{ status: 'pending', kind: 'turnover' }]);
  expect(await setStatus(id, 'available')).toEqual({
    ok: false,
    error: 'Complete and approve the cleaning task in Housekeeping before releasing this room.',
  });
  expect(await remove(id)).toEqual({
    ok: false,
    error: 'This space has housekeeping records. Keep it for task and property history.',
  });
});

it('rejects deleting a space that has covers', async () => {
  const [open, closed, unused] = [
    await save({ code: 'A1' }),
    await save({ code: 'A2' }),
    await save({ code: 'A3' }),
  ];
  seat(open.id);
  seat(closed.id, { status: 'closed' });
  expect(await remove(open.id)).toEqual({
    ok: false,
    error: 'This table has an open cover. Close the bill before removing it.',
  });
  expect(await remove(closed.id)).toEqual({
    ok: false,
    error: 'This space has stay or cover history. Keep it for historical bills.',
  });
  expect(await remove(unused.id)).toMatchObject({ ok: true });
  expect(await floor()).toHaveLength(2);
});
