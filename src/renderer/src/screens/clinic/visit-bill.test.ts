// Billing a visit on the register, against a real main process and the practice server.
import { expect, it, onTestFinished, vi } from 'vitest';
import { openClinic } from '../../../../../test/clinic-shop';
import { startOnlineTill } from '../../../../../test/online';
import { useCart } from '../../features/cart/cart';
import { billVisit } from './visit-bill';

it('saves the bill at the register’s total when a price includes tax', async () => {
  const { server, till } = await startOnlineTill();
  onTestFinished(server.stop);
  onTestFinished(till.stop);
  const { owner, doctor, register } = await openClinic(till);
  const invoke = (route: string, payload: unknown) =>
    till.invoke(route as never, payload as never, owner);
  vi.stubGlobal('window', Object.assign(new EventTarget(), { api: { invoke } }));

  const product = { name: 'Vitamin C', price: 105, taxRate: 5 };
  const { id: productId } = await till.ask(
    'catalog:saveProduct',
    { ...product, taxInclusive: 1 },
    owner,
  );
  const visit = await register('Uma Devi', { fee: 0 });
  await till.ask('clinic:call', { id: visit.id }, doctor.token);
  const given = [{ productId, name: 'Vitamin C', qty: 2, unitPrice: 105, taxRate: 5 }];
  await till.ask('clinic:saveNotes', { id: visit.id, notes: { ...visit, given } }, doctor.token);
  await till.ask('clinic:toBilling', { id: visit.id }, doctor.token);

  const bill = await billVisit(visit);
  expect(useCart.getState().totals.total).toBe(210);
  expect(await till.ask('orders:get', { id: bill?.id ?? '' }, owner)).toMatchObject({ total: 210 });
});
