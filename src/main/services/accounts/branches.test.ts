/*
 * Covers the life of a branch: naming, signing in, renaming and deleting, and what becomes of the
 * staff, sessions, tickets and expiry dates attached to it. Each test starts with a new till that
 * has the main branch, whose id is `primary`, and a second one, Harbour Road, created by the
 * owner. Sam, the cashier, is the one who gets moved between them. Some rows are written with SQL
 * or `agree`, to bring about states that come from other tills or would take many requests.
 */
import type { Branch } from '@shared/routes/branches';
import type { User } from '@shared/routes/staff';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openShop, PINS, type ShopTokens } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { getDb } from '../../database/store';
import { agree } from './agreed';
import { loginVerifiedOwner, provisionOwner } from './override';

let till: TestTill;
let tokens: ShopTokens;
let owner: string;
let harbour: Branch;

/**
 * Each call opens another session for the same owner, in the given branch. A refused sign-in
 * throws, so that a test stops there and doesn't go on without a token.
 */
const ownerAt = (branchId?: string): string => {
  const user = provisionOwner({ id: 'o1', name: 'Ora', email: 'o@shop.test' });
  const result = loginVerifiedOwner(user, branchId);
  if (!result.ok) throw new Error(result.error);
  return result.session.token;
};

beforeEach(async () => {
  till = await startTill();
  tokens = await openShop(till);
  owner = ownerAt();
  // The stray spaces are deliberate: the name has to be stored as 'Harbour Road', which the first
  // test checks.
  harbour = await till.ask('branches:create', { name: '  Harbour   Road ' }, owner);
});

afterEach(() => till.stop());

const rename = (id: string, name: string) => till.invoke('branches:rename', { id, name }, owner);
const names = async () => (await till.ask('auth:branches')).map(({ name }) => name);
const usersAt = async (branchId?: string) =>
  (await till.ask('auth:users', { branchId })).map(({ name }) => name);
/**
 * Takes the name of a branch, not its id, so after a rename the new name has to be passed. Returns
 * Sam's id for signing in and for looking him up later.
 */
const moveSam = async (branch: string) => {
  const sam = (await till.ask('staff:list', null, tokens.admin)).find((one) => one.name === 'Sam');
  const { id } = sam as User;
  await till.ask('staff:update', { id, patch: { branch } }, tokens.admin);
  return id;
};

it('trims branch names and refuses duplicate, empty or overlong ones', async () => {
  expect(await names()).toEqual(['Main Branch', 'Harbour Road']);
  const create = (name: string) => till.invoke('branches:create', { name }, owner);
  const taken = { error: 'A branch with this name already exists.' };
  const invalid = { error: 'Enter a branch name of up to 160 characters.' };
  // Names are compared without regard to case, and the main branch counts too, although its name
  // is also a setting.
  expect(await create('harbour road')).toMatchObject(taken);
  expect(await create('MAIN branch')).toMatchObject(taken);
  expect(await create('   ')).toMatchObject(invalid);
  // One character over the limit of 160.
  expect(await create('x'.repeat(161))).toMatchObject(invalid);
  expect(await rename(harbour.id, 'main branch')).toMatchObject(taken);
  // A branch doesn't clash with itself, otherwise the case of its name could never be changed.
  expect(await rename(harbour.id, 'HARBOUR ROAD')).toMatchObject({ data: { id: harbour.id } });
  expect(await rename('nowhere', 'Hill')).toMatchObject({ error: 'Choose a valid branch.' });
  // Only the accepted rename has left a trace; none of the refused names was stored.
  expect(await names()).toEqual(['Main Branch', 'HARBOUR ROAD']);
});

it('lets staff sign in only to their own branch, and the owner to any', async () => {
  const id = await moveSam('Harbour Road');
  // The owner appears in both lists, the others only where they work.
  expect(await usersAt('primary')).toEqual(['Mira', 'Noor', 'Ora']);
  expect(await usersAt(harbour.id)).toEqual(['Ora', 'Sam']);
  expect(await usersAt(), 'with two branches one must be named').toEqual([]);

  const pin = (branchId?: string) =>
    till.invoke('auth:loginPin', { pin: PINS.cashier, userId: id, branchId });
  // The PIN is right, but without a branch the answer is the same as for a wrong one, so it
  // doesn't reveal that Sam works elsewhere.
  expect(await pin()).toMatchObject({ data: { error: 'Incorrect PIN.' } });
  expect(await pin('primary')).toMatchObject({ data: { error: 'Incorrect PIN.' } });
  // An unknown branch fails the request itself, while a wrong PIN is a successful request whose
  // data holds the error.
  expect(await pin('nowhere')).toEqual({ ok: false, error: 'Choose a valid branch.' });
  const session = { branchId: harbour.id, branchName: 'Harbour Road' };
  expect(await pin(harbour.id)).toMatchObject({ data: { ok: true, session } });
});

it('keeps staff and sessions with a branch when it is renamed', async () => {
  const id = await moveSam('Harbour Road');
  const login = { pin: PINS.cashier, userId: id, branchId: harbour.id };
  const result = await till.ask('auth:loginPin', login);
  const token = result.ok ? result.session.token : null;
  await rename(harbour.id, 'Hill Street');
  expect(await usersAt(harbour.id)).toContain('Sam');
  // The session was opened under the old name, so its branch name has to be looked up again and
  // not remembered from the sign-in.
  expect(await till.ask('auth:branch', null, token)).toMatchObject({ name: 'Hill Street' });

  await moveSam('Main Branch');
  await rename('primary', 'Old Town');
  expect(await usersAt('primary')).toContain('Sam');
  // The main branch's name is also the `branchName` setting, and a rename has to keep the two the
  // same.
  expect(await till.ask('settings:get')).toMatchObject({ branchName: 'Old Town' });
  // The other tills still know the main branch by its old name.
  const staff = await till.ask('staff:list', null, tokens.admin);
  expect(staff.find((one) => one.id === id)).toMatchObject({ branch: 'primary' });
});

it('renames the main branch from the settings by the same rules', async () => {
  // Sends a phone number along with the name, to show whether a refused name still lets the rest
  // through.
  const set = (branchName: string) =>
    till.invoke('settings:set', { branchName, phone: '1' }, tokens.manager);
  await moveSam('Main Branch');
  expect(await set('harbour road')).toMatchObject({
    error: 'A branch with this name already exists.',
  });
  // The phone is still empty, so one refused setting means that none of them is saved.
  expect(await till.ask('settings:get')).toMatchObject({ branchName: 'Main Branch', phone: '' });
  expect(await set(' Old  Town ')).toMatchObject({ data: { branchName: 'Old Town', phone: '1' } });
  expect(await usersAt('primary')).toContain('Sam');
  // Staff sync brings a branch that another till has opened under the same name.
  getDb().exec(`INSERT INTO branches (id, name, created_at) VALUES ('twin', 'OLD town', 1)`);
  // Saving the name that the branch already has must pass in spite of the twin. Otherwise a
  // settings form that sends all its fields could no longer be saved.
  expect(await set('Old Town')).toMatchObject({ data: { branchName: 'Old Town' } });
  // The setting may be emptied, whereas `branches:create` refuses a blank name.
  expect(await set('')).toMatchObject({ data: { branchName: '' } });
});

it('deletes a branch only when nothing depends on it, and ends its sessions', async () => {
  const remove = (id: string, token = owner) => till.invoke('branches:delete', { id }, token);
  expect(await remove('primary')).toEqual({
    ok: false,
    error: 'The main branch cannot be deleted.',
  });

  const id = await moveSam('Harbour Road');
  const now = Date.now();
  // Sets up one reason against deletion of each kind: Sam works here, two products belong here and
  // one bill is held. Of the two stock rows only p1 has a quantity above zero, which makes
  // `stockItems` 1.
  getDb().exec(`
    INSERT INTO categories (id, name) VALUES ('c', 'Tea');
    INSERT INTO products (id, sku, name, price, category_id, branch_id, created_at, updated_at)
      VALUES ('p1', 'A1', 'Mint', 1, 'c', '${harbour.id}', ${now}, ${now}),
             ('p2', 'A2', 'Sage', 1, 'c', '${harbour.id}', ${now}, ${now});
    INSERT INTO orders (id, order_no, business_type, mode, user_id, status, branch_id, created_at)
      VALUES ('o', '1', 'retail', 'retail', '${id}', 'held', '${harbour.id}', ${now});
    INSERT INTO branch_stock (product_id, branch_id, qty) VALUES ('p1', '${harbour.id}', 3), ('p2', '${harbour.id}', 0);
  `);
  const harbourToken = ownerAt(harbour.id);
  const blockers = [
    'You are signed in to this branch. Sign in to another branch, then delete this one.',
    '1 staff member still works here. Move them to another branch in Staff first.',
    '2 products are sold only here. Move or delete them in Stock first.',
    '1 bill is still open here. Finish or cancel them first.',
  ];
  // Stock is only counted and is not among the blockers; p1 still has its 3 when the deletion goes
  // through further down.
  expect(await till.ask('branches:deleteCheck', { id: harbour.id }, harbourToken)).toEqual({
    blockers,
    stockItems: 1,
  });
  // The deletion makes the same checks again and joins the reasons into one message, so it doesn't
  // rely on `branches:deleteCheck` having been called.
  expect(await remove(harbour.id, harbourToken)).toEqual({ ok: false, error: blockers.join(' ') });

  await till.ask('staff:deactivate', { id }, tokens.admin);
  // Together with Sam's deactivation this clears the blockers without removing a row: inactive
  // staff, inactive products and void bills don't count. The request then comes from the owner's
  // session in the main branch, which settles the remaining one.
  getDb().exec(`UPDATE products SET active = 0; UPDATE orders SET status = 'void';`);
  expect(await remove(harbour.id)).toMatchObject({ ok: true });
  expect(await names()).toEqual(['Main Branch']);
  // Both sessions belong to the same owner, so it is the branch that decides which of them ends.
  expect(await till.ask('auth:me', null, harbourToken)).toBeNull();
  expect(await till.ask('auth:me', null, owner)).not.toBeNull();
  const staff = await till.ask('staff:list', { includeInactive: true }, tokens.admin);
  expect(staff.find((one) => one.id === id)).toMatchObject({ branch: null, active: 0 });
  // The deletion is kept as 'pending' until the server has been told, and no other row for the
  // branch remains.
  expect(getDb().prepare('SELECT entity, id, hash FROM staff_synced').all()).toEqual([
    { entity: 'branch_deleted', id: harbour.id, hash: 'pending' },
  ]);
});

it('hands the tickets of a deleted branch to the main branch', async () => {
  const harbourToken = ownerAt(harbour.id);
  const park = (id: string) =>
    till.ask(
      'orders:save',
      {
        id,
        businessType: 'restaurant',
        mode: 'takeaway',
        status: 'held',
        lines: [{ name: 'Soup', qty: 1, unitPrice: 4 }],
      },
      harbourToken,
    );
  // Counts the held bills, the waiting orders and the kitchen tickets as the owner sees them from
  // the main branch.
  const list = async () => [
    (await till.ask('orders:held', null, owner)).length,
    (await till.ask('orders:list', { waiting: true }, owner)).total,
    (await till.ask('kitchen:list', null, owner)).length,
  ];
  await till.ask('setup:switchMode', { businessType: 'restaurant' }, owner);
  await till.ask('kitchen:send', { orderId: (await park('ticket')).id }, harbourToken);
  await park('api-1');
  // Tickets of a branch that still exists stay out of the main branch's lists.
  expect(await list()).toEqual([0, 0, 0]);
  // Another till deleted the branch before it knew of these tickets.
  agree('branch_deleted', harbour.id, 'sent');
  // Nothing but the deletion mark was written, and `branches:delete` never ran, so the lists have
  // to go by that mark. Both tickets are now held here, one is waiting and one is in the kitchen.
  expect(await list()).toEqual([2, 1, 1]);
});

it('takes the expiry dates of a deleted branch off the products', async () => {
  const save = (name: string, fields: object, token: string) =>
    till.ask('catalog:saveProduct', { name, price: 1, ...fields }, token);
  const harbourToken = ownerAt(harbour.id);
  const stocked = { stockQty: 3, expiryDate: '2020-01-01' };
  const milk = await save('Milk', stocked, harbourToken);
  const eggs = await save('Eggs', stocked, harbourToken);
  // The owner's session is in the main branch, so Eggs gets a second date there, while Milk has
  // one at Harbour Road only.
  const delivery = { productId: eggs.id, delta: 5, reason: 'delivery', expiry: '2090-01-01' };
  await till.ask('stock:adjust', delivery, owner);
  await till.ask('branches:delete', { id: harbour.id }, owner);
  const dates = [milk, eggs].map(async ({ id }) => {
    const product = await till.ask('catalog:product', { id }, owner);
    return product?.expiryDate;
  });
  // With the 2020 dates gone, Milk has no date left and Eggs keeps that of the delivery.
  expect(await Promise.all(dates)).toEqual([null, '2090-01-01']);
});
