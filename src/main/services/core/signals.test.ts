import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { openShop } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { transaction } from '../../database/sql';
import { getDb } from '../../database/store';
import { emitSignal, onSignal, type Signals } from './signals';

let till: TestTill;

beforeEach(async () => {
  till = await startTill();
});
afterEach(() => till.stop());

/** Collects the payloads of a signal that arrive outside any transaction. */
function collect<Name extends keyof Signals>(name: Name): Signals[Name][] {
  const payloads: Signals[Name][] = [];
  onTestFinished(onSignal(name, (payload) => getDb().inTransaction || payloads.push(payload)));
  return payloads;
}

it('delivers after the outermost commit, and drops what was rolled back', () => {
  const received = collect('order:paid');
  const emit = (orderId: string) => emitSignal('order:paid', { orderId, userId: 'u' });
  const rollBack = (work: () => void) =>
    expect(() =>
      transaction(() => {
        work();
        throw new Error('rolled back');
      }),
    ).toThrow('rolled back');

  transaction(() => {
    emit('outer');
    transaction(() => emit('inner'));
    rollBack(() => emit('inner rollback'));
  });
  rollBack(() => transaction(() => emit('outer rollback')));
  emit('no transaction');
  expect(received.map(({ orderId }) => orderId)).toEqual(['outer', 'inner', 'no transaction']);
});

it('signals a sale once it is fully paid, even when other listeners fail', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { cashier } = await openShop(till);
  onTestFinished(onSignal('order:paid', () => JSON.parse('throws')));
  onTestFinished(onSignal('order:paid', () => Promise.reject(new Error('rejects'))));
  const received = collect('order:paid');

  const lines = [{ name: 'Tea', qty: 1, unitPrice: 3 }];
  const cart = { businessType: 'retail', mode: 'retail', lines } as const;
  const { id: orderId } = await till.ask('orders:save', cart, cashier);
  await till.ask('orders:tender', { orderId, method: 'cash', amount: 1 }, cashier);
  expect(received).toEqual([]);
  await till.ask('orders:tender', { orderId, method: 'cash', amount: 5 }, cashier);
  expect(received).toEqual([{ orderId, userId: (await till.ask('auth:me', null, cashier))?.id }]);
  await expect.poll(() => log.mock.calls).toHaveLength(2);
});

it('signals catalogue changes and a saved bill design', async () => {
  const { manager } = await openShop(till);
  const changes = collect('catalogue:changed');
  const designs = collect('design:saved');
  const { id } = await till.ask('catalog:saveCategory', { name: 'Teas' }, manager);
  await till.ask('print:resetTemplate', null, manager);
  expect(changes).toEqual([{ entity: 'category', entityId: id }]);
  expect(designs).toHaveLength(1);
});
