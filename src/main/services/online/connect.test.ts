// Owners open their businesses on a till: the first, another, and one that already trades elsewhere.
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { mkdir, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import {
  ASHA,
  BEN,
  enter,
  found,
  holdAnswer,
  OWNER_PIN,
  openBusiness,
  startOnlineTill,
} from '../../../../test/online';
import { openShop, PINS, signIn } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import type { VendorServer } from '../../../../tools/vendor-server';
import { type Snapshot, saveSnapshot } from '../../../../tools/vendor-server/services/snapshots';
import { sql } from '../../database/sql';
import { mediaDir } from '../../database/store';
import { hasSecret, setSecret } from '../core/vault';

let server: VendorServer;
let till: TestTill;

beforeEach(async () => {
  ({ server, till } = await startOnlineTill());
});
afterEach(async () => {
  await till.stop();
  await server.stop();
});

const refusal = async (reply: Promise<{ ok: boolean; error?: string }>): Promise<string> =>
  (await reply).error ?? 'It was not refused.';

it('takes an owner from signing up to the register, and back in the next day', async () => {
  await till.ask('account:signup', ASHA);
  const shop = await found(till, 'Perera Stores');
  expect(await till.ask('account:connect', { shopId: shop.id })).toMatchObject({
    ok: true,
    shop: { id: shop.id, name: 'Perera Stores', businessType: 'retail', currency: 'LKR' },
  });
  expect(await refusal(till.invoke('setup:owner', { ownerPin: '123' }))).toBe(
    'Register the owner with a 4 to 8 digit PIN before opening the dashboard.',
  );
  expect(await till.ask('auth:count')).toBe(0);

  const result = await till.ask('setup:owner', {
    ownerPin: OWNER_PIN,
    branchName: ' Galle Road ',
    currencySymbol: 'Rupees, please',
    taxRate: 18,
    seedDemo: true,
  });
  if (!result.ok) throw new Error(result.error);
  const { user, token } = result.session;
  expect(user).toMatchObject({ name: ASHA.name, role: 'owner', active: 1 });
  expect(await till.ask('settings:get')).toMatchObject({
    onboarded: 1,
    storeName: 'Perera Stores',
    branchName: 'Galle Road',
    currency: 'LKR',
    currencySymbol: 'Rupees, ',
    taxRate: 18,
  });
  expect(sql('SELECT 1 FROM products').all().length).toBeGreaterThan(5);
  expect(await till.ask('account:link')).toEqual({
    url: server.url,
    hasKey: true,
    shopId: shop.id,
  });

  await till.ask('auth:logout', null, token);
  await till.ask('account:signOut');
  expect(await refusal(till.invoke('account:me'))).toMatch(/Sign in as the owner first\.$/);
  expect(await signIn(till, OWNER_PIN, user.id)).toBeTruthy();
  await till.ask('account:login', ASHA);
  expect(await till.ask('auth:me', null, await enter(till))).toMatchObject({ id: user.id });
});

it('keeps the businesses of two owners apart on one computer', async () => {
  await till.ask('account:signup', ASHA);
  const first = await openBusiness(till, 'Perera Stores');
  await till.ask('settings:set', { receiptFooter: 'Only at Perera' }, first.token);
  setSecret('sync.api_key', 'of Perera alone');
  const folder = mediaDir();
  await till.ask('account:signOut');

  await till.ask('account:signup', BEN);
  expect(await refusal(till.invoke('account:connect', { shopId: first.shop.id }))).toBe(
    'This account has no such business.',
  );
  const second = await found(till, 'Okoro Hotel', 'hotel');
  await till.ask('account:connect', { shopId: second.id });
  expect(await till.ask('auth:count')).toBe(0);
  expect((await till.ask('settings:get')).receiptFooter).not.toBe('Only at Perera');
  expect(hasSecret('sync.api_key')).toBe(false);
  expect(mediaDir()).not.toBe(folder);
  await enter(till, '9999');

  await till.ask('account:signOut');
  await till.ask('account:login', ASHA);
  await till.ask('account:chooseBusiness', { shopId: first.shop.id });
  expect((await till.ask('settings:get')).receiptFooter).toBe('Only at Perera');
  expect(await till.ask('auth:me', null, first.token)).toBeNull();
  expect(await till.ask('auth:loginPin', { pin: '9999' })).toMatchObject({ ok: false });
  expect(await till.ask('auth:loginPin', { pin: OWNER_PIN })).toMatchObject({ ok: true });
});

it("changes business on the owner's PIN while the owner is signed out online", async () => {
  await till.ask('account:signup', ASHA);
  const other = await found(till, 'Perera Café', 'restaurant');
  const { token } = await openBusiness(till, 'Perera Stores');
  await till.ask('staff:create', { name: 'Sam', role: 'cashier', pin: '2222' }, token);
  await till.ask('account:signOut');
  expect(await till.ask('account:businesses')).toMatchObject({
    signedIn: false,
    shops: [{ name: 'Perera Café' }, { name: 'Perera Stores' }],
  });

  const choose = (ownerPin?: string) =>
    till.ask('account:chooseBusiness', { shopId: other.id, ownerPin });
  const asked = { ok: false, needsOwnerPin: true };
  expect(await choose()).toEqual({ ...asked, error: 'Enter the owner PIN to switch business.' });
  expect(await choose('2222')).toEqual({
    ...asked,
    error: 'Sam does not have permission to authorise this.',
  });
  expect(await till.ask('auth:me', null, token)).not.toBeNull();
  expect(await choose(OWNER_PIN)).toMatchObject({ ok: true, shop: { id: other.id } });
  expect(await till.ask('account:link')).toMatchObject({ shopId: other.id, hasKey: true });
});

it('refuses to link where secrets cannot be kept, before anything has changed', async () => {
  await till.stop();
  const userData = mkdtempSync(join(tmpdir(), 'till-'));
  await mkdir(join(userData, 'secure'));
  await writeFile(join(userData, 'secure', 'master.key'), 'damaged');
  till = await startTill({ userData });
  await till.ask('account:signup', ASHA);
  const { id: shopId } = await found(till, 'Perera Stores');
  expect(await refusal(till.invoke('account:connect', { shopId }))).toMatch(
    /^OS secret encryption is unavailable/,
  );
  expect(server.db.all('SELECT * FROM tills')).toEqual([]);
  expect(existsSync(join(userData, 'active-shop.json'))).toBe(false);
  rmSync(userData, { recursive: true });
});

it('opens one business at a time, and writes nothing into the wrong one', async () => {
  await till.ask('account:signup', ASHA);
  const stores = await found(till, 'Perera Stores');
  const cafe = await found(till, 'Perera Café', 'restaurant');
  const [one, two] = await Promise.all([
    till.invoke('account:connect', { shopId: stores.id }),
    till.invoke('account:connect', { shopId: cafe.id }),
  ]);
  expect(one.ok).toBe(true);
  expect(two).toEqual({ ok: false, error: 'Another business is being opened. Please wait.' });

  // The owner's entry waits for the server while the till moves on to the other business.
  const { reached, release } = holdAnswer(server, '/v1/owner/me');
  const entry = till.invoke('setup:owner', { ownerPin: OWNER_PIN });
  await reached;
  await till.ask('account:connect', { shopId: cafe.id });
  release();
  expect(await refusal(entry)).toMatch(/^Another business was opened/);
  expect(await till.ask('auth:count')).toBe(0);
});

describe('a till that already traded by itself', () => {
  it('takes its sales along into the business that they belong to', async () => {
    await openShop(till, { storeName: 'Perera Stores' });
    await till.ask('account:signup', ASHA);
    // Somebody who works here may not hand the till to an account of their own.
    const cashier = await signIn(till, PINS.cashier);
    expect((await till.invoke('account:connect', { shopId: 'any' }, cashier)).ok).toBe(false);
    const shop = await found(till, 'Perera Stores');
    await till.ask('account:connect', { shopId: shop.id });
    expect(await signIn(till, PINS.cashier)).toBeTruthy();
  });

  it('stays as it is when two businesses could be meant', async () => {
    await openShop(till, { storeName: 'Perera Stores' });
    await till.ask('account:signup', ASHA);
    const shop = await found(till, 'Perera Stores');
    await found(till, 'Perera Stores');
    expect(await refusal(till.invoke('account:connect', { shopId: shop.id }))).toMatch(
      /^The old local data cannot be matched safely to a shop\./,
    );
    expect(await signIn(till, PINS.cashier)).toBeTruthy();
    expect((await till.ask('account:link')).hasKey).toBe(false);
  });
});

describe('a business that trades on another till', () => {
  let shopId: string;
  let copy: Snapshot;

  /** Asha's shop with its cashier, as its till reports it to the vendor server; then a fresh till. */
  beforeEach(async () => {
    await till.ask('account:signup', ASHA);
    const { shop, token } = await openBusiness(till, 'Perera Stores');
    await till.ask('staff:create', { name: 'Sam', role: 'cashier', pin: '2222' }, token);
    shopId = shop.id;
    copy = {
      users: sql<Record<string, unknown>>('SELECT * FROM users').all(),
      branches: [{ id: 'b2', name: 'Kandy', created_at: 5 }],
      settings: { ...(await till.ask('settings:get')), terminalName: 'Till 7', unheardOf: 1 },
      media: [{ name: 'staff-sam.PNG', data: Buffer.from('Sam').toString('base64') }],
    };
    saveSnapshot(server.db, shopId, copy);
    await till.stop();
    till = await startTill();
    await till.ask('account:login', ASHA);
  });

  it('brings staff, branches and settings back, and the owner straight in', async () => {
    await till.ask('account:connect', { shopId });
    const settings = await till.ask('settings:get');
    expect(settings).toMatchObject({
      onboarded: 1,
      storeName: 'Perera Stores',
      terminalName: 'Terminal 01',
    });
    expect(settings).not.toHaveProperty('unheardOf');
    expect((await till.ask('auth:branches')).map(({ name }) => name)).toEqual([
      'Main Branch',
      'Kandy',
    ]);
    expect(readFileSync(join(mediaDir(), 'staff-sam.PNG'), 'utf8')).toBe('Sam');
    expect(await signIn(till, '2222', undefined, 'primary')).toBeTruthy();
    expect(await till.ask('auth:me', null, await enter(till))).toMatchObject({ role: 'owner' });
    expect(await till.ask('auth:count')).toBe(2);
  });

  it.each<[string, () => object]>([
    [
      'The staff backup contains an invalid profile.',
      () => ({ users: copy.users.map((row) => ({ ...row, pin_hash: 'a'.repeat(127) })) }),
    ],
    [
      'Existing owner profile could not be restored.',
      () => ({ users: copy.users.map((row) => ({ ...row, active: 0 })) }),
    ],
    ['Invalid profile photo in backup.', () => ({ media: [{ name: '../sam.png', data: '' }] })],
    ['Invalid branch in backup.', () => ({ branches: [{ id: 'b3', name: ' ' }] })],
    ['Shop restore identity did not match this account.', () => ({ ownerAccountId: 'ben' })],
  ])('restores nothing from a bad copy: %s', async (message, fault) => {
    saveSnapshot(server.db, shopId, { ...copy, ...fault() });
    expect(await refusal(till.invoke('account:connect', { shopId }))).toBe(message);
    expect(await till.ask('auth:count')).toBe(0);
    expect(await till.ask('auth:branches')).toHaveLength(1);
    saveSnapshot(server.db, shopId, copy);
    await till.ask('account:connect', { shopId });
    expect(await till.ask('auth:count')).toBe(2);
  });
});
