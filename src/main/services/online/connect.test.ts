// Linking a till to a business, switching business and restoring one from the server.
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { mkdir, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { OwnerShop } from '@shared/routes/account';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import {
  ASHA,
  BEN,
  createBusiness,
  enterAsOwner,
  holdResponse,
  OWNER_PIN,
  openBusiness,
  startOnlineTill,
} from '../../../../test/online';
import { openShop, PINS, signIn } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import type { VendorServer } from '../../../../tools/vendor-server';
import { getShopDocument } from '../../../../tools/vendor-server/services/pulse';
import { type Snapshot, saveSnapshot } from '../../../../tools/vendor-server/services/snapshots';
import { exchangeStaff, getStaff } from '../../../../tools/vendor-server/services/staff';
import { sql } from '../../database/sql';
import { mediaDir } from '../../database/store';
import { hasSecret, setSecret } from '../core/vault';

/**
 * Drives a till through the account, setup and sign-in routes against a practice server, then
 * checks what is left on the till and in the server's database. The usual path is an online
 * sign-up, a new business, `account:connect` to link it, and `setup:owner` to register its owner.
 * Settings, accounts, secrets and media belong to the business that is open, so the same query
 * answers differently after a switch. Some tests replace `till`, either on the same folder to see
 * what outlives a restart or on a fresh one to act as another computer.
 */
let server: VendorServer;
let till: TestTill;

beforeEach(async () => {
  ({ server, till } = await startOnlineTill());
});
afterEach(async () => {
  // Stops whichever till is current, so a test that stops one must assign its replacement to
  // `till`.
  await till.stop();
  await server.stop();
});

/**
 * Gives a success a text of its own, so that a request that should have failed shows up plainly in
 * the comparison.
 */
const errorOf = async (reply: Promise<{ ok: boolean; error?: string }>): Promise<string> =>
  (await reply).error ?? 'The request succeeded.';

it('signs up, links and sets up a business, then signs its owner in again', async () => {
  await till.ask('account:signup', ASHA);
  const shop = await createBusiness(till, 'Perera Stores');
  expect(await till.ask('account:connect', { shopId: shop.id })).toMatchObject({
    ok: true,
    shop: { id: shop.id, name: 'Perera Stores', businessType: 'retail', currency: 'LKR' },
  });
  expect(await errorOf(till.invoke('setup:owner', { ownerPin: '123' }))).toBe(
    'Register the owner with a 4 to 8 digit PIN before opening the dashboard.',
  );
  // The refused PIN must leave no half-made owner behind.
  expect(await till.ask('auth:count')).toBe(0);

  // The values are untidy on purpose: the branch name comes back trimmed, and the symbol cut to
  // its first eight characters, "Rupees, " with the space at the end.
  const result = await till.ask('setup:owner', {
    ownerPin: OWNER_PIN,
    branchName: ' Galle Road ',
    currencySymbol: 'Rupees, please',
    taxRate: 18,
    seedDemo: true,
  });
  // Narrows the result to the successful case, and shows the route's own error if it failed.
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
  // Compares the whole object, so the reply may say that a key exists but must not contain it.
  expect(await till.ask('account:link')).toEqual({
    url: server.url,
    hasKey: true,
    shopId: shop.id,
  });

  await till.ask('auth:logout', null, token);
  await till.ask('account:signOut');
  expect(await errorOf(till.invoke('account:me'))).toMatch(/Sign in as the owner first\.$/);
  // Staff sign-in doesn't depend on the online session that has just ended.
  expect(await signIn(till, OWNER_PIN, user.id)).toBeTruthy();
  await till.ask('account:login', ASHA);
  // The same id as before: entering through the online account finds the existing owner and
  // doesn't add a second one.
  expect(await till.ask('auth:me', null, await enterAsOwner(till))).toMatchObject({ id: user.id });
});

it('keeps what was typed about a new business for its owner, until the till is linked to it', async () => {
  await till.stop();
  // The folder is named here so that the second start can open it again; the details have to
  // survive on disk.
  const userData = mkdtempSync(join(tmpdir(), 'till-'));
  till = await startTill({ userData });
  await till.ask('account:signup', ASHA);
  const stores = await createBusiness(till, 'Perera Stores');
  const details = { branchName: 'Galle', address: '12 Galle Road', phone: '', currency: 'LKR' };
  const typed = { ...details, taxRate: 18, seedDemo: false };
  // The window never learns the new business's id.
  await till.ask('account:createBusiness', {
    name: 'Perera Café',
    businessType: 'restaurant',
    country: 'LK',
    currency: 'LKR',
    details: typed,
  });
  await till.stop();
  till = await startTill({ userData });

  await till.ask('account:signup', BEN);
  const { id } = await createBusiness(till, 'Perera Café', 'restaurant');
  // Ben's business has the same name and type as Asha's, so details matched on those alone would
  // show him what she typed.
  expect((await till.ask('account:connect', { shopId: id })).details).toBeUndefined();
  await till.ask('account:login', ASHA);
  // Another business of the same owner gets nothing either, and asking for it must not use up the
  // café's details.
  expect((await till.ask('account:connect', { shopId: stores.id })).details).toBeUndefined();
  const { shops } = await till.ask('account:me');
  const cafe = { shopId: shops.find(({ name }) => name === 'Perera Café')?.id ?? '' };
  // Choosing already connects the till once, and the connect that follows must still return the
  // details.
  await till.ask('account:chooseBusiness', cafe);
  expect((await till.ask('account:connect', cafe)).details).toEqual(typed);
  rmSync(userData, { recursive: true });
});

it('shares a changed tax rate at once, for a till that is set up next', async () => {
  await till.ask('account:signup', ASHA);
  const { shop, token } = await openBusiness(till, 'Perera Stores');
  await till.ask('settings:set', { taxRate: 12 }, token);
  // Reads the server's copy directly. No sync is requested, so the till has to send the change by
  // itself, and the poll gives it up to ten seconds.
  const reported = () => getShopDocument(server.db, shop.id, 'settings')?.taxRate;
  await expect.poll(reported, { timeout: 10_000 }).toBe(12);
});

it('keeps the businesses of two owners apart on one computer', async () => {
  await till.ask('account:signup', ASHA);
  const first = await openBusiness(till, 'Perera Stores');
  await till.ask('settings:set', { receiptFooter: 'Only at Perera' }, first.token);
  // Stored while Perera Stores is open, so it must be out of reach once Ben's business is.
  setSecret('sync.api_key', 'of Perera alone');
  const folder = mediaDir();
  await till.ask('account:signOut');

  await till.ask('account:signup', BEN);
  expect(await errorOf(till.invoke('account:connect', { shopId: first.shop.id }))).toBe(
    'This account has no such business.',
  );
  const second = await createBusiness(till, 'Okoro Hotel', 'hotel');
  await till.ask('account:connect', { shopId: second.id });
  expect(await till.ask('auth:count')).toBe(0);
  expect((await till.ask('settings:get')).receiptFooter).not.toBe('Only at Perera');
  expect(hasSecret('sync.api_key')).toBe(false);
  expect(mediaDir()).not.toBe(folder);
  // Gives Ben's business a PIN of its own, which is tried on Asha's below.
  await enterAsOwner(till, '9999');

  await till.ask('account:signOut');
  await till.ask('account:login', ASHA);
  await till.ask('account:chooseBusiness', { shopId: first.shop.id });
  expect((await till.ask('settings:get')).receiptFooter).toBe('Only at Perera');
  // Every link clears the sessions, so a token from before the switch is dead even in the business
  // that issued it.
  expect(await till.ask('auth:me', null, first.token)).toBeNull();
  expect(await till.ask('auth:loginPin', { pin: '9999' })).toMatchObject({ ok: false });
  expect(await till.ask('auth:loginPin', { pin: OWNER_PIN })).toMatchObject({ ok: true });
});

it("switches business with the owner's PIN while the owner is signed out online", async () => {
  await till.ask('account:signup', ASHA);
  // Created but never opened here, so switching to it has to fetch everything from the server.
  const other = await createBusiness(till, 'Perera Café', 'restaurant');
  const { token } = await openBusiness(till, 'Perera Stores');
  await till.ask('staff:create', { name: 'Sam', role: 'cashier', pin: '2222' }, token);
  // From here on the till has just its shop key to identify itself with, and `link` sends its
  // request with that.
  await till.ask('account:signOut');
  expect(await till.ask('account:businesses')).toMatchObject({
    signedIn: false,
    shops: [{ name: 'Perera Café' }, { name: 'Perera Stores' }],
  });

  const choose = (ownerPin?: string) =>
    till.ask('account:chooseBusiness', { shopId: other.id, ownerPin });
  const needsPin = { ok: false, needsOwnerPin: true };
  expect(await choose()).toEqual({ ...needsPin, error: 'Enter the owner PIN to switch business.' });
  // Sam's PIN is recognised, as the message names him, but a cashier can't approve a switch.
  expect(await choose('2222')).toEqual({
    ...needsPin,
    error: 'Sam does not have permission to authorise this.',
  });
  // A refusal comes before anything is linked, so whoever is signed in stays signed in.
  expect(await till.ask('auth:me', null, token)).not.toBeNull();
  expect(await choose(OWNER_PIN)).toMatchObject({ ok: true, shop: { id: other.id } });
  expect(await till.ask('account:link')).toMatchObject({ shopId: other.id, hasKey: true });
});

describe('the owner entry without a PIN', () => {
  const NEEDS_PIN = { ok: false, error: 'This business is already set up. Sign in with your PIN.' };
  let stores: OwnerShop;
  let cafe: OwnerShop;

  // Leaves Perera Stores open and set up, with the café known to the server but never set up.
  beforeEach(async () => {
    await till.ask('account:signup', ASHA);
    cafe = await createBusiness(till, 'Perera Café', 'restaurant');
    ({ shop: stores } = await openBusiness(till, 'Perera Stores'));
  });

  // Each row is a route to the owner entry. The approaches are functions because `cafe` and
  // `stores` have no value until `beforeEach` has run.
  it.each<[string, () => Promise<unknown>]>([
    ['on the session left over from the set-up', async () => {}],
    [
      'by way of a business that was never set up',
      async () => {
        // Choosing uses up the fresh sign-in before it opens the café, so the connect after it has
        // none to offer Perera Stores.
        await till.ask('account:chooseBusiness', { shopId: cafe.id });
        await till.ask('account:connect', { shopId: stores.id });
      },
    ],
    [
      'after a new online sign-in has linked the business again',
      async () => {
        // The login makes the sign-in fresh again, but `link` consumes it on finding that the
        // business is already set up here.
        await till.ask('account:login', ASHA);
        await till.ask('account:connect', { shopId: stores.id });
      },
    ],
  ])('is refused %s, and the PIN stays as it was', async (_, approach) => {
    await approach();
    expect(await till.ask('setup:owner', { ownerPin: '9999' })).toEqual(NEEDS_PIN);
    // Checks both PINs, since an entry could be refused and still have overwritten the old one.
    expect(await till.ask('auth:loginPin', { pin: '9999' })).toMatchObject({ ok: false });
    expect(await signIn(till, OWNER_PIN)).toBeTruthy();
  });

  it('is refused for a business restored on a session left over from the chooser', async () => {
    // Borrows the accounts of Perera Stores, which is the open business, so that the café looks as
    // if it had been set up elsewhere.
    const users = sql<Record<string, unknown>>('SELECT * FROM users').all();
    saveSnapshot(server.db, cafe.id, { users, branches: [], settings: {}, media: [] });
    await till.ask('account:login', ASHA);
    // The café has no data here, so this restores it. The fresh sign-in was spent on choosing, and
    // the restored owner has to use the PIN.
    await till.ask('account:chooseBusiness', { shopId: cafe.id });
    expect(await till.ask('setup:owner')).toEqual(NEEDS_PIN);
  });
});

it('refuses to link without secret encryption, and changes nothing', async () => {
  await till.stop();
  const userData = mkdtempSync(join(tmpdir(), 'till-'));
  await mkdir(join(userData, 'secure'));
  // Must be in place before the till starts. A damaged master key leaves the vault unable to
  // encrypt, so the shop key could not be stored.
  await writeFile(join(userData, 'secure', 'master.key'), 'damaged');
  till = await startTill({ userData });
  await till.ask('account:signup', ASHA);
  const { id: shopId } = await createBusiness(till, 'Perera Stores');
  expect(await errorOf(till.invoke('account:connect', { shopId }))).toMatch(
    /^OS secret encryption is unavailable/,
  );
  // `link` checks the encryption before it contacts the server, so there is neither a till
  // registered there nor a business selected here.
  expect(server.db.all('SELECT * FROM tills')).toEqual([]);
  expect(existsSync(join(userData, 'active-shop.json'))).toBe(false);
  rmSync(userData, { recursive: true });
});

it('opens one business at a time, and writes nothing into the wrong one', async () => {
  await till.ask('account:signup', ASHA);
  const stores = await createBusiness(till, 'Perera Stores');
  const cafe = await createBusiness(till, 'Perera Café', 'restaurant');
  // Sends both without waiting in between. The second is turned away while the first is running;
  // it is neither queued nor given the first one's result.
  const [one, two] = await Promise.all([
    till.invoke('account:connect', { shopId: stores.id }),
    till.invoke('account:connect', { shopId: cafe.id }),
  ]);
  expect(one.ok).toBe(true);
  expect(two).toEqual({ ok: false, error: 'Another business is being opened. Please wait.' });

  // Switch business while "setup:owner" is waiting for the server.
  const { reached, release } = holdResponse(server, '/v1/owner/me');
  // Not awaited, because its answer depends on the response being held back.
  const entry = till.invoke('setup:owner', { ownerPin: OWNER_PIN });
  // Waits until the request has got to the server; switching sooner might come before the set-up
  // had begun.
  await reached;
  await till.ask('account:connect', { shopId: cafe.id });
  release();
  expect(await errorOf(entry)).toMatch(/^Another business was opened/);
  // The café is open now, and an owner written after the switch would have landed in it.
  expect(await till.ask('auth:count')).toBe(0);
});

describe('a till that was set up before being linked', () => {
  it('moves its data into the matching business', async () => {
    // Sets the till up locally, with no online account, which is the state `findLegacyShopId`
    // looks for.
    await openShop(till, { storeName: 'Perera Stores' });
    await till.ask('account:signup', ASHA);
    // A cashier must not be able to link the till to their own account.
    const cashier = await signIn(till, PINS.cashier);
    expect((await till.invoke('account:connect', { shopId: 'any' }, cashier)).ok).toBe(false);
    // The same name and business type as the local shop, and the only such match, so the data is
    // taken to belong here.
    const shop = await createBusiness(till, 'Perera Stores');
    await till.ask('account:connect', { shopId: shop.id });
    // The cashier existed only in the local data, so this sign-in shows that it came along and no
    // empty business was opened.
    expect(await signIn(till, PINS.cashier)).toBeTruthy();
  });

  it('stays unlinked when two businesses match', async () => {
    await openShop(till, { storeName: 'Perera Stores' });
    await till.ask('account:signup', ASHA);
    const shop = await createBusiness(till, 'Perera Stores');
    // With two candidates of the same name and type the till can't tell whose data it holds, so it
    // refuses before storing a key.
    await createBusiness(till, 'Perera Stores');
    expect(await errorOf(till.invoke('account:connect', { shopId: shop.id }))).toMatch(
      /^The old local data cannot be matched safely to a shop\./,
    );
    expect(await signIn(till, PINS.cashier)).toBeTruthy();
    expect((await till.ask('account:link')).hasKey).toBe(false);
  });
});

describe('a business that was set up on another till', () => {
  let shopId: string;
  let snapshot: Snapshot;

  /** Stores a snapshot of Asha's shop and its cashier on the server, then starts a fresh till. */
  beforeEach(async () => {
    await till.ask('account:signup', ASHA);
    const { shop, token } = await openBusiness(till, 'Perera Stores');
    await till.ask('staff:create', { name: 'Sam', role: 'cashier', pin: '2222' }, token);
    // Only the screens insist on a name, so a snapshot may hold an account without one.
    sql(`UPDATE users SET name = '' WHERE role = 'cashier'`).run();
    shopId = shop.id;
    // Reads the rows while the first till still has the business open. The settings include a
    // terminal name and an unknown key, to show what a restore leaves out.
    snapshot = {
      users: sql<Record<string, unknown>>('SELECT * FROM users').all(),
      branches: [{ id: 'b2', name: 'Kandy', created_at: 5 }],
      settings: { ...(await till.ask('settings:get')), terminalName: 'Till 7', unheardOf: 1 },
      media: [{ name: 'staff-sam.PNG', data: Buffer.from('Sam').toString('base64') }],
    };
    saveSnapshot(server.db, shopId, snapshot);
    await till.stop();
    // Without a folder of its own this till starts empty, like another computer.
    till = await startTill();
    // Makes the online sign-in fresh, which lets the owner enter without a PIN after the restore.
    await till.ask('account:login', ASHA);
  });

  it('restores staff, branches and settings, and signs the owner in', async () => {
    await till.ask('account:connect', { shopId });
    const settings = await till.ask('settings:get');
    // The terminal name stays this till's own: "Till 7" belongs to the computer that made the
    // snapshot.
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
    // Sam's account has no name in the snapshot, and must be restored and usable all the same.
    expect(await signIn(till, '2222', undefined, 'primary')).toBeTruthy();
    expect(await till.ask('auth:me', null, await enterAsOwner(till))).toMatchObject({
      role: 'owner',
    });
    // Sam and the owner; entering as the owner added nobody.
    expect(await till.ask('auth:count')).toBe(2);
  });

  it('recognises an owner whose address under Staff is another one', async () => {
    // Gives the owner another address and the cashier Asha's, so a match on the address alone
    // would sign her in as the cashier.
    const users = snapshot.users.map((user) =>
      user.role === 'owner' ? { ...user, email: 'asha@home.test' } : { ...user, email: ASHA.email },
    );
    saveSnapshot(server.db, shopId, { ...snapshot, users });
    await till.ask('account:connect', { shopId });
    const owner = await till.ask('auth:me', null, await enterAsOwner(till));
    expect(owner).toMatchObject({ name: ASHA.name, role: 'owner' });
    expect(await till.ask('auth:count')).toBe(2);
  });

  it('is restored when that happened just before it is set up here', async () => {
    const { id } = await createBusiness(till, 'Perera Café', 'restaurant');
    await till.ask('account:connect', { shopId: id });
    // Saved after connecting, when there was nothing to restore, so `setup:owner` has to discover
    // it.
    saveSnapshot(server.db, id, snapshot);
    const entry = { ownerPin: '9999', taxRate: 5, seedDemo: true };
    // The business turns out to exist already, so the PIN, tax rate and demo products typed here
    // must not replace what was restored. `isPinKept` reports that the old PIN still applies.
    expect(await till.ask('setup:owner', entry)).toMatchObject({ ok: true, isPinKept: true });
    expect(await till.ask('setup:hasCatalogue')).toBe(false);
    expect(await till.ask('auth:loginPin', { pin: '9999', branchId: 'primary' })).toMatchObject({
      ok: false,
    });
    expect(await signIn(till, OWNER_PIN, undefined, 'primary')).toBeTruthy();
  });

  it('takes what changed elsewhere before its first round, and sends nothing back', async () => {
    await till.ask('account:connect', { shopId });
    // Two records now differ from the snapshot: Sam's account, switched off, and branch b2,
    // renamed from Kandy to Galle.
    const users = snapshot.users.map((user) => ({
      ...user,
      active: user.role === 'owner' ? 1 : 0,
    }));
    const branches = [{ id: 'b2', name: 'Galle', created_at: 5 }];
    // Writes to the server directly, as if another till had sent the changes after the snapshot
    // was made.
    exchangeStaff(server.db, shopId, { users, branches });
    const owner = await signIn(till, OWNER_PIN, undefined, 'primary');
    // Restored rows must not count as changes made here; sending them would put the older snapshot
    // back over the newer data.
    expect(await till.ask('catalog:syncNow', null, owner)).toEqual({
      ok: true,
      sent: 0,
      received: 2,
    });
    expect(await till.ask('auth:loginPin', { pin: '2222', branchId: 'primary' })).toMatchObject({
      ok: false,
    });
    expect(getStaff(server.db, shopId)).toMatchObject({ users, branches });
  });

  // Each fault is a function because `snapshot` is filled by `beforeEach`, long after this table
  // is built.
  it.each<[string, () => object]>([
    [
      'The staff backup contains an invalid profile.',
      () => ({ users: snapshot.users.map((row) => ({ ...row, pin_hash: 'a'.repeat(127) })) }),
    ],
    [
      'Existing owner profile could not be restored.',
      () => ({ users: snapshot.users.map((row) => ({ ...row, active: 0 })) }),
    ],
    ['Invalid profile photo in backup.', () => ({ media: [{ name: '../sam.png', data: '' }] })],
    ['Invalid branch in backup.', () => ({ branches: [{ id: 'b3', name: ' ' }] })],
    ['Shop restore identity did not match this account.', () => ({ ownerAccountId: 'ben' })],
  ])('restores nothing from an invalid snapshot: %s', async (message, fault) => {
    // Replaces one part of a valid snapshot, so that the expected message can be due to that part
    // alone.
    saveSnapshot(server.db, shopId, { ...snapshot, ...fault() });
    expect(await errorOf(till.invoke('account:connect', { shopId }))).toBe(message);
    // No account and just the one branch: the restore must not stop halfway and leave some of the
    // snapshot behind.
    expect(await till.ask('auth:count')).toBe(0);
    expect(await till.ask('auth:branches')).toHaveLength(1);
    // The failure must not mark the business as set up, or this second connect would skip the
    // restore.
    saveSnapshot(server.db, shopId, snapshot);
    await till.ask('account:connect', { shopId });
    expect(await till.ask('auth:count')).toBe(2);
  });
});
