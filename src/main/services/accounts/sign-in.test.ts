/*
 * Checks sign-in, lockouts, overrides and sign-out by sending requests to a running till and
 * comparing the exact replies. Every test gets a freshly started till with an opened shop, and the
 * cashier's own token tells which account is Sam's. The clock is faked and moves only when a test
 * moves it, so lock ends can be compared to the millisecond. Failure counts build up within a
 * test, which makes the order and number of the attempts part of what is tested.
 */
import type { User } from '@shared/routes/staff';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openShop, PINS, type ShopTokens } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { getDb } from '../../database/store';
import { loginVerifiedOwner, provisionOwner } from './override';

const MINUTE = 60_000;
let till: TestTill;
let tokens: ShopTokens;
let sam: User;

beforeEach(async () => {
  // Only Date is replaced; real timers keep running, so asynchronous work in the till that waits
  // on a timer can still finish.
  vi.useFakeTimers({ toFake: ['Date'] });
  till = await startTill();
  tokens = await openShop(till);
  sam = (await till.ask('auth:me', null, tokens.cashier)) as User;
});

afterEach(async () => {
  vi.useRealTimers();
  await till.stop();
});

const pin = (typed: string, userId?: string, branchId?: string) =>
  till.ask('auth:loginPin', { pin: typed, userId, branchId });
const password = (typed: string, email = 'sam@shop.test') =>
  till.ask('auth:loginPassword', { email, password: typed });
/**
 * Moves relative to the faked present, so calls add up and a negative value turns the clock back.
 */
const advanceClock = (ms: number) => vi.setSystemTime(Date.now() + ms);
/**
 * Awaits each attempt before the next, so that the failures are counted one after another.
 */
const repeat = async (count: number, attempt: () => Promise<unknown>) => {
  for (let n = 0; n < count; n++) await attempt();
};
const wrongPin = { ok: false, error: 'Incorrect PIN.' };

it('locks the chosen account for five minutes after five wrong PINs', async () => {
  await repeat(4, () => pin('9999', sam.id));
  // The fifth failure sets the lock but still gets the ordinary reply; only the next attempt
  // reports the lock.
  expect(await pin('9999', sam.id)).toEqual(wrongPin);

  advanceClock(1000);
  // One second into the lock 299,000 ms remain, which rounds up to 5 minutes, while lockedUntil
  // keeps the original end.
  expect(await pin(PINS.cashier, sam.id)).toEqual({
    ok: false,
    error: 'Account locked after too many wrong PINs. Try again in 5 min.',
    lockedUntil: Date.now() + 5 * MINUTE - 1000,
  });
  // The PIN-only search skips locked accounts, so even the right PIN counts as unknown here.
  expect(await pin(PINS.cashier), 'also locked for PIN-only sign-in').toEqual(wrongPin);
  expect(await pin(PINS.manager), 'the others still sign in').toMatchObject({ ok: true });

  // Together with the earlier second this is 301 seconds after the lock was set, so it has run
  // out.
  advanceClock(5 * MINUTE);
  expect(await pin(PINS.cashier, sam.id)).toMatchObject({
    ok: true,
    session: { user: { id: sam.id, name: 'Sam' }, branchId: 'primary', branchName: 'Main Branch' },
  });
  // Four failures stay under the limit only because nothing is left over from the five before the
  // lock.
  await repeat(4, () => pin('9999', sam.id));
  expect(await pin(PINS.cashier, sam.id), 'the count was reset').toMatchObject({ ok: true });

  const log = await till.ask('reports:audit', null, tokens.manager);
  const ofSam = log.filter((entry) => entry.entity_id === sam.id).map((entry) => entry.action);
  expect(ofSam.filter((action) => action === 'auth.locked_out')).toHaveLength(1);
  expect(ofSam.filter((action) => action === 'auth.blocked_locked')).toHaveLength(1);
  // Five failures before the lock and four after it make nine. The attempt during the lock is
  // logged as blocked instead, and the PIN-only failure carries no account id.
  expect(ofSam.filter((action) => action === 'auth.failed')).toHaveLength(9);
});

it('ignores locks that were set while the clock was wrong', async () => {
  // Sets both kinds of lock about 18 years ahead: five failures lock Sam's account and ten without
  // a profile pause the till.
  advanceClock(18 * 365 * 24 * 60 * MINUTE);
  await repeat(5, () => pin('9999', sam.id));
  await repeat(10, () => pin('9999'));
  expect(await pin(PINS.cashier, sam.id)).toHaveProperty('lockedUntil');
  expect(await pin(PINS.manager)).toHaveProperty('lockedUntil');

  // Seen from the right time, both ends lie some 18 years off, far beyond the five minutes a lock
  // can last, so they no longer count.
  advanceClock(-18 * 365 * 24 * 60 * MINUTE);
  expect(await pin(PINS.cashier, sam.id)).toMatchObject({ ok: true });
  expect(await pin(PINS.manager)).toMatchObject({ ok: true });
});

it('lifts a lockout when the PIN is changed', async () => {
  await repeat(5, () => pin('9999', sam.id));
  // The clock has not moved, so the lock would still be running if the new PIN did not lift it.
  await till.ask('staff:update', { id: sam.id, patch: { pin: '5555' } }, tokens.manager);
  expect(await pin('5555', sam.id)).toMatchObject({ ok: true });
});

it('pauses PIN-only sign-in and overrides after ten wrong PINs', async () => {
  // Sam needs a password here to show further down that password sign-in works during the pause.
  await till.ask(
    'staff:update',
    { id: sam.id, patch: { email: 'Sam@Shop.test', password: 'tea & milk' } },
    tokens.admin,
  );
  // Nine failures are one short of the pause. Without the reset by the correct PIN, the next wrong
  // one would trigger it.
  await repeat(9, () => pin('9999'));
  expect(await pin(PINS.cashier), 'a correct PIN resets the count').toMatchObject({ ok: true });
  await repeat(6, () => pin('9999'));
  // An override can be used to guess PINs too, so it counts against the same guard.
  const override = (typed: string) => till.ask('auth:override', { pin: typed }, tokens.cashier);
  expect(await override('9999')).toEqual({ ok: false, error: 'PIN not recognised.' });
  // Sam's PIN is known but his role is too low, and that counts as well: 6 + 1 + 3 makes the ten
  // that pause the till.
  await repeat(3, () => override(PINS.cashier));

  const paused = {
    ok: false,
    error: 'Too many wrong PINs on this till. Try again in 5 min.',
    lockedUntil: Date.now() + 5 * MINUTE,
  };
  expect(await pin(PINS.manager)).toEqual(paused);
  expect(await override(PINS.manager)).toEqual(paused);
  // The pause covers only PINs typed without a profile; a chosen profile and a password have the
  // account's own count.
  expect(await pin(PINS.cashier, sam.id)).toMatchObject({ ok: true });
  expect(await password('tea & milk')).toMatchObject({ ok: true });

  // Exactly at the end no time remains, and a lock needs more than zero milliseconds to hold.
  advanceClock(5 * MINUTE);
  expect(await override(PINS.manager)).toMatchObject({ ok: true, user: { name: 'Noor' } });
  expect(await pin(PINS.manager)).toMatchObject({ ok: true });
});

it('signs in by e-mail and password, sharing the failure count with the PIN', async () => {
  const refused = { ok: false, error: 'Email or password is incorrect.' };
  const patch = { email: 'Sam@Shop.test' };
  await till.ask('staff:update', { id: sam.id, patch }, tokens.admin);
  expect(await password(''), 'no password set').toEqual(refused);
  await till.ask('staff:update', { id: sam.id, patch: { password: 'tea' } }, tokens.admin);
  // Case and surrounding spaces in the address don't matter.
  expect(await password('tea', '  sAM@shop.TEST ')).toMatchObject({ ok: true });
  expect(await password('tea', 'noor@shop.test')).toEqual(refused);

  // Two wrong PINs and three wrong passwords reach the limit of five together, so the right
  // password is then refused.
  await repeat(2, () => pin('9999', sam.id));
  await repeat(3, () => password('milk'));
  expect(await password('tea')).toEqual({
    ok: false,
    error: 'Account temporarily locked. Try again shortly.',
    lockedUntil: Date.now() + 5 * MINUTE,
  });
});

it('grants an override only to a user with the required role', async () => {
  const ask = (typed: string, minRole?: string) =>
    till.ask('auth:override', { pin: typed, minRole }, tokens.cashier);
  // Without minRole a cashier is refused and a manager accepted.
  expect(await ask(PINS.cashier)).toEqual({
    ok: false,
    error: 'Sam does not have permission to authorise this.',
  });
  expect(await ask(PINS.manager)).toMatchObject({ ok: true, user: { name: 'Noor' } });
  expect(await ask(PINS.manager, 'admin')).toMatchObject({ ok: false });
  expect(await ask(PINS.admin, 'admin')).toMatchObject({ ok: true });
  // Plain objects inherit a property with this name, so a careless lookup of the role would find
  // something. Even an administrator must be refused.
  expect(await ask(PINS.admin, 'constructor')).toMatchObject({ ok: false });
});

it('ends a session on sign-out and when its account is deactivated', async () => {
  // Signing out again, or without a token, must neither fail nor add a second audit entry.
  await till.ask('auth:logout', null, tokens.manager);
  await till.ask('auth:logout', null, tokens.manager);
  await till.ask('auth:logout');
  expect(await till.ask('auth:me', null, tokens.manager)).toBeNull();
  const log = await till.ask('reports:audit', null, tokens.admin);
  expect(log.filter((entry) => entry.action === 'auth.logout')).toHaveLength(1);

  await till.ask('staff:deactivate', { id: sam.id }, tokens.admin);
  expect(await till.ask('auth:me', null, tokens.cashier)).toBeNull();
  // A deactivated account gets the same reply as a wrong PIN.
  expect(await pin(PINS.cashier, sam.id)).toEqual(wrongPin);
});

it('creates one account for the online owner, without a usable PIN', async () => {
  const online = { id: 'o1', name: 'Ora', email: 'ora@shop.test' };
  const owner = provisionOwner(online);
  expect(owner).toMatchObject({ id: 'owner_o1', name: 'Ora', role: 'owner', shift: 'Owner' });
  // The same online id leads back to the same account, whatever the case of the address.
  expect(provisionOwner({ ...online, email: 'ORA@shop.test' }).id).toBe(owner.id);
  expect(await pin('0000', owner.id)).toEqual(wrongPin);
  const signedIn = loginVerifiedOwner(owner);
  expect(signedIn).toMatchObject({ ok: true, session: { branchId: 'primary' } });

  // Sam, a cashier, now holds the address, so a new online owner can't be given an account with
  // it.
  getDb().prepare('UPDATE users SET email = ? WHERE id = ?').run('sam@shop.test', sam.id);
  expect(() => provisionOwner({ id: 'o2', name: '', email: 'Sam@shop.test' })).toThrow(
    'Existing owner profile unavailable.',
  );
  expect(() => loginVerifiedOwner(sam)).toThrow('Owner account unavailable.');
});
