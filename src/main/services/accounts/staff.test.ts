/*
 * Checks the rules for creating, changing, deactivating and deleting staff accounts by sending
 * requests as people of different rank. Each test starts with four accounts, an owner, an
 * administrator, a manager and a cashier, whose tokens and user records are stored under the same
 * keys. A request therefore names who acts and who is changed by those keys. Most refusals are
 * compared by their exact text, because staff read it. Now and then a test writes to the database
 * directly to reach a state that the requests themselves would not allow.
 */
import type { BusinessType } from '@shared/business';
import type { StaffInput, StaffPatch, User } from '@shared/routes/staff';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openShop, PINS, type ShopTokens, signIn } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { sql } from '../../database/sql';
import { loginVerifiedOwner, provisionOwner } from './override';

const LAST_ADMIN = 'You cannot deactivate the last administrator.';
const ONLY_ADMINS = 'Only an administrator can create another administrator.';
const TOO_LOW = /Your role is too low/;
let till: TestTill;
/**
 * The owner is added to the three tokens that openShop returns.
 */
let tokens: ShopTokens & { owner: string };
let people: Record<keyof typeof tokens, User>;

beforeEach(async () => {
  till = await startTill();
  const shop = await openShop(till);
  // The owner comes from an online account and has no usable PIN, so it is signed in directly
  // instead of through a PIN request.
  const owner = loginVerifiedOwner(provisionOwner({ id: 'o1', name: 'Ora', email: 'o@shop.test' }));
  // Stops the setup with the real reason, and lets the compiler accept owner.session below.
  if (!owner.ok) throw new Error(owner.error);
  tokens = { ...shop, owner: owner.session.token };
  const who = async (token: string) => (await till.ask('auth:me', null, token)) as User;
  people = {
    owner: owner.session.user,
    admin: await who(shop.admin),
    manager: await who(shop.manager),
    cashier: await who(shop.cashier),
  };
});

afterEach(() => till.stop());

type Who = keyof typeof tokens;
/**
 * The defaults make a valid cashier, so a test gives only what it is about. The PIN is always 4444
 * unless replaced, so a second account in the same test needs another one.
 */
const create = (by: Who, input: Partial<StaffInput> = {}) =>
  till.invoke('staff:create', { name: 'Kit', role: 'cashier', pin: '4444', ...input }, tokens[by]);
const update = (by: Who, target: Who, patch: StaffPatch) =>
  till.invoke('staff:update', { id: people[target].id, patch }, tokens[by]);
/**
 * A string must match the whole message, a pattern only part of it.
 */
const refusal = (error: string | RegExp) => ({
  ok: false,
  error: typeof error === 'string' ? error : expect.stringMatching(error),
});

it('creates an account and returns it without its credentials', async () => {
  // The spaces around the name are there to be trimmed; the reply must hold "Kit".
  const input = { name: ' Kit ', email: 'kit@shop.test', password: 'pw', hourlyRate: 12.5 };
  const reply = await create('manager', input);
  // toEqual fails on any extra field that has a value, so the email, the PIN or the password would
  // be noticed if the reply carried them.
  expect(reply).toEqual({
    ok: true,
    data: {
      id: expect.any(String),
      name: 'Kit',
      role: 'cashier',
      photo: null,
      shift: null,
      hourlyRate: 12.5,
      branch: null,
      active: 1,
      createdAt: expect.any(Number),
      lastLoginAt: null,
      ordersToday: 0,
    },
  });
});

it('lists names as people sort them', async () => {
  await create('admin', { name: 'Émile', pin: '4444' });
  await create('admin', { name: 'amal', pin: '4445' });
  const staff = await till.ask('auth:users', {});
  // Sorting by character code would put "amal" after "Sam" and "Émile" last of all. Here neither
  // case nor accent moves a name out of its place.
  expect(staff.map(({ name }) => name)).toEqual(['amal', 'Émile', 'Mira', 'Noor', 'Ora', 'Sam']);
});

it('requires an unused PIN of 4 to 8 digits, a valid role and a valid branch', async () => {
  const badPin = 'PIN must be 4 to 8 digits.';
  // Each input is paired with the expected error, or null where it must be accepted. The PINs
  // cover both ends of the range: 3 and 9 digits fail, 4 and 8 pass, and leading zeros are
  // allowed.
  const cases: [Partial<StaffInput>, string | null][] = [
    [{ pin: '123' }, badPin],
    [{ pin: '123456789' }, badPin],
    [{ pin: '12a4' }, badPin],
    [
      { pin: PINS.cashier },
      'That PIN is already in use by another staff member. Choose a different one.',
    ],
    [{ role: 'boss' as never }, 'Choose a valid staff role.'],
    [{ branch: 'Nowhere' }, 'Choose a valid branch.'],
    [{ pin: '0000' }, null],
    [{ pin: '12345678', branch: 'Main Branch' }, null],
  ];
  for (const [input, error] of cases) {
    const before = await till.ask('auth:count');
    expect(await create('admin', input)).toMatchObject(error ? refusal(error) : { ok: true });
    // A refused input must leave no account behind, so the count grows by one only on success.
    expect(await till.ask('auth:count')).toBe(before + (error ? 0 : 1));
  }
  await till.ask('staff:deactivate', { id: people.cashier.id }, tokens.admin);
  // Only active accounts keep a PIN in use, so the deactivated cashier's can be given out again.
  expect(await create('admin', { pin: PINS.cashier }), 'free again').toMatchObject({ ok: true });
});

it('allows each restricted role only in its business types', async () => {
  const limited = ['waitress', 'chef', 'room_service', 'doctor', 'nurse'] as const;
  const allowed: Partial<Record<BusinessType, string[]>> = {};
  // Every attempt takes a new PIN, 5000 to 5019 for four business types with five roles each, so a
  // PIN already in use can't be the cause of a refusal.
  let pin = 5000;
  for (const businessType of ['retail', 'restaurant', 'hotel', 'clinic'] as const) {
    await till.ask('setup:switchMode', { businessType }, tokens.admin);
    allowed[businessType] = [];
    for (const role of limited) {
      const { ok } = await create('admin', { role, pin: String(pin++) });
      if (ok) allowed[businessType].push(role);
    }
  }
  // The lists are exact: a role that is wrongly allowed fails the test just like one that is
  // missing.
  expect(allowed).toEqual({
    retail: [],
    restaurant: ['waitress', 'chef'],
    hotel: ['waitress', 'chef', 'room_service'],
    clinic: ['doctor', 'nurse'],
  });
});

it("refuses to give a role, or change an account, above the actor's own rank", async () => {
  // The administrator role has its own message; any other role above the actor gets the general
  // one.
  expect(await create('manager', { role: 'admin' })).toEqual(refusal(ONLY_ADMINS));
  expect(await create('manager', { role: 'owner' })).toEqual(refusal(TOO_LOW));
  expect(await create('admin', { role: 'owner' })).toEqual(refusal(TOO_LOW));
  expect(await update('manager', 'cashier', { role: 'admin' })).toEqual(refusal(ONLY_ADMINS));
  // The rule also holds for one's own account, so nobody can promote themselves.
  expect(await update('manager', 'manager', { role: 'owner' })).toEqual(refusal(TOO_LOW));
  // The patch contains no role, so it is the rank of the target account that is refused here.
  expect(await update('manager', 'admin', { pin: '7777' })).toEqual(refusal(TOO_LOW));
  for (const action of ['staff:deactivate', 'staff:delete'] as const) {
    const reply = await till.invoke(action, { id: people.owner.id }, tokens.admin);
    expect(reply).toEqual(refusal(TOO_LOW));
  }
  // The four accounts from the setup: no refused request created or removed one.
  expect(await till.ask('auth:count')).toBe(4);

  // Equal rank is enough. Only a role above the actor's own is out of reach.
  expect(await create('admin', { role: 'admin' })).toMatchObject({ ok: true });
  expect(await update('owner', 'admin', { name: 'Mira B' })).toMatchObject({ ok: true });
  expect(await update('manager', 'manager', { shift: 'Late' })).toMatchObject({ ok: true });
});

it('refuses to deactivate, demote or delete the last administrator', async () => {
  const LAST = refusal(
    'This is the last administrator. Make somebody else an administrator first.',
  );
  const { id } = people.admin;
  const deactivate = () => till.invoke('staff:deactivate', { id }, tokens.admin);
  // An administrator can't do an owner's work, so the owner stays the last one all the same.
  expect(await update('owner', 'owner', { role: 'admin' })).toEqual(refusal(LAST_ADMIN));

  // With the owner inactive, the administrator is the last one left. Writing the row directly
  // keeps the owner's token working, which the delete below needs.
  sql(`UPDATE users SET active = 0 WHERE role = 'owner'`).run();
  expect(await deactivate()).toEqual(refusal(LAST_ADMIN));
  // Deactivating through a patch must meet the same rule as the separate request.
  expect(await update('admin', 'admin', { active: 0 })).toEqual(refusal(LAST_ADMIN));
  expect(await update('admin', 'admin', { role: 'manager' })).toEqual(refusal(LAST_ADMIN));
  // Deleting has its own wording, unlike deactivating and demoting.
  expect(await till.invoke('staff:delete', { id }, tokens.owner)).toEqual(LAST);

  // A second administrator is enough to let the first one step down.
  await create('admin', { role: 'admin' });
  expect(await update('admin', 'admin', { role: 'manager' })).toMatchObject({ ok: true });
});

it('lets the owner demote, deactivate and delete the only administrator', async () => {
  const { id } = people.admin;
  // Unlike in the test above, the owner is active, so the only administrator can be taken away.
  expect(await update('owner', 'admin', { role: 'manager' })).toMatchObject({ ok: true });
  // Gives the role back, so that the next step deactivates an administrator and not a manager.
  expect(await update('owner', 'admin', { role: 'admin' })).toMatchObject({ ok: true });
  expect(await till.invoke('staff:deactivate', { id }, tokens.owner)).toMatchObject({ ok: true });
  // A deactivated account is refused as if the PIN were wrong, even with the right one.
  await expect(signIn(till, PINS.admin, id)).rejects.toThrow('Incorrect PIN.');
  expect(await till.invoke('staff:delete', { id }, tokens.owner)).toEqual({
    ok: true,
    data: { deleted: true, orders: 0 },
  });
});

it("audits the fields of an update, and ends the user's sessions on a branch change", async () => {
  // StaffPatch doesn't know ageGroup, hence the cast. The undefined email stands for a field that
  // is present but has no value.
  const sent = { name: 'Sam T', ageGroup: '20s', email: undefined } as StaffPatch;
  expect(await update('manager', 'cashier', { ageGroup: '20s' } as StaffPatch)).toMatchObject({
    ok: true,
  });
  const { id } = people.cashier;
  const staff = await till.ask('staff:list', null, tokens.manager);
  expect(staff.find((user) => user.id === id)?.ageGroup).toBe('20s');
  expect(await update('manager', 'cashier', sent)).toMatchObject({ data: { name: 'Sam T' } });
  const log = await till.ask('reports:audit', null, tokens.manager);
  // The entry lists ageGroup although its value was already "20s", so it names the fields sent,
  // not those that changed. The undefined email is left out.
  expect(log.filter((entry) => entry.action === 'staff.updated')).toMatchObject([
    { user_name: 'Noor', entity_id: id, meta: '{"fields":["name","ageGroup"]}' },
  ]);

  // The new name shows under the old token, because the session holds only the user's id and the
  // record is read for each request.
  expect(await till.ask('auth:me', null, tokens.cashier)).toMatchObject({ name: 'Sam T' });
  // A session keeps the branch it was opened with, so a change of branch has to end it.
  await update('manager', 'cashier', { branch: null });
  expect(await till.ask('auth:me', null, tokens.cashier)).toBeNull();
});

it('lets users change their own photo', async () => {
  const photo = 'media://local/sam.webp';
  // The request takes no user id; the token alone decides whose photo changes, and null removes
  // it.
  expect(await till.ask('me:photo', { photo }, tokens.cashier)).toMatchObject({ photo });
  expect(await till.ask('me:photo', { photo: null }, tokens.cashier)).toMatchObject({
    photo: null,
  });
});

it('says why an account that has served a table cannot be deleted', async () => {
  const { id } = people.cashier;
  const table = await till.ask('tables:save', { code: 'T1', name: 'T1', seats: 2 }, tokens.admin);
  // Being named as the server of one seated table is enough to rule out deletion.
  await till.ask('tables:seat', { tableId: table.id, guests: 2, serverId: id }, tokens.admin);
  expect(await till.invoke('staff:delete', { id }, tokens.admin)).toEqual(
    refusal(/Deactivate the account instead/),
  );
});

it("keeps a deleted account's audit entries, and refuses to delete one's own account", async () => {
  const remove = (id: string) => till.invoke('staff:delete', { id }, tokens.admin);
  expect(await remove(people.admin.id)).toEqual(
    refusal('You cannot delete the account you are signed in with.'),
  );
  expect(await remove(people.cashier.id)).toMatchObject({ ok: true });
  // A repeated delete is refused with a clear reason instead of passing silently.
  expect(await remove(people.cashier.id)).toEqual(refusal('That account no longer exists.'));
  expect(await till.ask('auth:me', null, tokens.cashier)).toBeNull();
  const footprint = await till.ask('staff:footprint', { id: people.cashier.id }, tokens.admin);
  // The one entry is the cashier's sign-in from the setup, which outlives the account.
  expect(footprint).toEqual({ orders: 0, audits: 1 });
  const log = await till.ask('reports:audit', { limit: 50 }, tokens.admin);
  // The entry keeps the id of the deleted user, but there is no longer a name to show with it.
  expect(log.find((entry) => entry.user_id === people.cashier.id)).toMatchObject({
    action: 'auth.login',
    user_name: null,
  });
  expect(await till.ask('reports:audit', { limit: 2 }, tokens.admin)).toHaveLength(2);
});

it("creates an account without a session when a manager's PIN authorises it", async () => {
  // The owner starts without a usable PIN, and one is needed to test what it may authorise.
  await update('owner', 'owner', { pin: '8888' });
  const createWithPin = (authPin: string, role: StaffInput['role'], pin: string) =>
    till.ask('staff:createWithPin', { name: 'Kit', role, pin, authPin });
  // The attempts that fail use PIN 4001 wherever the PIN itself is not the point, and the first
  // success uses it again, so none of them may have left an account that holds it.
  expect(await createWithPin('9999', 'cashier', '4001')).toEqual(refusal('PIN not recognised.'));
  expect(await createWithPin(PINS.cashier, 'cashier', '4001')).toEqual(
    refusal('Sam does not have permission to authorise this.'),
  );
  expect(await createWithPin(PINS.manager, 'admin', '4001')).toEqual(refusal(ONLY_ADMINS));
  // An owner may manage administrators when signed in, but the PIN alone is not enough to create
  // one.
  expect(await createWithPin('8888', 'admin', '4001')).toEqual(refusal(ONLY_ADMINS));
  // The administrator's PIN passes the manager check, and then the rank rule refuses the role.
  expect(await createWithPin(PINS.admin, 'owner', '4001')).toEqual(refusal(TOO_LOW));
  // An error thrown while creating the account comes back as a normal refusal.
  expect(await createWithPin(PINS.manager, 'manager', '40')).toEqual(
    refusal('PIN must be 4 to 8 digits.'),
  );
  expect(await createWithPin(PINS.manager, 'manager', '4001')).toMatchObject({
    user: { name: 'Kit' },
  });
  expect(await createWithPin(PINS.admin, 'admin', '4002')).toMatchObject({ ok: true });
  expect(await signIn(till, '4002')).toBeTruthy();
});

it('refuses to change a PIN to that of another active account', async () => {
  const setPin = (pin: string) =>
    till.invoke('staff:update', { id: people.manager.id, patch: { pin } }, tokens.admin);
  expect(await setPin(PINS.cashier)).toMatchObject(refusal(/already in use/));
  // An account's own PIN must not count as taken, or saving it unchanged would fail.
  expect(await setPin(PINS.manager), 'its own').toMatchObject({ ok: true });
});

it('refuses an email address that another active account signs in with', async () => {
  const taken = (name: string) =>
    refusal(`${name} already uses this email address. Enter a different one.`);
  // Stored with a capital letter, so the comparisons that follow have to ignore case.
  expect(await update('admin', 'cashier', { email: 'Sam@shop.test' })).toMatchObject({ ok: true });
  expect(await update('admin', 'cashier', { email: 'sam@shop.test' }), 'its own').toMatchObject({
    ok: true,
  });
  expect(await create('admin', { email: ' SAM@shop.test ' })).toEqual(taken('Sam'));
  expect(await update('admin', 'manager', { email: 'O@shop.test' })).toEqual(taken('Ora'));
  // A blank address means none, so two accounts without one don't clash. The second needs its own
  // PIN only because 4444 is now in use.
  expect(await create('admin', { email: '' })).toMatchObject({ ok: true });
  expect(await create('admin', { email: ' ', pin: '4445' })).toMatchObject({ ok: true });

  // Two tills can add the same address while they are apart.
  sql('UPDATE users SET email = ? WHERE id = ?').run('sam@shop.test', people.manager.id);
  // The address is sent again unchanged along with the new shift. The edit must pass although Sam
  // has the same address, or neither account could be saved any more.
  const edited = { email: 'sam@shop.test', shift: 'Late' };
  expect(await update('admin', 'manager', edited)).toMatchObject({ data: { shift: 'Late' } });
  await till.ask('staff:deactivate', { id: people.manager.id }, tokens.admin);
  await till.ask('staff:deactivate', { id: people.cashier.id }, tokens.admin);
  // Both accounts that held the address are now inactive, which frees it, and the cashier's PIN
  // with it.
  const returning = { email: 'sam@shop.test', pin: PINS.cashier };
  expect(await create('admin', returning), 'free again').toMatchObject({ ok: true });
});
