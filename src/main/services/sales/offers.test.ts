import type { OfferInput } from '@shared/routes/offers';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { openShop, type ShopTokens } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { readStored, writeStored } from '../core/settings';

const DAY = 86_400_000;

let till: TestTill;
let shop: ShopTokens;
let soup: string;
let bread: string;

beforeAll(async () => {
  till = await startTill();
  shop = await openShop(till);
  const add = async (name: string, price: number) =>
    (await till.ask('catalog:saveProduct', { name, price }, shop.manager)).id;
  soup = await add('Soup', 3);
  bread = await add('Bread', 2);
});
afterAll(() => till.stop());
afterEach(() => {
  vi.useRealTimers();
  writeStored('sale.offers', []);
});

const offer = (rest: Partial<OfferInput> = {}): OfferInput => ({
  name: ' Lunch ',
  kind: 'combo',
  items: [
    { productId: soup, qty: 1 },
    { productId: bread, qty: 2 },
  ],
  startsAt: Date.now() - DAY,
  endsAt: Date.now() + DAY,
  pricing: 'price',
  value: 5,
  active: true,
  ...rest,
});
const save = (rest?: Partial<OfferInput>) => till.ask('offers:save', offer(rest), shop.manager);
const lines = (id: string) => till.invoke('offers:lines', { id }, shop.cashier);

test.each<[string, Partial<OfferInput>, number[]]>([
  ['a set price, the cent left over to the larger fraction', {}, [0.86, 1.14]],
  ['a percentage', { kind: 'discount', pricing: 'percent', value: 10 }, [0.3, 0.4]],
  ['no more off than the goods cost', { pricing: 'amount', value: 9 }, [3, 4]],
])('%s', async (_name, rest, discounts) => {
  const { id } = await save(rest);
  expect(await lines(id)).toMatchObject({
    data: discounts.map((discount) => ({ notes: 'Offer: Lunch', discount })),
  });
});

test('what an offer gives away costs nothing', async () => {
  const { id } = await save({ kind: 'buyget', freeItems: [{ productId: bread, qty: 3 }] });
  expect(await lines(id)).toMatchObject({
    data: [
      { name: 'Soup', qty: 1, unitPrice: 3, discount: 0 },
      { name: 'Bread', qty: 2, discount: 0 },
      { name: 'Bread', qty: 3, unitPrice: 2, discount: 6, notes: 'Free · Lunch' },
    ],
  });
});

test('an offer lives from its start to its end, and only while it can be kept', async () => {
  const live = await save();
  const off = await save({ active: false });
  const later = await save({ startsAt: Date.now() + DAY / 2 });
  const dear = await save({ value: 7.01 });
  for (const [id, error] of [
    [off.id, 'This offer is unavailable.'],
    [later.id, 'This offer is unavailable.'],
    [dear.id, 'Offer price exceeds current product prices. Ask a manager to update it.'],
  ] as const) {
    expect(await lines(id)).toEqual({ ok: false, error });
  }
  expect(await till.ask('offers:list', null, shop.cashier)).toEqual([live, off, later, dear]);
  await till.ask('offers:delete', { id: off.id }, shop.manager);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * DAY });
  const next = await save();
  expect(await till.ask('offers:list', null, shop.cashier)).toEqual([next]);
  expect(readStored('sale.offers')).toEqual([next]);
});

test('a shop has 200 offers at most, and can still change one of them', async () => {
  const first = await save();
  writeStored(
    'sale.offers',
    Array.from({ length: 200 }, (_, index) => ({ ...first, id: index ? `o${index}` : first.id })),
  );
  expect(await till.invoke('offers:save', offer(), shop.manager)).toEqual({
    ok: false,
    error: 'This shop already has 200 offers.',
  });
  expect(await save({ id: first.id, name: 'Dinner' })).toMatchObject({ name: 'Dinner' });
});

test('an offer that makes no sense is refused', async () => {
  const twice = [1, 2].map((qty) => ({ productId: soup, qty }));
  for (const [rest, error] of [
    [{ name: 'x'.repeat(81) }, 'Enter an offer name of up to 80 characters.'],
    [{ kind: 'gift' as never }, 'Choose a valid offer type.'],
    [{ endsAt: Date.now() }, 'Choose a valid start date and future expiry date.'],
    [{ pricing: 'percent', value: 101 }, 'Enter a valid offer price or discount.'],
    [{ items: twice }, 'Select between 1 and 100 distinct products.'],
    [{ kind: 'buyget', freeItems: [] }, 'Select the free products and quantities.'],
    [{ items: [{ productId: soup, qty: 0 }] }, 'Enter a valid quantity for every product.'],
    [{ items: [{ productId: 'gone', qty: 1 }] }, 'One of the selected products is unavailable.'],
  ] satisfies [Partial<OfferInput>, string][]) {
    const reply = await till.invoke('offers:save', offer(rest), shop.manager);
    expect(reply).toEqual({ ok: false, error });
  }
});
