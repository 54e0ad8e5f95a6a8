// A clinic's day in the real window, each person in their own role: reception, the doctor, the ward and the bill.
import { setTimeout } from 'node:timers/promises';
import { afterAll, beforeAll, expect, it } from 'vitest';
import type { VendorServer } from '../../tools/vendor-server';
import { putLiveRecord } from '../../tools/vendor-server/services/live';
import { CLINIC_STAFF, openClinic } from '../clinic-shop';
import { loseResponse, startVendor } from '../online';
import { scan } from '../scanner';
import type { TestTill } from '../till';
import { button, goTo, page, see, startWindow } from '../window';

let server: VendorServer;
let till: TestTill;
let clinic: Awaited<ReturnType<typeof openClinic>>;

const field = (name: string) => page.getByLabel(name, { exact: true }).last();
const answer = (name: string) => page.locator('[aria-modal]').getByRole('button', { name }).click();
const orders = async () => (await till.ask('orders:list', null, clinic.owner)).items;

/** Fails the next request for this action before the server acts on it. */
function failOnce(action: string): void {
  server.intercept = ({ path }) => {
    if (!path.endsWith(`/clinic/${action}`)) return undefined;
    server.intercept = null;
    return { status: 503 };
  };
}

/** The server answers the next request for this action only after the returned function is called. */
function holdOnce(action: string): () => void {
  const { promise: isReleased, resolve: release } = Promise.withResolvers<undefined>();
  server.intercept = ({ path }) => {
    if (!path.endsWith(`/clinic/${action}`)) return undefined;
    server.intercept = null;
    return isReleased;
  };
  return () => release(undefined);
}

async function signIn(member: keyof typeof CLINIC_STAFF) {
  const { name, pin } = CLINIC_STAFF[member];
  await page.getByText(name).first().click();
  await page.keyboard.type(pin);
  await button(/^Account of/).waitFor();
}

async function handOver(member: keyof typeof CLINIC_STAFF) {
  await button(/^Account of/).click();
  await button('Lock terminal').click();
  await page.getByText('Lock terminal').waitFor({ state: 'detached' });
  await signIn(member);
}

/** Chooses an item without adding it to the list. */
async function choose(search: string, name: RegExp) {
  await field('Medicine or procedure').fill(search);
  await button(name).click();
}

beforeAll(async () => {
  server = await startVendor();
  till = await startWindow();
  clinic = await openClinic(till);
  const injection = { id: 'inj', name: 'Tetanus injection', price: 100, stockQty: 5 };
  await till.ask('catalog:saveProduct', { ...injection, trackStock: true }, clinic.owner);
  await till.ask(
    'catalog:saveProduct',
    { name: 'Saline drip', price: 85, stockQty: 5 },
    clinic.owner,
  );
  await till.ask('clinic:saveBed', { ward: 'General', name: 'G1', rate: 1000 }, clinic.owner);
  await page.reload();
  await signIn('cashier');
});

afterAll(async () => {
  await till?.stop();
  await server?.stop();
});

it('registers a patient, keeping the form when the server fails and on another page', async () => {
  await goTo('Patients');
  await field('Patient name').fill('Lena Hart');
  await scan(page, '4006381333931');
  await see('That scan was not used.');
  await field('Age').fill('34');
  await button('Female').click();
  await page.getByRole('option', { name: 'Dr Meera Rao' }).waitFor({ state: 'attached' });
  await field('Consultation fee').fill('250');
  failOnce('register');
  await button('Register and give token').click();
  await see('Could not register the patient.');
  await goTo('Ward');
  await goTo('Patients');
  await button('Register and give token').click();
  await see('Token for Dr Meera Rao');
  await page.getByRole('region', { name: 'Waiting · 1' }).getByText('Lena Hart · 34 · F').waitFor();
  expect(await field('Patient name').inputValue()).toBe('');
  expect(await field('Consultation fee').inputValue()).toBe('250');
});

it('keeps the next patient’s details when the token of the one before arrives late', async () => {
  const release = holdOnce('register');
  await field('Patient name').fill('Omar Aziz');
  await field('Address').fill('2 Hill Road');
  await field('Complaint').fill('Fever');
  await button('Register and give token').click();
  await field('Patient name').fill('Tara Singh');
  expect(await field('Address').inputValue()).toBe('');
  await field('Complaint').fill('Fever');
  release();
  await page.getByRole('region', { name: 'Waiting · 2' }).getByText('Omar Aziz').waitFor();
  expect(await field('Patient name').inputValue()).toBe('Tara Singh');
  expect(await field('Complaint').inputValue()).toBe('Fever');
});

it('keeps the doctor’s notes through another patient, a lock and a failed save, then admits', async () => {
  await handOver('doctor');
  await see('Welcome back, Meera.');
  await button(/Lena Hart/).waitFor();
  await button('Call next').dblclick();
  await field('BP').fill('120/80');
  await button('Add medicine').click();
  await field('Medicine').fill('Amoxicillin');
  for (let line = 2; line <= 3; line++) await button('Add medicine').click();
  const bins = page.getByRole('button', { name: 'Remove', exact: true });
  await bins.nth(1).dblclick();
  expect(await bins.count()).toBe(2);
  await choose('sali', /^Saline drip/);

  await button(/Omar Aziz.*Waiting/).click();
  await page.getByRole('heading', { name: /Omar Aziz/ }).waitFor();
  expect(await field('BP').inputValue()).toBe('');
  // Added and removed, then begun and cleared again.
  await choose('teta', /^Tetanus injection/);
  await button('Add').click();
  await button('Remove Tetanus injection').click();
  await choose('teta', /^Tetanus injection/);
  await field('Qty').fill('2');
  await field('Medicine or procedure').fill('');
  await handOver('doctor');
  await button(/Lena Hart.*Unsaved notes/).click();

  await page.getByRole('option', { name: 'General · G1' }).waitFor({ state: 'attached' });
  expect(await button(/Omar Aziz.*Unsaved notes/).count()).toBe(0);
  await field('Admit to').selectOption({ label: 'General · G1' });
  expect(await field('Medicine or procedure').inputValue()).toBe('Saline drip');
  await field('Medicine or procedure').fill('teta');
  await button('Admit').click();
  await see('“teta” is not added yet.');
  await choose('teta', /^Tetanus injection/);
  failOnce('saveNotes');
  await button('Admit').click();
  await see('Could not save the visit.');
  await button('Admit').click();
  await see('Lena Hart admitted to General · G1.');
  expect((await till.ask('clinic:board', null, clinic.owner))[0]).toMatchObject({
    vitals: { BP: '120/80' },
    given: [{ name: 'Tetanus injection' }],
    prescription: [{ name: 'Amoxicillin' }],
  });
});

it('keeps what a colleague saves in the same moment, and the doctor’s page from whoever signs in next', async () => {
  await button(/Lena Hart/).click();
  await page.getByRole('heading', { name: /Lena Hart/ }).waitFor();
  await button('Add medicine').click();
  await field('Medicine').fill('Zinc');
  const [visit] = await till.ask('clinic:board', null, clinic.owner);
  if (!visit) throw new Error('The visit is missing.');
  const vitals = { ...visit.vitals, Pulse: '72' };
  const prescription = [{ name: 'Aspirin' }];
  const notes = { ...visit, notes: 'STOP warfarin', vitals, prescription };
  await field('BP').fill('110/70');
  await field('Notes').fill('Fever');
  server.intercept = async ({ path }) => {
    if (!path.endsWith('/clinic/saveNotes')) return undefined;
    server.intercept = null;
    await till.ask('clinic:saveNotes', { id: visit.id, notes }, clinic.owner);
    // The doctor types on while the visit is being saved.
    await field('Notes').fill('Fever, cough');
    return undefined;
  };
  await button('Save').click();
  await see('Visit saved.');
  expect((await till.ask('clinic:board', null, clinic.owner))[0]).toMatchObject({
    notes: 'STOP warfarin; Fever',
    vitals: { BP: '110/70', Pulse: '72' },
    prescription: [...prescription, { name: 'Zinc' }],
  });
  expect(await field('Notes').inputValue()).toMatch(/^STOP warfarin; .*Fever, cough$/);

  await handOver('cashier');
  await page.goBack();
  await page.waitForURL(/#\/sell$/);
  expect(await page.getByRole('heading', { name: 'Doctor' }).count()).toBe(0);
});

it('records a drip once despite a lost response, and discharges', async () => {
  await handOver('nurse');
  await button('Medicines').click();
  loseResponse(server, '/v1/shop/clinic/addGiven');
  await choose('sali', /^Saline drip/);
  await button('Record').click();
  await see('Could not record it.');
  await button('Record').click();
  // A window that ends just below the button, where toasts appear.
  const { y = 0, height = 0 } = (await button('Record').boundingBox()) ?? {};
  await page.setViewportSize({ width: 1440, height: Math.ceil(y + height + 30) });
  await see('Saline drip recorded for Lena Hart.');
  const isCovered = await button('Record').evaluate((element) => {
    const { left, top, width, height } = element.getBoundingClientRect();
    const shown = document.elementFromPoint(left + width / 2, top + height / 2);
    return Boolean(shown?.closest('[aria-label=Notices]'));
  });
  expect(isCovered).toBe(false);
  await page.setViewportSize({ width: 1440, height: 900 });
  // Chosen, but not recorded: the discharge does that first.
  await choose('sali', /^Saline drip/);
  await button('Close').click();
  await button('Discharge').click();
  await answer('Send to reception');
  await page.getByRole('listitem', { name: 'G1' }).getByText('Free').waitFor();
});

it('bills the visit once despite a failed link, without dropping the register’s ticket', async () => {
  await handOver('cashier');
  await page.getByText('Saline drip', { exact: true }).click();
  await goTo('Patients');
  await button('Bill').click();
  await answer('Cancel');
  expect(await orders()).toEqual([]);

  failOnce('attachBill');
  await button('Bill').click();
  await answer('Discard current and open');
  await see('Could not open the bill.');
  await page.reload();
  // The doctor adds an injection after that failure, and has more to note when the bill is made.
  await signIn('doctor');
  await button(/Lena Hart/).click();
  await choose('teta', /^Tetanus injection/);
  await button('Save').click();
  await see('Visit saved.');
  await choose('sali', /^Saline drip/);
  await button('Add').click();
  await field('Notes').fill('Allergic to penicillin');
  await handOver('cashier');
  await goTo('Patients');
  await button('Bill').click();
  await see(/is open at the till/);
  await page.getByRole('region', { name: 'Note' }).getByText('Prescribed: Aspirin').waitFor();

  await handOver('doctor');
  await button(/Lena Hart/).click();
  await field('Medicine').fill('Paracetamol');
  await button('Save').click();
  await see('Visit saved without Saline drip: its bill is made.');
  await see('Visit saved, but its bill shows the earlier prescription.');
  await see('reception adds later medicines at the till.');
  const [visit] = await till.ask('clinic:board', null, clinic.owner);
  expect(visit?.notes).toBe('Allergic to penicillin');
  expect(visit?.given).toHaveLength(4);
  await handOver('cashier');
  await goTo('Patients');
  await button('Open').click();

  await button(/^Place Order/).click();
  await button(/^Cash/).click();
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /1,620\.00/ })
    .click();
  await button('Tender').click();
  await see('Payment complete');
  expect(await orders()).toMatchObject([
    { status: 'paid', subtotal: 250 + 2 * 100 + 2 * 85 + 1000 },
  ]);
  expect(await till.ask('catalog:product', { id: 'inj' }, clinic.owner)).toMatchObject({
    stockQty: 3,
  });
  await expect
    .poll(async () => (await till.ask('clinic:board', null, clinic.owner))[0]?.status)
    .toBe('closed');
});

it('keeps syncing when another till bills a visit whose link failed here', async () => {
  const { id } = await clinic.register('Ravi Shah');
  await till.ask('clinic:call', { id }, clinic.doctor.token);
  await till.ask('clinic:toBilling', { id }, clinic.doctor.token);
  await page.keyboard.press('Escape');
  await goTo('Patients');
  failOnce('attachBill');
  await button('Bill').click();
  const failed = async () => (await orders()).find(({ status }) => status === 'open');
  await expect.poll(() => server.intercept).toBeNull();
  await button('Bill').click({ trial: true });

  // The other till hasn't heard of that order, and gives out the same number and line id.
  const orderNo = (await failed())?.orderNo ?? '';
  const { shopId } = await till.ask('account:link', null, clinic.owner);
  const head = { id: 'theirs', order_no: orderNo, business_type: 'clinic', mode: 'retail' };
  const line = { id: `${id.slice(0, 8)}-0`, order_id: 'theirs', name: 'Their consultation' };
  putLiveRecord(server.db, shopId ?? '', {
    entity: 'orders',
    id: 'theirs',
    rows: {
      orders: [{ ...head, user_id: clinic.cashier.id, status: 'open', created_at: 1 }],
      order_items: [{ ...line, qty: 1, unit_price: 250, line_total: 250 }],
      payments: [],
      kitchen_tickets: [],
    },
  });
  await till.ask('clinic:attachBill', { id, orderId: 'theirs', orderNo }, clinic.owner);
  await expect.poll(orders).toHaveLength(3);

  await goTo('Ward');
  await goTo('Patients');
  await button('Open').click();
  await see('Their consultation');
});

it('tells the nurse that a patient was discharged before an item was recorded', async () => {
  const { id } = await clinic.register('Ivy Lane');
  const [bed] = await till.ask('clinic:beds', null, clinic.owner);
  await till.ask('clinic:call', { id }, clinic.doctor.token);
  await till.ask('clinic:admit', { id, bedId: bed?.id ?? '' }, clinic.doctor.token);
  await handOver('nurse');
  await button('Medicines').click();
  // The next item is begun before the last one is recorded, and has the same quantity.
  const release = holdOnce('addGiven');
  await choose('sali', /^Saline drip/);
  await field('Qty').fill('2');
  await button('Record').click();
  await choose('teta', /^Tetanus injection/);
  await field('Qty').fill('2');
  release();
  await see('Saline drip recorded for Ivy Lane.');
  expect(await field('Medicine or procedure').inputValue()).toBe('Tetanus injection');
  expect(await field('Qty').inputValue()).toBe('2');
  await till.ask('clinic:toBilling', { id }, clinic.doctor.token);
  await see('Ivy Lane was discharged before you recorded the last item.');
});

it('discharges a patient only after the item that is being recorded', async () => {
  const { id } = await clinic.register('Jon Park');
  const [bed] = await till.ask('clinic:beds', null, clinic.owner);
  await till.ask('clinic:call', { id }, clinic.doctor.token);
  await till.ask('clinic:admit', { id, bedId: bed?.id ?? '' }, clinic.doctor.token);
  await button('Medicines').click();
  await choose('sali', /^Saline drip/);
  const release = holdOnce('addGiven');
  await button('Record').click();
  await button('Discharge').click();
  await answer('Send to reception');
  // Long enough for a discharge that doesn't wait.
  await setTimeout(500);
  release();
  await page.getByRole('listitem', { name: 'G1' }).getByText('Free').waitFor();
  const [visit] = (await till.ask('clinic:board', null, clinic.owner)).slice(-1);
  expect(visit).toMatchObject({ status: 'to_bill', given: [{ name: 'Saline drip' }] });
});

it('keeps each diagnosis with its patient when the server answers late', async () => {
  await clinic.register('Mia Wolf');
  const { id } = await clinic.register('Noah Kern');
  await till.ask('clinic:call', { id }, clinic.doctor.token);
  await handOver('doctor');
  await button(/Noah Kern/).click();
  const isCalled = holdOnce('call');
  await button('Call next').click();
  // What is typed now would be the next patient's.
  await page
    .locator('[inert]')
    .getByText(/Noah Kern/)
    .first()
    .waitFor();
  await button(/Noah Kern/).click();
  await field('Diagnosis').fill('Sprain');
  isCalled();
  await button(/Mia Wolf.*With the doctor/).waitFor();
  expect(await field('Diagnosis').inputValue()).toBe('Sprain');

  const isSaved = holdOnce('saveNotes');
  await button('Save').click();
  await button(/^Close patient/).click();
  await button(/Mia Wolf/).click();
  await field('Diagnosis').fill('Flu');
  await button(/^Close patient/).click();
  isSaved();
  await see('Mia Wolf sent to reception for billing.');
  expect((await till.ask('clinic:board', null, clinic.owner)).slice(-2)).toMatchObject([
    { status: 'to_bill', diagnosis: 'Flu' },
    { status: 'to_bill', diagnosis: 'Sprain' },
  ]);
});
