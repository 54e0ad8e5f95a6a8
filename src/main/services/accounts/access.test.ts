/*
 * Sends requests as each kind of user and checks who is let through and in which branch the
 * handler runs. Setup opens the sessions and creates the second branch with the real handlers,
 * then replaces each handler with one that only returns the active branch. The permission checks
 * in front of the handlers stay real, while the requests change nothing, so the tests can share
 * one till and its tokens.
 */
import { setImmediate } from 'node:timers/promises';
import type { RouteName } from '@shared/routes';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, signIn } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { routes } from '../../dispatcher';
import { currentBranch } from '../core/active-branch';
import { loginVerifiedOwner, provisionOwner } from './override';

/** The requests of this area, under the lowest role that may send them. */
const LOWEST = {
  nobody: [
    'auth:branch',
    'auth:branches',
    'auth:count',
    'auth:loginPassword',
    'auth:loginPin',
    'auth:logout',
    'auth:me',
    'auth:users',
    'settings:get',
    'settings:secureAvailable',
    'setup:complete',
    'staff:createWithPin',
  ],
  cashier: ['auth:override', 'me:photo', 'settings:theme'],
  manager: ['reports:audit', 'settings:set', 'staff:create', 'staff:list', 'staff:update'],
  admin: ['setup:switchMode', 'staff:deactivate', 'staff:delete', 'staff:footprint'],
  owner: [
    'branches:create',
    'branches:delete',
    'branches:deleteCheck',
    'branches:list',
    'branches:rename',
  ],
} satisfies Record<string, RouteName[]>;

/**
 * A chef has no list in `LOWEST`, being a cashier in rank with some requests taken away.
 */
type Who = keyof typeof LOWEST | 'chef';
/**
 * The key order of `LOWEST` is the ranking, lowest first, and the expected lists are cut from it.
 * Moving a key changes what the test demands.
 */
const ORDER = Object.keys(LOWEST) as (keyof typeof LOWEST)[];
const ALL = Object.values(LOWEST).flat();

let till: TestTill;
let harbour: string;
const tokens = new Map<Who, string | null>([['nobody', null]]);

beforeAll(async () => {
  till = await startTill();
  const shop = await openShop(till, { businessType: 'restaurant' });
  for (const who of ['admin', 'manager', 'cashier'] as const) tokens.set(who, shop[who]);
  await till.ask('staff:create', { name: 'Chi', role: 'chef', pin: '4444' }, shop.admin);
  tokens.set('chef', await signIn(till, '4444'));
  const owner = loginVerifiedOwner(provisionOwner({ id: 'o', name: 'Ora', email: 'o@shop.test' }));
  if (owner.ok) tokens.set('owner', owner.session.token);
  // Has to come before the loop below, after which `branches:create` would return a branch id and
  // create nothing.
  harbour = (await till.ask('branches:create', { name: 'Harbour' }, tokens.get('owner'))).id;
  // Only who is let through, and where, is asked here: the requests themselves do nothing.
  for (const entry of routes.values()) {
    entry.handler = async () => {
      // Gives way to the other requests before the branch is read. Without this pause, requests
      // sent together would never overlap inside their handlers.
      await setImmediate();
      return currentBranch();
    };
  }
});

afterAll(() => till.stop());

const ask = (who: Who, name: RouteName) => till.invoke(name, null, tokens.get(who));

test.each([...ORDER, 'chef'] as Who[])('%s is served exactly what is theirs', async (who) => {
  // A manager has rank 2, so the first three lists are expected: 12 + 3 + 5 = 20 requests. Looking
  // up 'chef' itself would give -1 and an empty expectation.
  const rank = ORDER.indexOf(who === 'chef' ? 'cashier' : who);
  const served: RouteName[] = [];
  for (const name of ALL) {
    const reply = await ask(who, name);
    if (reply.ok) served.push(name);
    else expect(reply.code).toBe(who === 'nobody' ? 'NO_SESSION' : 'FORBIDDEN');
  }
  expect(served).toEqual(ORDER.slice(0, rank + 1).flatMap((role) => LOWEST[role]));
});

test('some work is not for everyone who ranks high enough', async () => {
  const payments = 'Ask the cashier or manager to process payments.';
  const kitchen = 'Kitchen staff cannot change customer orders or tables.';
  // An undefined message means that the chef is served too.
  const cases: [RouteName, string | undefined][] = [
    ['orders:tender', payments],
    ['orders:putOnCredit', payments],
    ['orders:save', kitchen],
    ['tables:status', kitchen],
    ['orders:list', undefined],
    ['tables:list', undefined],
  ];
  for (const [name, error] of cases) {
    const refused = { ok: false, error, code: 'FORBIDDEN' };
    expect(await ask('chef', name), name).toMatchObject(error ? refused : { ok: true });
    // The cashier gets through on the same requests, so the chef's refusal comes from the role and
    // not from the rank.
    expect(await ask('cashier', name), name).toMatchObject({ ok: true });
  }
});

test('an owner looks into the branch they name, everybody else works where they signed in', async () => {
  const branchOf = (who: Who, stockBranch: string) =>
    till.invoke('settings:get', { stockBranch } as never, tokens.get(who));
  // All at once: each request keeps its own branch while it waits.
  const replies = await Promise.all([
    branchOf('owner', harbour),
    branchOf('owner', 'nowhere'),
    branchOf('admin', harbour),
    branchOf('nobody', harbour),
  ]);
  // An unknown branch falls back to the main one, and the branch named by an admin or without a
  // session is ignored.
  expect(replies.map((reply) => reply.ok && reply.data)).toEqual([
    harbour,
    'primary',
    'primary',
    'primary',
  ]);
});
