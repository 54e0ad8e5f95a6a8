// Guests who pay in advance, tested against a real main process.
import { DAY_MS } from '@shared/days';
import { expect, it, onTestFinished, vi } from 'vitest';
import { startHotel } from '../../../../../test/hotel';
import { useApp } from '../../state';
import { closeCover } from './close-cover';

it('bills the nights that were added while the bill was being paid', async () => {
  const { till, cashier, checkIn, room } = await startHotel();
  onTestFinished(till.stop);
  const invoke = (route: string, payload: unknown) =>
    till.invoke(route as never, payload as never, cashier);
  vi.stubGlobal('window', Object.assign(new EventTarget(), { api: { invoke } }));
  useApp.setState({ settings: await till.ask('settings:get', null, cashier) });

  const checkOutAt = Date.now() + 2 * DAY_MS;
  const { session, orderId } = await checkIn({ checkOutAt });
  const payment = { orderId: orderId ?? '', method: 'cash', amount: 100 };
  await till.ask('orders:tender', payment, cashier);
  const patch = { checkOutAt: checkOutAt + DAY_MS };
  await till.ask('stay:update', { sessionId: session.id, patch }, cashier);
  const { order } = await till.ask('orders:tender', payment, cashier);
  await closeCover(order);
  expect((await room())?.session).toMatchObject({ total: 300 });
});
