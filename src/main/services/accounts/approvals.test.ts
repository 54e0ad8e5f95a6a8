/*
 * Checks that a manager's PIN, entered in a cashier's session, lets that session do one matching
 * refund or void and nothing more. Before each test a new bill of 50 is saved and paid; `approve`
 * then stores an approval through `auth:override`, and `refund` tries to use it. The till and the
 * sessions are shared by all tests.
 */
import type { RouteName } from '@shared/routes';
import type { ApprovedAction } from '@shared/routes/auth';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { openShop, PINS, type ShopTokens, signIn } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { getDb } from '../../database/store';

let till: TestTill;
let tokens: ShopTokens;
let paid: string;

beforeAll(async () => {
  till = await startTill();
  tokens = await openShop(till);
  // Without tax the bill comes to exactly 50, which the cash payment below settles.
  await till.ask('settings:set', { taxRate: 0 }, tokens.manager);
});
afterAll(() => till.stop());

beforeEach(async () => {
  // Only `Date` is faked, so real timers keep running and the requests can finish.
  vi.useFakeTimers({ toFake: ['Date'] });
  paid = await save();
  await till.ask('orders:tender', { orderId: paid, method: 'cash', amount: 50 }, tokens.cashier);
});
afterEach(() => vi.useRealTimers());

async function save(): Promise<string> {
  const lines = [{ name: 'Lamp', qty: 1, unitPrice: 50 }];
  const cart = { businessType: 'retail', mode: 'retail', lines } as const;
  return (await till.ask('orders:save', cart, tokens.cashier)).id;
}

/**
 * Without `allows` the approval fits any amount and receipt, the fields it names have to match,
 * and null leaves nothing for a refund to use.
 */
const approve = (
  allows?: Partial<ApprovedAction> | null,
  { pin = PINS.manager as string, minRole = 'manager' } = {},
) => till.ask('auth:override', { pin, minRole, allows }, tokens.cashier);
const refund = (orderId = paid, amount = 20, token = tokens.cashier) =>
  till.invoke('orders:refund', { orderId, amount, reason: 'Faulty' }, token);
const REFUSED = { ok: false, code: 'FORBIDDEN' };

it('lets a cashier do one approved refund or void, and logs both people', async () => {
  const parked = await save();
  const discard = () => till.invoke('orders:void', { id: parked, reason: 'Left' }, tokens.cashier);
  await approve();
  expect(await refund()).toMatchObject({ ok: true });
  // 30 of the 50 could still be refunded, so it is the missing approval that stops this.
  expect(await refund(), 'used up').toMatchObject(REFUSED);
  expect(await discard()).toMatchObject(REFUSED);
  // A void is approved as amount 0, which is why such an approval doesn't fit a refund of 20.
  await approve({ orderId: parked, amount: 0 });
  expect(await discard()).toMatchObject({ ok: true, data: { status: 'void' } });

  const log = await till.ask('reports:audit', null, tokens.manager);
  for (const action of ['order.refunded', 'order.voided']) {
    const entry = log.find((row) => row.action === action);
    expect(entry?.user_name).toBe('Sam');
    expect(JSON.parse(entry?.meta ?? '')).toMatchObject({ approvedBy: 'Noor' });
  }
});

it.each<[string, () => Promise<unknown>]>([
  ['given for something else, such as a discount', () => approve(null)],
  ['for another receipt', () => approve({ orderId: 'other', amount: 20 })],
  ['for another amount', () => approve({ orderId: paid, amount: 5 })],
  ['of a void', () => approve({ orderId: paid, amount: 0 })],
  ['by somebody of too low a role', () => approve({}, { pin: PINS.cashier, minRole: 'cashier' })],
  [
    'from over a minute ago',
    async () => {
      await approve();
      // The faked clock stands still otherwise, so 60,000 - 60,001 leaves -1 ms and the approval
      // has run out.
      vi.setSystemTime(Date.now() + 60_001);
    },
  ],
])('refuses a refund on an approval %s', async (_, prepare) => {
  await prepare();
  expect(await refund()).toMatchObject(REFUSED);
});

it('opens no other route and no other session', async () => {
  await approve();
  for (const route of ['reports:audit', 'staff:list', 'returns:list', 'sys:backup'] as RouteName[])
    expect(await till.invoke(route, null, tokens.cashier), route).toMatchObject(REFUSED);
  const other = await signIn(till, PINS.cashier);
  // Approvals are kept by session token, so a second session of the same cashier finds none. The
  // failed attempt doesn't use up the first session's approval, as the next line shows.
  expect(await refund(paid, 20, other)).toMatchObject(REFUSED);
  expect(await refund()).toMatchObject({ ok: true });
});

it('tries the PINs of those who may approve first', async () => {
  const noor = getDb().prepare(`SELECT pin_hash, pin_salt FROM users WHERE name = 'Noor'`).get();
  // Gives Sam the same PIN as Noor, so that it fits a cashier and a manager. Sam's own PIN no
  // longer works afterwards, so a test that signs in with it has to come before this one.
  getDb()
    .prepare(`UPDATE users SET pin_hash = @pin_hash, pin_salt = @pin_salt WHERE name = 'Sam'`)
    .run(noor);
  expect(await approve()).toMatchObject({ ok: true, user: { name: 'Noor' } });
});
