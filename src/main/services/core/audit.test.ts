import { DAY_MS } from '@shared/days';
import { afterEach, expect, it, vi } from 'vitest';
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
