// The clinic's routes, against the practice server.
import { DAY_MS } from '@shared/days';
import type { ClinicVisit, GivenItem } from '@shared/routes/clinic';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openClinic } from '../../../../test/clinic-shop';
import { startOnlineTill } from '../../../../test/online';
import type { TestTill } from '../../../../test/till';
import type { VendorServer } from '../../../../tools/vendor-server';

/**
 * Runs the clinic routes from a till through to a practice server, both started anew for each
 * test. `ask` sends a request as the owner, while the doctor's and nurse's steps pass their own
 * tokens to `till.ask`, so the tests also check whose name and rights count. A visit goes from
 * registering, through the doctor's call, to a bed or a bill, and `clinic:board` shows where it
 * stands.
 */
let server: VendorServer;
let till: TestTill;
let clinic: Awaited<ReturnType<typeof openClinic>>;

beforeEach(async () => {
  ({ server, till } = await startOnlineTill());
  clinic = await openClinic(till);
});

afterEach(async () => {
  // Restores the clock even after a test that failed while `Date` was faked, so that the next one
  // doesn't start in the past.
  vi.useRealTimers();
  await till.stop();
  await server.stop();
});

const item = (name: string): GivenItem => ({
  productId: name,
  name,
  qty: 1,
  unitPrice: 9,
  taxRate: 0,
});
const ask: TestTill['ask'] = (route, payload) => till.ask(route, payload, clinic.owner);
const statuses = async () => (await ask('clinic:board')).map(({ status }) => status);

/**
 * Takes the first bed listed, free or not, so a second patient asks for the same bed when there is
 * just one. Save a bed before calling this.
 */
async function admit(name: string): Promise<ClinicVisit> {
  const { id } = await clinic.register(name);
  await till.ask('clinic:call', { id }, clinic.doctor.token);
  const [bed] = await ask('clinic:beds');
  return ask('clinic:admit', { id, bedId: bed?.id ?? '' });
}

it('calls tokens in order, and only for the doctor who is signed in', async () => {
  const lena = await clinic.register('Lena');
  expect((await clinic.register('Lena')).id, 'a retry gets the same token').toBe(lena.id);
  await clinic.register('Omar');
  // `clinicRequest` replaces `user` with whoever is signed in, but passes `doctorId` on. Neither
  // may give the locum the doctor's patients, though two are waiting.
  const forged = { doctorId: clinic.doctor.id, user: { id: clinic.doctor.id, role: 'doctor' } };
  expect(await till.ask('clinic:call', forged, clinic.locum.token)).toBeNull();
  expect(await till.ask('clinic:queue', forged, clinic.locum.token)).toEqual([]);

  const callNext = () => till.ask('clinic:call', {}, clinic.doctor.token);
  // The calls run one after another, as each `await` ends before the next begins. The null after
  // token 2 also shows that Lena's retry added no third token.
  expect([await callNext(), await callNext(), await callNext()]).toMatchObject([
    { tokenNo: 1, status: 'with_doctor' },
    { tokenNo: 2 },
    null,
  ]);
  await expect(ask('clinic:cancel', { id: lena.id })).rejects.toThrow('Lena is with the doctor.');
});

it('leaves yesterday’s tokens in the queue, and calls them only by choice', async () => {
  // Fakes `Date` alone, so that the timers behind the requests keep running.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - DAY_MS });
  const old = await clinic.register('Lena');
  vi.useRealTimers();
  const today = await clinic.register('Omar');
  expect(today.tokenNo, 'the numbers start again each day').toBe(old.tokenNo);
  const call = (id?: string) => till.ask('clinic:call', { id }, clinic.doctor.token);
  expect(await call()).toMatchObject({ id: today.id });
  expect(await call()).toBeNull();
  // The two are Omar, already called, and Lena from yesterday, whom a call without an id passed
  // over.
  expect(await till.ask('clinic:queue', {}, clinic.doctor.token)).toHaveLength(2);
  expect(await call(old.id)).toMatchObject({ patient: { name: 'Lena' } });
});

it('finds a returning patient by a phone number however it is spaced', async () => {
  const patient = {
    name: 'Lena',
    age: 0,
    sex: 'other',
    phone: '077 123 4567',
    address: null,
  } as const;
  const first = await clinic.register('', { patient });
  // Without spaces the term is 077123, the start of 0771234567.
  expect(await ask('clinic:searchPatients', { term: '0771 23' })).toEqual([first.patient]);
  // A percent sign is a wildcard in SQL's LIKE and would list every patient if it were not taken
  // literally.
  expect(await ask('clinic:searchPatients', { term: '%' })).toEqual([]);
  await clinic.register('', { patientId: first.patient.id, patient: { ...patient, age: 1 } });
  expect(await ask('clinic:history', { patientId: first.patient.id })).toMatchObject([
    { tokenNo: 2, patient: { age: 1 } },
    { tokenNo: 1 },
  ]);
});

it('refuses notes that would undo what the ward has recorded since', async () => {
  await ask('clinic:saveBed', { ward: 'General', name: 'G1', rate: 1000 });
  const opened = await admit('Lena');
  const { id } = opened;
  // `given` replaces the whole list, and `revision` tells the server which state of the visit the
  // doctor was looking at.
  const save = ({ revision }: ClinicVisit, given: GivenItem[]) =>
    till.ask(
      'clinic:saveNotes',
      { id, notes: { ...opened, given }, revision },
      clinic.doctor.token,
    );
  await till.ask(
    'clinic:addGiven',
    { id, item: { ...item('Drip'), by: 'Forged' } },
    clinic.nurse.token,
  );

  // `opened` dates from before the drip, so saving its list plus the jab would drop what the nurse
  // recorded.
  await expect(save(opened, [item('Jab')])).rejects.toThrow('A colleague has just changed');
  const [latest] = await ask('clinic:board');
  if (!latest) throw new Error('The visit is missing.');
  const saved = await save(latest, [...latest.given, item('Jab')]);
  expect(saved.given).toMatchObject([
    { name: 'Drip', by: 'Nina Cole' },
    { name: 'Jab', by: 'Dr Meera Rao' },
  ]);
  // An empty list is accepted here because it comes with the latest revision: removing items is
  // allowed once they have been seen.
  expect((await save(saved, [])).given).toEqual([]);
});

it('gives a bed to one patient, and bills each day begun even if the bed is then removed', async () => {
  const [bed] = await ask('clinic:saveBed', { ward: 'General', name: 'G1', rate: 1000 });
  const removeBed = () => ask('clinic:deleteBed', { id: bed?.id ?? '' });
  // Two and a half days in bed count as three begun, hence 3 at 1000 below.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 2.5 * DAY_MS });
  const { id } = await admit('Lena');
  vi.useRealTimers();
  await expect(admit('Omar')).rejects.toThrow('G1 has just been taken.');
  await expect(removeBed()).rejects.toThrow('A patient is in G1.');
  await ask('clinic:toBilling', { id });
  expect(await removeBed()).toEqual([]);
  expect((await ask('clinic:billDraft', { id })).lines).toMatchObject([
    { qty: 1, unitPrice: 250 },
    { qty: 3, unitPrice: 1000 },
  ]);
});

it('links one bill to a visit, bills again after a void, and takes practice off the board', async () => {
  const { id } = await clinic.register('Lena');
  await till.ask('clinic:call', { id }, clinic.doctor.token);
  await ask('clinic:toBilling', { id });
  const { lines } = await ask('clinic:billDraft', { id });
  const order = await ask('orders:save', { businessType: 'clinic', mode: 'retail', lines });
  const attach = (orderId: string) =>
    ask('clinic:attachBill', { id, orderId, orderNo: order.orderNo });
  await attach(order.id);
  // Attaching the same order again must succeed, so that a repeated request does no harm; a
  // different order is refused.
  await attach(order.id);
  await expect(attach('another')).rejects.toThrow('Lena already has a bill open at the till.');

  await ask('orders:void', { id: order.id, reason: 'Wrong fee' });
  // Each try syncs first, since the board changes only once the server has heard of the void.
  await expect.poll(() => ask('live:sync').then(statuses)).toEqual(['to_bill']);
  const again = await ask('orders:save', { businessType: 'clinic', mode: 'retail', lines });
  await attach(again.id);
  expect(await statuses(), 'a bill that has yet to arrive').toEqual(['billing']);
  await ask('live:sync');
  expect(await statuses()).toEqual(['billing']);

  await ask('setup:resetTransactions');
  await expect.poll(() => ask('live:sync').then(statuses)).toEqual(['cancelled']);
});
