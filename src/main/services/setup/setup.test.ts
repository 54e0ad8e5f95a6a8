/*
 * Checks first-time set-up, switching the business type and the guard on the online account. Each
 * test gets a newly started till with no accounts, which `setup:complete` requires. Most checks go
 * through requests, but some reach into the till's database, secrets and online session directly
 * to create states that requests wouldn't easily produce. `ownerOnly` is called as a plain
 * function, since it takes just the signed-in user and reads the rest from that shared state.
 */
import type { SetupInput } from '@shared/routes/setup';
import type { User } from '@shared/routes/staff';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openShop } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { getDb } from '../../database/store';
import { setSecret } from '../core/vault';
import { setSession } from '../vendor/session';
import { ownerOnly } from './setup';

let till: TestTill;

beforeEach(async () => {
  till = await startTill();
});

afterEach(() => till.stop());

const mira = { name: 'Mira', pin: '1111' };
const sam = { name: 'Sam', pin: '2222', role: 'cashier' } as const;
/**
 * A valid request that each test changes in one place. `input` replaces whole fields, so a test
 * that passes `admin` must give the complete account.
 */
const complete = (input: Partial<SetupInput>) =>
  till.invoke('setup:complete', {
    businessType: 'retail',
    storeName: 'Corner Shop',
    admin: mira,
    ...input,
  });

it('creates the accounts and settings and rejects a second set-up', async () => {
  // The row with a blank name stands for an unused form line. It is dropped before the PIN check,
  // so its empty PIN causes no error and the team is just Sam.
  const reply = await complete({
    admin: { ...mira, email: 'mira@shop.test', password: 'pw' },
    staff: [sam, { name: '  ', pin: '', role: 'cashier' }],
  });
  expect(reply).toMatchObject({
    ok: true,
    data: {
      admin: { name: 'Mira', role: 'admin', shift: 'Owner' },
      team: [{ name: 'Sam', role: 'cashier', shift: 'Cashier' }],
      seeded: { categories: 0, products: 0 },
      settings: {
        businessType: 'retail',
        onboarded: 1,
        storeName: 'Corner Shop',
        branchName: 'Main Branch',
        // The input has no currency or tax rate, so the defaults apply.
        currency: 'USD',
        taxRate: 8.875,
      },
    },
  });
  expect(await till.ask('auth:me'), 'nobody is signed in yet').toBeNull();
  const login = { email: 'mira@shop.test', password: 'pw' };
  expect(await till.ask('auth:loginPassword', login)).toMatchObject({ ok: true });

  // Set-up is refused whenever accounts exist, even if all of them are inactive.
  getDb().exec('UPDATE users SET active = 0');
  expect(await complete({})).toEqual({
    ok: false,
    error: 'This installation has already been set up.',
  });
});

// Each row breaks one rule. " M " trims to one character, below the minimum of two, and "22222"
// has five digits. `as never` gets values past the type checker that a real request could still
// contain.
it.each<[string, Partial<SetupInput>]>([
  ['That is not a business mode this till knows.', { businessType: 'zoo' as never }],
  ['Every account needs a name.', { admin: { name: ' M ', pin: '1111' } }],
  ['Every account needs a name.', { staff: [{ ...sam, name: 'S' }] }],
  ['Sam needs a 4-digit PIN.', { staff: [{ ...sam, name: ' Sam ', pin: '22222' }] }],
  [
    'Each person needs their own PIN. Two of them are the same.',
    { staff: [{ ...sam, pin: mira.pin }] },
  ],
  ['Staff are managers or cashiers.', { staff: [{ ...sam, role: 'chef' as never }] }],
])('rejects set-up with: %s', async (error, input) => {
  expect(await complete(input)).toEqual({ ok: false, error });
  // Validation runs before the first write, so a refused request leaves no account behind.
  expect(await till.ask('auth:count')).toBe(0);
});

it('rolls back a failed set-up so it can be retried', async () => {
  // Hiding the table makes seeding fail late, after the accounts and settings have been written,
  // so the checks below show that those writes are rolled back too.
  getDb().exec('ALTER TABLE categories RENAME TO categories_away');
  expect(await complete({ staff: [sam], seedDemo: true })).toMatchObject({ ok: false });
  expect(await till.ask('auth:count')).toBe(0);
  expect(await till.ask('settings:get')).toMatchObject({ onboarded: 0 });
  getDb().exec('ALTER TABLE categories_away RENAME TO categories');
  // The same request succeeds now. Had the first attempt left an account, this one would be
  // refused as already set up.
  const reply = await complete({ staff: [sam], seedDemo: true });
  expect(reply).toMatchObject({ ok: true, data: { seeded: { products: expect.any(Number) } } });
  if (reply.ok) expect(reply.data.seeded.products).toBeGreaterThan(0);
});

it('switches the business type and rejects an unknown one', async () => {
  const { admin } = await openShop(till);
  const change = (businessType: string) =>
    till.invoke('setup:switchMode', { businessType: businessType as never }, admin);
  expect(await change('hotel')).toMatchObject({ data: { businessType: 'hotel' } });
  expect(await change('zoo')).toEqual({
    ok: false,
    error: 'That is not a business mode this till knows.',
  });
});

it('allows managing the online account only for the owner or on an unclaimed till', async () => {
  // Turns a thrown refusal into `false`. The message is checked as well, so an unrelated error
  // fails the test instead of passing as a refusal.
  const passes = (user: User | null) => {
    try {
      ownerOnly({ user });
      return true;
    } catch (error) {
      expect((error as Error).message).toMatch(/Sign in as the owner first\.$/);
      return false;
    }
  };
  expect(passes(null), 'no accounts').toBe(true);

  const tokens = await openShop(till);
  const who = (token: string) => till.ask('auth:me', null, token);
  // Accounts exist now, but without a key the till is unlinked, so a signed-out caller is let
  // through.
  expect(passes(null), 'not linked').toBe(true);
  // The exception for signed-out callers doesn't extend to staff: a signed-in manager is refused
  // even while the till is unlinked.
  expect(passes(await who(tokens.manager))).toBe(false);
  expect(passes(await who(tokens.admin))).toBe(true);

  // Storing a key links the till, which closes the signed-out route until the owner has an online
  // session.
  setSecret('vendor.shop_key', 'k');
  expect(passes(null), 'linked').toBe(false);
  setSession({ token: 't', server: '', owner: { id: 'o1', name: 'Ora', email: 'o@shop.test' } });
  expect(passes(null), 'the owner is signed in online').toBe(true);
  // The owner's online session doesn't help a signed-in cashier.
  expect(passes(await who(tokens.cashier))).toBe(false);
  // Clearing the session while the key remains brings the refusal back.
  setSession(null);
  expect(passes(null)).toBe(false);
});
