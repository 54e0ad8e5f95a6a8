/*
 * Signs in one user per role on a shared till, then swaps the route handlers for a stub that
 * reports the active branch. A reply with `ok: true` therefore means only that the checks in
 * `dispatch` let the request through, and its data tells which branch it ran in. The set-up needs
 * the real handlers, so the swap comes last, and no test here can use a route's real work
 * afterwards.
 */
import { setImmediate } from 'node:timers/promises';
import type { RouteName } from '@shared/routes';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openShop, signIn } from '../../test/shop';
import { startTill, type TestTill } from '../../test/till';
import { routes } from './dispatcher';
import { loginVerifiedOwner, provisionOwner } from './services/accounts/override';
import { currentBranch } from './services/core/active-branch';

/** Lowest first; `nobody` has no session. */
const RANKED = ['nobody', 'cashier', 'manager', 'admin', 'owner'] as const;

type Who = (typeof RANKED)[number] | 'chef';

let till: TestTill;
let harbour: string;
/**
 * A null token stands for a request without a session.
 */
const tokens = new Map<Who, string | null>([['nobody', null]]);

beforeAll(async () => {
  till = await startTill();
  const shop = await openShop(till, { businessType: 'restaurant' });
  for (const who of ['admin', 'manager', 'cashier'] as const) tokens.set(who, shop[who]);
  await till.ask('staff:create', { name: 'Chi', role: 'chef', pin: '4444' }, shop.admin);
  tokens.set('chef', await signIn(till, '4444'));
  const owner = loginVerifiedOwner(provisionOwner({ id: 'o', name: 'Ora', email: 'o@shop.test' }));
  if (owner.ok) tokens.set('owner', owner.session.token);
  harbour = (await till.ask('branches:create', { name: 'Harbour' }, tokens.get('owner'))).id;
  // These tests cover only access and the active branch, so every handler just returns the branch.
  for (const entry of routes.values()) {
    // `dispatch` looks up `handler` on the same entry at call time, so the stub takes effect while
    // `minRole` and `approvable` stay real.
    entry.handler = async () => {
      // Yielding here lets parallel requests interleave; without it, a branch kept in a plain
      // shared variable could still pass the last test.
      await setImmediate();
      return currentBranch();
    };
  }
});

afterAll(() => till.stop());

const ask = (who: Who, name: RouteName) => till.invoke(name, null, tokens.get(who));

it.each([...RANKED, 'chef'] as const)('serves %s only the routes of their rank', async (who) => {
  // A chef ranks as a cashier here: index 1 gives `slice(0, 2)`, so `nobody` and `cashier` routes
  // are allowed.
  const allowed: readonly string[] = RANKED.slice(
    0,
    RANKED.indexOf(who === 'chef' ? 'cashier' : who) + 1,
  );
  const refused = { ok: false, code: who === 'nobody' ? 'NO_SESSION' : 'FORBIDDEN' };
  for (const [name, { minRole }] of routes) {
    // The chef's extra blocks have their own test.
    if (who === 'chef' && /^(attempts|orders|tables|stay|terminal|upi|paypal):/.test(name))
      continue;
    // An open route has a null `minRole`, which maps to `nobody` and so is in every list.
    const expected = allowed.includes(minRole ?? 'nobody') ? { ok: true } : refused;
    expect(await ask(who, name as RouteName), name).toMatchObject(expected);
  }
});

it('blocks a chef from payments and from changing orders or tables', async () => {
  const payments = 'Ask the cashier or manager to process payments.';
  const kitchen = 'Kitchen staff cannot change customer orders or tables.';
  // The message matters because a rank refusal has the same code. `undefined` marks a route the
  // chef may use. `orders:tender` fits both blocks and gets the payment message, as that check
  // runs first.
  const cases: [RouteName, string | undefined][] = [
    ['orders:tender', payments],
    ['orders:putOnCredit', payments],
    ['orders:save', kitchen],
    ['tables:status', kitchen],
    ['stay:checkIn', kitchen],
    ['stay:update', kitchen],
    ['stay:detail', undefined],
    ['orders:list', undefined],
    ['tables:list', undefined],
  ];
  for (const [name, error] of cases) {
    const refused = { ok: false, error, code: 'FORBIDDEN' };
    expect(await ask('chef', name), name).toMatchObject(error ? refused : { ok: true });
    // The cashier's success shows that the chef was stopped by role, not by rank or a broken
    // route.
    expect(await ask('cashier', name), name).toMatchObject({ ok: true });
  }
});

it('lets only an owner choose another branch with stockBranch', async () => {
  const branchOf = (who: Who, stockBranch: string) =>
    till.invoke('settings:get', { stockBranch } as never, tokens.get(who));
  // Sent in parallel: each request must keep its own branch across an await.
  const replies = await Promise.all([
    branchOf('owner', harbour),
    branchOf('owner', 'nowhere'),
    branchOf('admin', harbour),
    branchOf('nobody', harbour),
  ]);
  // An unknown branch falls back to the session's own, and a non-owner's choice is ignored rather
  // than refused. A refused reply would show up as `false`.
  expect(replies.map((reply) => reply.ok && reply.data)).toEqual([
    harbour,
    'primary',
    'primary',
    'primary',
  ]);
});
