// A hotel's three days on two tills, with a network failure and a new tax rate, against a ledger
// kept by hand.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DAY_MS, dayStart, todayIso } from '@shared/days';
import { CLEANING_CHECKS } from '@shared/housekeeping';
import type { LineInput, Order, TenderInput } from '@shared/routes/orders';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { type FlakyNetwork, startFlakyNetwork } from '../../../../test/flaky-network';
import { ASHA, OWNER_PIN, openBusiness } from '../../../../test/online';
import { signIn } from '../../../../test/shop';
import { askOn, type StaffedTill, startTillProcess } from '../../../../test/till-process';
import { startVendorServer, type VendorServer } from '../../../../tools/vendor-server';

const TIMEOUT_MS = 300_000;

const folder = mkdtempSync(join(tmpdir(), 'hotel-days-'));
let server: VendorServer;
let network: FlakyNetwork;
let desk: StaffedTill;
let bar: StaffedTill;

const onBoth = (task: (till: StaffedTill) => Promise<unknown>) =>
  Promise.all([desk, bar].map(task));

// Every day has 24 hours there, also for the tills' processes.
process.env.TZ = 'UTC';
const TODAY = dayStart(todayIso());
/** The third day is today. */
const startOf = (day: number) => TODAY + (day - 3) * DAY_MS;
/** 11:00 on that day. */
const checkOutOn = (day: number) => startOf(day) + 11 * 3_600_000;
const startDay = (day: number) =>
  onBoth((till) => till.shiftClock(startOf(day) + 10 * 3_600_000 - Date.now()));

/** Repeats sync rounds until `check` passes on both tills. */
const syncUntil = (check: (till: StaffedTill) => Promise<void>) =>
  vi.waitFor(
    async () => {
      for (const till of [desk, bar, desk]) await askOn(till)('live:sync');
      for (const till of [desk, bar]) await check(till);
    },
    { timeout: 60_000 },
  );

const save = (till: StaffedTill, unitPrice: number, rest: { id?: string } = {}): Promise<Order> => {
  const lines: LineInput[] = [{ name: 'Goods', qty: 1, unitPrice }];
  return askOn(till)('orders:save', { businessType: 'hotel', mode: 'retail', lines, ...rest });
};
const pay = (till: StaffedTill, orderId: string, payment: Omit<TenderInput, 'orderId'>) =>
  askOn(till)('orders:tender', { orderId, ...payment });

async function checkIn(till: StaffedTill, room: string, checkOutDay: number) {
  const stay = { tableId: room, guests: 2, checkOutAt: checkOutOn(checkOutDay) };
  const { session, orderId } = await askOn(till)('stay:checkIn', stay);
  return { sessionId: session.id, billId: orderId ?? '' };
}

beforeAll(async () => {
  server = await startVendorServer();
  network = await startFlakyNetwork(server.url);
  const launch = async (name: string): Promise<StaffedTill> => ({
    ...(await startTillProcess(join(folder, name), network.url, { syncsByItself: false })),
    token: '',
  });
  [desk, bar] = await Promise.all([launch('desk'), launch('bar')]);
  await desk.ask('account:signup', ASHA);
  const { shop, token } = await openBusiness(desk, 'Harbour Inn', 'hotel');
  desk.token = token;
  for (const id of ['101', '102']) {
    await askOn(desk)('tables:save', { id, code: id, name: `Room ${id}`, seats: 2, rate: 100 });
  }
  await askOn(desk)('sync:now');
  await askOn(desk)('catalog:syncNow');
  await bar.ask('account:login', ASHA);
  await bar.ask('account:connect', { shopId: shop.id });
  bar.token = await signIn(bar, OWNER_PIN);
  await onBoth((till) => askOn(till)('settings:set', { taxRate: 12, taxInclusive: 0 }));
  await syncUntil(async (till) => {
    expect(await askOn(till)('tables:list')).toHaveLength(2);
  });
}, TIMEOUT_MS);

afterAll(async () => {
  await Promise.all([desk.kill(), bar.kill()]);
  network.stop();
  await server.stop();
  rmSync(folder, { recursive: true, force: true });
});

interface Figures {
  sales: number;
  refunds: number;
  tax: number;
  voids: number;
  methods: Record<string, number>;
  /** The taxable sales by rate, net of refunds. */
  rates: Record<string, number>;
  gst: number;
}

async function readReports(till: StaffedTill, day: number): Promise<Figures> {
  const period = { from: startOf(day), to: startOf(day) + DAY_MS - 1 };
  const z = await askOn(till)('reports:z', period);
  const { byRate, tax } = await askOn(till)('reports:gst', period);
  return {
    sales: z.grossSales,
    refunds: z.refunds,
    tax: z.tax,
    voids: z.voids,
    methods: Object.fromEntries(z.byMethod.map(({ method, amount }) => [method, amount])),
    rates: Object.fromEntries(byRate.map(({ ratePct, taxable }) => [ratePct, taxable])),
    gst: tax,
  };
}

it(
  'ends with the ledger’s figures on both tills',
  async () => {
    await startDay(1);
    // Two nights, paid on arrival: 224. One night, with 50 down at the other till.
    const prepaid = await checkIn(desk, '101', 3);
    await pay(desk, prepaid.billId, { method: 'card', amount: 224 });
    const short = await checkIn(desk, '102', 2);
    await syncUntil(async (till) => {
      expect(await askOn(till)('orders:get', { id: short.billId })).toMatchObject({ total: 112 });
    });
    await pay(bar, short.billId, { method: 'upi', amount: 50 });
    const party = await save(bar, 500);
    await pay(bar, party.id, { method: 'cash', amount: 40 });
    await pay(bar, party.id, { method: 'card', amount: 100 });
    await syncUntil(async (till) => {
      expect(await askOn(till)('orders:get', { id: party.id })).toMatchObject({ paid: 140 });
      expect(await askOn(till)('orders:get', { id: short.billId })).toMatchObject({ paid: 50 });
    });

    await startDay(2);
    network.nextFault = () => 'lose request';
    // The party is called off while room 102 pays its rest, with 8 in change, and leaves.
    await askOn(bar)('orders:void', { id: party.id, reason: 'Called off' });
    await pay(desk, short.billId, { method: 'cash', amount: 70 });
    await askOn(desk)('tables:close', { sessionId: short.sessionId });
    const dinner = await save(bar, 50);
    await pay(bar, dinner.id, { method: 'cash', amount: 56 });
    await onBoth((till) => askOn(till)('settings:set', { taxRate: 18 }));
    const supper = await save(bar, 100);
    await pay(bar, supper.id, { method: 'card', amount: 118 });
    network.nextFault = () => 'none';
    await syncUntil(async (till) => {
      expect(await askOn(till)('orders:get', { id: party.id })).toMatchObject({ status: 'void' });
      expect(await askOn(till)('orders:get', { id: supper.id })).toMatchObject({ status: 'paid' });
      expect(await askOn(till)('orders:get', { id: short.billId })).toMatchObject({
        status: 'paid',
      });
    });

    await startDay(3);
    // The prepaid guests stay another night, which the other till bills and takes the money for.
    const { sessionId } = prepaid;
    await askOn(bar)('stay:update', { sessionId, patch: { checkOutAt: checkOutOn(4) } });
    const { orderId: nightId } = await askOn(bar)('stay:sync', { sessionId });
    await pay(bar, nightId ?? '', { method: 'cash', amount: 118 });
    const refund = { orderId: prepaid.billId, amount: 22.4, reason: 'Noise' };
    await askOn(desk)('orders:refund', refund);

    await syncUntil(async (till) => {
      expect(await readReports(till, 1)).toEqual({
        // Rooms 101 and 102. The refund takes a tenth of its bill off the taxable sales.
        sales: 224 + 112,
        refunds: 0,
        tax: 24 + 12,
        voids: 1,
        methods: { card: 224 + 100, upi: 50, cash: 40 },
        rates: { 12: 200 - 20 + 100 },
        gst: 24 - 2.4 + 12,
      });
      expect(await readReports(till, 2)).toEqual({
        sales: 56 + 118,
        refunds: 0,
        tax: 6 + 18,
        voids: 0,
        // The party's money went back as it had come.
        methods: { cash: 62 + 56 - 40, card: 118 - 100 },
        rates: { 12: 50, 18: 100 },
        gst: 6 + 18,
      });
      expect(await readReports(till, 3)).toEqual({
        sales: 118,
        refunds: 22.4,
        tax: 18,
        voids: 0,
        methods: { cash: 118 - 22.4 },
        rates: { 18: 100 },
        gst: 18,
      });
      expect(await askOn(till)('live:conflicts')).toEqual([]);
    });
  },
  TIMEOUT_MS,
);

async function approveCleaning(till: StaffedTill, room: string) {
  const tasks = await askOn(till)('housekeeping:list');
  const { id } = tasks.find(({ table_id }) => table_id === room) ?? { id: '' };
  const checklist = Object.fromEntries(CLEANING_CHECKS.map((check) => [check, true]));
  for (const status of ['in_progress', 'inspection', 'completed'] as const) {
    const { version } = await askOn(till)('housekeeping:task', { id });
    await askOn(till)('housekeeping:progress', { id, version, status, checklist, note: '' });
  }
}

const statusesOf = async (till: StaffedTill, rooms: string[]) => {
  const spaces = await askOn(till)('tables:list');
  return rooms.map((room) => spaces.find(({ id }) => id === room)?.status);
};

it(
  'lets every room again after both desks have worked on it without hearing of each other',
  async () => {
    const rooms = ['201', '202', '203', '204', '205'];
    const room = { seats: 2, features: { beds: 1 } };
    for (const id of rooms) await askOn(desk)('tables:save', { id, code: id, ...room });
    // From the days before.
    await approveCleaning(desk, '102');
    const left = await checkIn(desk, '201', 4);
    await askOn(desk)('tables:close', await checkIn(desk, '202', 4));
    const { sessionId: moved } = await checkIn(desk, '203', 4);
    await syncUntil(async (till) => {
      expect(await statusesOf(till, rooms.slice(0, 3))).toEqual([
        'occupied',
        'needs_bussing',
        'occupied',
      ]);
      expect(await askOn(till)('housekeeping:list')).toMatchObject([{ table_id: '202' }]);
    });

    await onBoth((till) => askOn(till)('tables:close', left));
    await askOn(desk)('tables:book', { tableId: '202', name: 'Omar' });
    await approveCleaning(bar, '202');
    await askOn(desk)('tables:transfer', { sessionId: moved, toTableId: '204' });
    await askOn(bar)('tables:transfer', { sessionId: moved, toTableId: '205' });
    for (const till of [desk, bar]) await askOn(till)('live:sync');
    // The party's own record is all that a manager has to settle.
    const [conflict, ...others] = await askOn(bar)('live:conflicts');
    expect([conflict?.id, others]).toEqual([moved, []]);
    await askOn(bar)('live:useShared', {
      entity: 'table_sessions',
      id: moved,
      generation: conflict?.generation ?? 0,
      revision: conflict?.remote.revision ?? 0,
    });
    const dirty = 'needs_bussing';
    await syncUntil(async (till) => {
      expect(await statusesOf(till, rooms)).toEqual([dirty, 'reserved', dirty, 'occupied', dirty]);
    });

    const tasks = await askOn(desk)('housekeeping:list');
    expect(tasks.map(({ table_id }) => table_id).sort()).toEqual(['201', '203', '205']);
    for (const room of ['201', '203', '205']) await approveCleaning(desk, room);
    await askOn(bar)('tables:close', { sessionId: moved });
    await approveCleaning(bar, '204');
    await syncUntil(async (till) => {
      expect(await statusesOf(till, ['201', '203', '204', '205'])).toEqual(
        Array(4).fill('available'),
      );
      expect(await askOn(till)('housekeeping:list')).toEqual([]);
    });
  },
  TIMEOUT_MS,
);

it.each([
  ['the bill', () => [bar, desk]],
  ['the check-out', () => [desk, bar]],
])(
  'keeps guests in who are checked out while the other desk adds to their bill: %s syncs first',
  async (_, inOrder) => {
    const stay = await checkIn(desk, '204', 4);
    const seen = (status: string) =>
      syncUntil(async (till) => expect(await statusesOf(till, ['204'])).toEqual([status]));
    await seen('occupied');
    const { sessionId } = stay;
    await askOn(desk)('tables:close', { sessionId });
    await askOn(bar)('stay:update', { sessionId, patch: { guests: 3, rate: 20 } });
    for (const till of inOrder()) await askOn(till)('live:sync');
    await seen('occupied');

    const { orderId } = await askOn(desk)('stay:sync', { sessionId });
    await pay(desk, orderId ?? '', { method: 'cash', amount: 100 });
    await askOn(desk)('tables:close', { sessionId });
    await seen('needs_bussing');
    await approveCleaning(bar, '204');
    await seen('available');
  },
  TIMEOUT_MS,
);
