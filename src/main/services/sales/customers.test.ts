/*
 * Checks how members are created, matched, searched and listed, by sending requests to a running
 * till as a cashier. The tests share one till and its database, so members created by one are
 * still there in the next. The first test expects the full list to hold exactly its own four
 * members, so it has to run before the others add theirs.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openShop } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { sql } from '../../database/sql';

let till: TestTill;
let cashier: string;

beforeAll(async () => {
  till = await startTill();
  ({ cashier } = await openShop(till));
});
afterAll(() => till.stop());

const create = (name: string, phone?: string, email?: string) =>
  till.ask('customers:create', { name, phone, email }, cashier);

it('finds members by part of a name or phone number and does not create duplicates', async () => {
  // This number starts with Joanne's digits but must not count as a duplicate of hers.
  const anna = await create('ANNA', '+44 20 7946 0958 17');
  const joanne = await create(' Joanne ', '+44 20-7946 0958', 'JO@Shop.Example');
  expect(joanne).toMatchObject({ name: 'Joanne', email: 'jo@shop.example', tier: 'standard' });
  // The digits are the same once the punctuation is gone, so Joanne's record comes back and the
  // new name and address are ignored.
  expect(await create('Somebody', '(4420) 7946.0958', 'else@shop.example')).toEqual(joanne);
  // Short numbers are not checked for duplicates.
  const yan = await create('Yan 46 09', '12345');
  const zed = await create('Zed_', '12345');
  // The list below still shows the tier Zed was created with, so the stored tier is not what it
  // reports.
  sql('UPDATE customers SET total_spend = 9, tier = ? WHERE id = ?').run('platinum', zed.id);

  const find = async (query: string) =>
    (await till.ask('customers:search', { query }, cashier)).map(({ name }) => name);
  expect(await find('ann')).toEqual(['ANNA', 'Joanne']);
  // Matches the digits 4609 inside two phone numbers, and the text as written in Yan's name.
  expect(await find('46 09')).toEqual(['ANNA', 'Joanne', 'Yan 46 09']);
  // The underscore must be taken literally. As a LIKE wildcard it would match everyone.
  expect(await find('_')).toEqual(['Zed_']);
  // The biggest spender comes first, and the rest follow by name.
  expect(await till.ask('customers:list', null, cashier)).toEqual([
    { ...zed, totalSpend: 9 },
    anna,
    joanne,
    yan,
  ]);
});

it('adds or corrects the address of a member who is signed up again, but not by somebody else', async () => {
  const member = await create('Bo Li', '0771111111');
  // Same number but another name: the member comes back without the new address.
  expect(await create('Mei Li', '0771111111', 'mei@shop.example')).toEqual(member);
  // The first address fills the gap and the second replaces it. "bo-li" still counts as the same
  // name.
  for (const email of ['ob@shop.example', 'bo@shop.example']) {
    const complete = { ...member, email };
    expect(await create('bo-li', '077 111 1111', email)).toEqual(complete);
    expect(await till.ask('customers:search', { query: 'Bo' }, cashier)).toEqual([complete]);
  }
});

// SQLite's own LIKE ignores case for A to Z only.
it('finds a member whatever the case of letters beyond A to Z', async () => {
  await create('Özgür');
  const found = await till.ask('customers:search', { query: 'öZG' }, cashier);
  expect(found).toMatchObject([{ name: 'Özgür' }]);
});

it.each([
  [{ name: ' J ' }, 'A member needs a name.'],
  [{ name: 'Jo', email: 'jo@shop' }, 'That email address does not look right.'],
])('rejects %o', async (input, error) => {
  expect(await till.invoke('customers:create', input, cashier)).toEqual({ ok: false, error });
});
