// What a change of business must drop, and what it must keep for the business that was left.
import { existsSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { OwnerShop } from '@shared/routes/account';
import { afterEach, beforeEach, expect, it, onTestFinished } from 'vitest';
import { jsonLine, startTerminal } from '../../../../test/card-terminal';
import { holdMail, startMailServer } from '../../../../test/mail-server';
import {
  ASHA,
  createBusiness,
  enterAsOwner,
  holdResponse,
  OWNER_PIN,
  openBusiness,
  startOnlineTill,
} from '../../../../test/online';
import { signIn } from '../../../../test/shop';
import type { TestTill } from '../../../../test/till';
import type { VendorServer } from '../../../../tools/vendor-server';
import { getStaff } from '../../../../tools/vendor-server/services/staff';
import {
  activeShopIdentity,
  businessDir,
  closeDb,
  getDb,
  shopIdentity,
} from '../../database/store';
import { catalogLoop } from '../sync/catalogue/run';

let server: VendorServer;
let till: TestTill;
let stores: OwnerShop;
let token: string;

beforeEach(async () => {
  ({ server, till } = await startOnlineTill());
  await till.ask('account:signup', ASHA);
  ({ shop: stores, token } = await openBusiness(till, 'Perera Stores'));
});
afterEach(async () => {
  await till.stop();
  await server.stop();
});

const openCafe = async () => (await openBusiness(till, 'Perera Café')).token;

async function returnToStores(): Promise<string> {
  await till.ask('account:chooseBusiness', { shopId: stores.id });
  return signIn(till, OWNER_PIN);
}

async function plugInTerminal() {
  const terminal = await startTerminal('json_lines');
  onTestFinished(terminal.stop);
  await till.ask('terminal:saveConfig', terminal.config, token);
  expect((await till.ask('terminal:test', null, token)).ok).toBe(true);
  return terminal;
}

const readSetUp = (session: string) =>
  Promise.all([
    till.ask('mail:config', null, session).then(({ fromName: _shopName, ...mailbox }) => mailbox),
    till.ask('paypal:config', null, session),
    till.ask('upi:gateway', null, session),
    till.ask('branches:list', null, session),
    till.ask('catalog:categories', null, session),
    till.ask('staff:list', null, session).then((staff) => staff.map(({ name }) => name)),
  ]);

it('shows nothing of one business in another, and ends its sessions', async () => {
  const blank = await readSetUp(token);
  const mail = await startMailServer();
  onTestFinished(mail.stop);
  await till.ask('mail:save', mail.config, token);
  await till.ask('paypal:saveConfig', { clientId: 'id', clientSecret: 'secret' }, token);
  await till.ask('upi:saveGateway', { keyId: 'rzp_test_abcdefgh123456', keySecret: 'x' }, token);
  await till.ask('branches:create', { name: 'Kandy' }, token);
  await till.ask('catalog:saveCategory', { name: 'Rice' }, token);
  await till.ask('staff:create', { name: 'Sam', role: 'cashier', pin: '2222' }, token);
  const filled = await readSetUp(token);
  const held = holdMail(mail);
  const testMail = till.ask('mail:test', null, token);
  await held.reached;

  const cafe = await openCafe();
  held.release();
  await testMail;
  // The owner's account has the same id in both businesses.
  expect(await till.ask('auth:me', null, token)).toBeNull();
  expect(await readSetUp(cafe)).toEqual(blank);
  const log = await till.ask('reports:audit', null, cafe);
  expect(log.map(({ action }) => action)).not.toContain('mail.tested');

  await till.ask('account:chooseBusiness', { shopId: stores.id });
  expect(await readSetUp(await signIn(till, OWNER_PIN, undefined, 'primary'))).toEqual(filled);
});

it.each([
  ['closes', () => till.stop()],
  ['opens another business', openCafe],
])('tells the other tills who was dismissed, even if this one %s at once', async (_, leave) => {
  // Puts the next regular round ten seconds off.
  catalogLoop.start();
  const held = holdResponse(server, '/v1/sync/catalog');
  const sam = { name: 'Sam', role: 'manager', pin: '2222' } as const;
  const { id } = await till.ask('staff:create', sam, token);
  const tooLate = sleep(9000).then(() => Promise.reject(new Error('The change was not sent.')));
  await Promise.race([held.reached, tooLate]);

  await till.ask('staff:deactivate', { id }, token);
  setTimeout(held.release, 100);
  await leave();
  const { users } = getStaff(server.db, stores.id);
  expect(users.find((user) => user.id === id)).toMatchObject({ active: 0 });
});

it('releases the card terminal', async () => {
  const atStart = await till.ask('terminal:status');
  const terminal = await plugInTerminal();
  await openCafe();
  expect(await till.ask('terminal:status')).toEqual(atStart);
  await expect.poll(() => terminal.sockets.every(({ destroyed }) => destroyed)).toBe(true);
  expect((await till.ask('terminal:test', null, await returnToStores())).ok).toBe(true);
});

it('opens no other business while a card is being charged', async () => {
  const terminal = await plugInTerminal();
  const cafe = await createBusiness(till, 'Perera Café');
  const openCafeNow = () => till.ask('account:chooseBusiness', { shopId: cafe.id });
  const input = { amount: 12.5, reference: 'A1', attemptId: 'a' };

  const sale = till.ask('terminal:sale', input, token);
  await terminal.nextRequest();
  await expect(openCafeNow()).rejects.toThrow('A card payment is still running.');
  // The till may have been left at the chooser. Going back to the same business is allowed.
  const session = await returnToStores();
  terminal.send(jsonLine({ status: 'approved', amountMinor: 1250 }));
  expect(await sale).toMatchObject({ approved: true, amount: 12.5 });
  const result = await till.ask('terminal:saleResult', { attemptId: 'a' }, session);
  expect(result).toMatchObject({ approved: true });

  expect(await openCafeNow()).toMatchObject({ ok: true });
});

it.each(['users', 'settings'])(
  'stays in the open business when the %s of the other are lost',
  async (table) => {
    const { shop: cafe } = await openBusiness(till, 'Perera Café');
    const other = getDb();
    const session = await returnToStores();
    other.exec(`ALTER TABLE ${table} RENAME TO lost`);
    const opening = till.ask('account:chooseBusiness', { shopId: cafe.id });
    await expect(opening).rejects.toThrow('That business could not be opened');
    expect(await till.ask('auth:me', null, session)).toMatchObject({ role: 'owner' });
  },
);

it('stays in the open business when the database of the other is damaged', async () => {
  const cafe = await createBusiness(till, 'Perera Café');
  const { key } = shopIdentity(cafe.id, server.url, activeShopIdentity()?.ownerId ?? '');
  const folder = join(till.userData, 'shops', key, 'data');
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, 'orvane-pos.db'), 'not a database'.repeat(100));
  expect((await till.invoke('account:chooseBusiness', { shopId: cafe.id })).ok).toBe(false);
  expect(await till.ask('settings:get')).toMatchObject({ storeName: 'Perera Stores' });
  expect(await till.ask('auth:me', null, token)).toMatchObject({ role: 'owner' });
});

it('starts with the earlier business until the other one is set up', async () => {
  const restart = async () => {
    closeDb();
    return (await till.ask('settings:get')).storeName;
  };
  const cafe = await createBusiness(till, 'Perera Café');
  await till.ask('account:connect', { shopId: cafe.id });
  expect(await restart()).toBe('Perera Stores');
  await till.ask('account:connect', { shopId: cafe.id });
  await enterAsOwner(till, OWNER_PIN);
  expect(await restart()).toBe('Perera Café');
});

it('opens any business while the data of the one that it starts with is damaged', async () => {
  const { shop: cafe } = await openBusiness(till, 'Perera Café');
  await returnToStores();
  const first = getDb();
  const [bakery, salon] = [
    await createBusiness(till, 'Bakery'),
    await createBusiness(till, 'Salon'),
  ];
  await till.ask('account:connect', { shopId: bakery.id });
  // As if the pages of the table were unreadable.
  first.exec('ALTER TABLE users RENAME TO lost');
  for (const { id } of [salon, cafe]) {
    await till.ask('account:connect', { shopId: id });
    expect(activeShopIdentity()?.shopId).toBe(id);
  }
});

it('says how to go on when a failed restore has left no owner PIN to check', async () => {
  const cafe = await createBusiness(till, 'Perera Café');
  await till.ask('account:signOut');
  server.intercept = ({ path }) => (path === '/v1/shop/bootstrap' ? { status: 503 } : undefined);
  const choose = () => till.ask('account:chooseBusiness', { shopId: cafe.id, ownerPin: OWNER_PIN });
  await expect(choose()).rejects.toThrow('HTTP 503');
  expect(await choose()).toMatchObject({
    error: expect.stringContaining('sign in to your account'),
  });
});

it('backs up the business that it leaves', async () => {
  const backups = join(businessDir(), 'backups');
  await openCafe();
  const names = () => (existsSync(backups) ? readdirSync(backups) : []);
  await expect.poll(names).toContainEqual(expect.stringMatching(/\.media\.json$/));
});
