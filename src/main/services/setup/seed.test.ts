/*
 * Checks seeding from the outside, by sending requests to a till that is started anew for each
 * test and stopped afterwards. A test first calls `open`, which creates the shop and fills the
 * shared `tokens`; the other helpers read `tokens` when called and can't run before it. It then
 * seeds and reads products, groups and floor back to compare them with the samples. `till.ask`
 * gives the plain answer, while `till.invoke` gives the `ok`, `data` and `error` reply, which the
 * tests of refused requests need.
 */
import type { BusinessType } from '@shared/business';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openShop, type ShopTokens } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';

let till: TestTill;
let tokens: ShopTokens;

beforeEach(async () => {
  till = await startTill();
});
afterEach(() => till.stop());

const open = async (businessType: BusinessType) => {
  tokens = await openShop(till, { businessType });
};
const seed = (businessType: BusinessType) => till.ask('setup:seed', { businessType }, tokens.admin);
/**
 * The counts below include materials, such as a print shop's paper and ink and the jewellery rate
 * rows, so the request asks for them too.
 */
const products = async () =>
  (await till.ask('catalog:products', { materials: 'all' }, tokens.admin)).items;
/**
 * `expect.fail` throws, so callers get a product and never `undefined`, and a misspelt name is
 * reported by name.
 */
const product = async (name: string) =>
  (await products()).find((item) => item.name === name) ?? expect.fail(`No "${name}"`);
const floor = () => till.ask('tables:list', null, tokens.admin);

// Type, categories, products, then tracked products, modifier groups and the first and last space.
it.each<[BusinessType, number, number, { tracked: number; groups: number; spaces: string[] }]>([
  ['restaurant', 3, 42, { tracked: 15, groups: 5, spaces: ['B01', 'T04'] }],
  ['retail', 4, 20, { tracked: 20, groups: 0, spaces: [] }],
  ['pharmacy', 6, 22, { tracked: 22, groups: 0, spaces: [] }],
  ['hotel', 3, 9, { tracked: 0, groups: 0, spaces: ['101', '306'] }],
  ['hardware', 5, 27, { tracked: 27, groups: 0, spaces: [] }],
  ['studio', 4, 20, { tracked: 10, groups: 3, spaces: ['ST01', 'MU02'] }],
  ['carwash', 4, 21, { tracked: 5, groups: 3, spaces: ['W01', 'Q04'] }],
  ['printing', 3, 14, { tracked: 6, groups: 0, spaces: [] }],
  ['jewellery', 3, 6, { tracked: 6, groups: 0, spaces: [] }],
  ['clinic', 3, 13, { tracked: 8, groups: 0, spaces: [] }],
])('seeds the catalogue and floor of a new %s', async (type, categories, rows, expected) => {
  await open(type);
  expect(await till.ask('setup:hasCatalogue')).toBe(false);
  // The reply counts catalogue items. Jewellery answers 6 here although the shop ends up with 10
  // products, because the rate rows aren't counted.
  expect(await seed(type)).toEqual({ categories, products: rows });
  expect(await till.ask('setup:hasCatalogue')).toBe(true);

  const groups = await till.ask('catalog:modifierGroups', null, tokens.cashier);
  const spaces = (await floor()).map(({ code }) => code);
  // An empty floor must give `[]`; without the length check it would give two `undefined` entries.
  expect({
    tracked: (await products()).filter(({ trackStock }) => trackStock).length,
    groups: groups.length,
    spaces: spaces.length ? [spaces[0], spaces.at(-1)] : [],
  }).toEqual(expected);
});

it('seeds drinks with modifiers and no stock tracking, and snacks with stock', async () => {
  await open('restaurant');
  await seed('restaurant');
  const groups = await till.ask('catalog:modifierGroups', null, tokens.cashier);
  // The last pair is "Temperature": not required, but with an explicit minimum of 1. The others
  // derive their minimum from `required`.
  expect(groups.map(({ minSelect, required }) => [minSelect, required])).toEqual([
    [1, 1],
    [1, 1],
    [0, 0],
    [0, 0],
    [1, 0],
  ]);
  // The fifteenth item of "Tea". It has no stock of its own, so the fallbacks 999 and 10 apply,
  // and its category is customisable, so it carries every group.
  expect(await product('Lemongrass Tea')).toMatchObject({
    sku: 'TEA-015',
    stockQty: 999,
    lowStock: 10,
    trackStock: 0,
    modifierGroupIds: groups.map(({ id }) => id),
  });
  // Has its own stock figure, which turns tracking on in a business type that otherwise doesn't
  // track.
  expect(await product('Avocado Toast')).toMatchObject({
    sku: 'SNA-001',
    stockQty: 24,
    lowStock: 6,
    trackStock: 1,
    modifierGroupIds: [],
  });
  expect(await floor()).toHaveLength(24);
});

it('seeds print jobs with their paper and ink recipes', async () => {
  await open('printing');
  await seed('printing');
  const paper = await product('A4 paper (75 gsm)');
  const ink = await product('Black ink');
  expect(paper).toMatchObject({ material: 1, stockQty: 2500, recipe: [] });
  // The catalogue names materials by text; the stored recipe must hold their product ids instead.
  expect((await product('A4 print · black & white')).recipe).toEqual([
    { productId: paper.id, qty: 1 },
    { productId: ink.id, qty: 0.5 },
  ]);
});

it('prices sample jewellery from the seeded rates', async () => {
  await open('jewellery');
  await seed('jewellery');
  // Six pieces from the catalogue plus four rate rows.
  expect(await products()).toHaveLength(10);
  expect(await product('Plain gold band')).toMatchObject({
    price: 34306,
    lowStock: 0,
    taxInclusive: 0,
  });
  // Rates are stored as products priced per gram. They belong to no category.
  expect(await product('Rate · Silver 999')).toMatchObject({
    price: 95,
    unit: 'g',
    material: 1,
    trackStock: 0,
    categoryId: null,
  });
});

it('seeds pharmacy shelf locations and untracked clinic procedures', async () => {
  await open('clinic');
  await seed('clinic');
  // This pair can come only from a service: any other untracked item would have 999 in stock, not
  // 50.
  expect(await product('ECG')).toMatchObject({ stockQty: 50, trackStock: 0 });
  // The type comes from the request, not from the shop's settings, so pharmacy samples can be
  // added to a clinic as long as no SKU repeats.
  await seed('pharmacy');
  expect(await product('Throat Lozenges (16)')).toMatchObject({
    shelfRack: 'A',
    shelfRow: '4',
    shelfCol: '1',
    unit: 'each',
  });
});

it('rejects a second seeding and rolls it back', async () => {
  await open('restaurant');
  await seed('restaurant');
  // Groups and categories are compared as well as products, because the second run writes some of
  // them before the first product fails on its SKU.
  const state = async () => [
    await till.ask('catalog:modifierGroups', null, tokens.admin),
    await till.ask('catalog:categories', null, tokens.admin),
    await products(),
    await floor(),
  ];
  const before = await state();
  expect(await till.invoke('setup:seed', { businessType: 'restaurant' }, tokens.admin)).toEqual({
    ok: false,
    error: 'SKU "COF-001" is already used by another product.',
  });
  expect(await state()).toEqual(before);
});

it('creates a sample floor completely or not at all', async () => {
  await open('restaurant');
  const sample = () => till.invoke('tables:seedSample', null, tokens.manager);
  // Takes a code that the restaurant sample also uses. P01 is created before P02 is refused, so a
  // floor of one space afterwards proves that the earlier inserts were undone.
  await till.ask('tables:save', { code: 'P02' }, tokens.manager);
  expect(await sample()).toEqual({
    ok: false,
    error: 'P02 is already on the board. Choose another number.',
  });
  expect(await floor()).toHaveLength(1);

  await till.ask('settings:set', { businessType: 'hotel' }, tokens.admin);
  // Three kinds of room with six rooms each. Running it again creates 0, because existing rooms
  // are skipped, whereas an existing table code is refused.
  expect(await sample()).toEqual({ ok: true, data: { created: 18 } });
  expect(await sample()).toEqual({ ok: true, data: { created: 0 } });
  // The second room kind goes on floor 2, hence number 201.
  expect((await floor()).find(({ code }) => code === '201')).toMatchObject({
    name: 'Room 201',
    zone: 'Floor 2',
    seats: 2,
    rate: 95,
    extraPersonRate: 20,
    hourlyRate: 12,
    features: { ac: 'ac', bedType: 'Queen' },
  });

  await till.ask('settings:set', { businessType: 'retail' }, tokens.admin);
  // Seeding a retail catalogue creates no spaces, but asking for the sample floor directly does.
  expect(await sample()).toEqual({ ok: true, data: { created: 6 } });
  expect((await floor()).find(({ code }) => code === 'T06')).toMatchObject({
    name: 'Table T06',
    zone: 'Shop floor',
    seats: 1,
  });
});
