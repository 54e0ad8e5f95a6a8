import type { ProductInput } from '@shared/routes/catalog';
import type { OfferInput } from '@shared/routes/offers';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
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

it.each<[string, Partial<OfferInput>, number[]]>([
  ['a fixed price, giving the leftover cent to the larger remainder', {}, [0.86, 1.14]],
  ['a percentage', { kind: 'discount', pricing: 'percent', value: 10 }, [0.3, 0.4]],
  ['an amount off, capped at the price of the goods', { pricing: 'amount', value: 9 }, [3, 4]],
])('spreads the discount of %s', async (_name, rest, discounts) => {
  const { id } = await save(rest);
  expect(await lines(id)).toMatchObject({
    data: discounts.map((discount) => ({ notes: 'Offer: Lunch', discount })),
  });
});

it('names on the bill what a piece of jewellery in an offer is made of', async () => {
  const add = (input: Partial<ProductInput>) =>
    till.ask('catalog:saveProduct', { name: 'Ring', price: 50, ...input }, shop.manager);
  await add({ name: 'Rate · 22K', material: true, jewel: { rateOf: '22K' } });
  const jewel = { purity: '22K', gross: 4, makingPer: 'gram', huid: 'AB12CD' } as const;
  const { id: productId } = await add({ price: 0, jewel });
  const { id } = await save({ items: [{ productId, qty: 1 }], pricing: 'percent', value: 10 });
  const notes = 'Offer: Lunch · 22K · Net 4.000 g @ 50.00/g · HUID AB12CD';
  expect(await lines(id)).toMatchObject({ data: [{ notes, unitPrice: 200, discount: 20 }] });
});

it('discounts the free items of a buy-and-get offer in full', async () => {
  const { id } = await save({ kind: 'buyget', freeItems: [{ productId: bread, qty: 3 }] });
  expect(await lines(id)).toMatchObject({
    data: [
      { name: 'Soup', qty: 1, unitPrice: 3, discount: 0 },
      { name: 'Bread', qty: 2, discount: 0 },
      { name: 'Bread', qty: 3, unitPrice: 2, discount: 6, notes: 'Free · Lunch' },
    ],
  });
});

it('rejects inactive, future and overpriced offers, and hides expired ones', async () => {
  const live = await save();
  const off = await save({ active: false });
  const later = await save({ startsAt: Date.now() + DAY / 2 });
  const overpriced = await save({ value: 7.01 });
  for (const [id, error] of [
    [off.id, 'This offer is unavailable.'],
    [later.id, 'This offer is unavailable.'],
    [overpriced.id, 'Offer price exceeds current product prices. Ask a manager to update it.'],
  ] as const) {
    expect(await lines(id)).toEqual({ ok: false, error });
  }
  expect(await till.ask('offers:list', null, shop.cashier)).toEqual([live, off, later, overpriced]);
  await till.ask('offers:delete', { id: off.id }, shop.manager);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * DAY });
  const next = await save();
  expect(await till.ask('offers:list', null, shop.cashier)).toEqual([next]);
  // The clock was ahead.
  vi.useRealTimers();
  expect(await till.ask('offers:list', null, shop.cashier)).toEqual([
    live,
    later,
    overpriced,
    next,
  ]);
});

it('rejects a 201st offer but still allows editing an existing one', async () => {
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

  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * DAY });
  const next = await save();
  expect(readStored('sale.offers')).toEqual([next]);
});

it('rejects invalid offers', async () => {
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
