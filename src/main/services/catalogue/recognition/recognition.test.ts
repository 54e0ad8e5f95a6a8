import { existsSync } from 'node:fs';
import { setImmediate as nextTurn } from 'node:timers/promises';
import type { SampleInput } from '@shared/routes/vision';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { openShop, type ShopTokens } from '../../../../../test/shop';
import { startTill, type TestTill } from '../../../../../test/till';
import { sql } from '../../../database/sql';
import { closeDb, getDb } from '../../../database/store';
import { fromBlob, toBlob } from './vectors';

let till: TestTill;
let shop: ShopTokens;

beforeAll(async () => {
  till = await startTill();
  shop = await openShop(till);
});
afterAll(() => till.stop());

beforeEach(async () => {
  getDb().exec('DELETE FROM products; DELETE FROM audit_log');
  for (const product of [
    { id: 'apple', name: 'Green apple', imagePath: 'apple.jpg' },
    { id: 'pear', name: 'Green pear', sku: 'FRUIT-77' },
    { id: 'tea', name: 'Jasmine tea', barcode: '4006381333931' },
  ]) {
    await till.ask('catalog:saveProduct', { ...product, price: 2 }, shop.manager);
  }
});

/** A descriptor, not of unit length, that scores `score` against `scoring(1)`. */
const scoring = (score: number, length = 560) => [
  ...Array<number>(length - 2).fill(0),
  7 * Math.sqrt(1 - score ** 2),
  7 * score,
];
const teach = (productId: string, score: number, length?: number) =>
  till.ask('vision:teach', { productId, vector: scoring(score, length) }, shop.manager);
const match = (threshold?: number, vector = scoring(1)) =>
  till.ask('vision:match', { vector, threshold }, shop.cashier);
const candidateNames = async () => (await match()).candidates.map((one) => one.productName);
const labels = async () =>
  (await till.ask('vision:vectors', null, shop.manager)).map(({ label }) => label);

it.each([
  { apple: 0.9, pear: 0.88, threshold: undefined, found: null, ambiguous: true },
  { apple: 0.9, pear: 0.86, threshold: undefined, found: 'apple', ambiguous: false },
  { apple: 0.81, pear: 0.2, threshold: undefined, found: null, ambiguous: false },
  { apple: 0.85, pear: -0.2, threshold: 0.86, found: null, ambiguous: false },
])('applies the threshold and the margin: %j', async ({ apple, pear, threshold, ...expected }) => {
  await teach('pear', pear);
  await teach('apple', apple);
  const result = await match(threshold);
  expect({ found: result.product?.id ?? null, ambiguous: result.ambiguous }).toEqual(expected);
  expect(result.matched).toBe(expected.found !== null);
  expect(result.confidence).toBeCloseTo(apple, 5);
  expect(result.candidates.map(({ productId }) => productId)).toEqual(['apple', 'pear']);
});

it("offers five products at most, each by its best sample of the frame's length", async () => {
  expect(await match(undefined, [0])).toMatchObject({ confidence: 0, candidates: [] });
  await teach('tea', 1, 17);
  await teach('apple', 0.94);
  const best = await teach('apple', 0.95);
  await teach('apple', 0.7);
  for (const score of [0.3, 0.1, 0.5, 0.2, 0.4]) {
    const product = { id: `p${score}`, name: `${score}`, price: 1 };
    await teach((await till.ask('catalog:saveProduct', product, shop.manager)).id, score);
  }
  expect(await candidateNames()).toEqual(['Green apple', '0.5', '0.4', '0.3', '0.2']);
  expect((await match()).candidates[0]).toMatchObject({ vectorId: best.id, sourceImage: null });
  expect((await match(undefined, scoring(1, 17))).product?.id).toBe('tea');

  await till.ask('settings:set', { visionThreshold: 0.96 }, shop.manager);
  expect(await match()).toMatchObject({ matched: false, threshold: 0.96 });
  await till.ask('settings:set', { visionThreshold: 0.82 }, shop.manager);
});

it.each([
  ["UPDATE products SET name = 'Bramley' WHERE id = 'apple'", ['Bramley']],
  ["UPDATE products SET active = 0 WHERE id = 'apple'", []],
  ["UPDATE products SET material = 1 WHERE id = 'apple'", []],
  ["UPDATE products SET branch_id = 'harbour' WHERE id = 'apple'", []],
  ["DELETE FROM products WHERE id = 'apple'", []],
  ["UPDATE product_vectors SET product_id = 'pear'", ['Green pear']],
])('notices a direct write, as sync makes them: %s', async (change, names) => {
  closeDb();
  await teach('apple', 1);
  expect(await candidateNames()).toEqual(['Green apple']);
  getDb().exec(change);
  expect(await candidateNames()).toEqual(names);
});

it('lets other requests run during a large match, and sees what they change', async () => {
  await teach('apple', 0.5);
  getDb().exec(`
    WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 600)
    INSERT INTO products (id, sku, name, price, created_at, updated_at)
      SELECT 'p' || i, 'p' || i, 'Bulk', 1, 0, 0 FROM n;
    INSERT INTO product_vectors (id, product_id, vector, dims, created_at)
      SELECT p.id, p.id, v.vector, v.dims, 0 FROM products p, product_vectors v WHERE p.name = 'Bulk'`);
  const finished: string[] = [];
  const matching = () => match().finally(() => finished.push('match'));

  const whileReading = [matching(), matching()];
  await nextTurn();
  await teach('tea', 1);
  finished.push('teach');
  for (const { product } of await Promise.all(whileReading)) expect(product?.id).toBe('tea');

  await Promise.all([nextTurn().then(() => finished.push('other')), matching()]);
  expect(finished).toEqual(['teach', 'match', 'match', 'other', 'match']);
});

it("removes a sample's picture with its last sample, and no picture that is used otherwise", async () => {
  const store = (prefix: string) =>
    till.ask('media:save', { prefix, data: 'data:image/png;base64,aGk=' }, shop.manager);
  const teachFrom = (sourceImage: string) =>
    till.ask('vision:teach', { productId: 'pear', vector: scoring(1), sourceImage }, shop.manager);
  const [file, capture] = [await store('vision-pear'), await store('pear')];
  const [photo, logo] = [await store('pear'), await store('logo')];
  sql("UPDATE products SET image_path = ? WHERE id = 'pear'").run(photo);
  const paths = [file, capture, photo, logo];
  for (const path of paths) await teachFrom(path);

  await till.ask('vision:deleteVector', { id: (await teachFrom(file)).id }, shop.manager);
  expect(paths.filter(existsSync)).toEqual(paths);
  await till.ask('vision:forget', { productId: 'pear' }, shop.manager);
  expect(paths.filter(existsSync)).toEqual([photo, logo]);
});

it.each<[Partial<SampleInput>, string]>([
  [{ vector: scoring(1, 15) }, 'did not produce a usable descriptor'],
  [{ vector: Array(16).fill(0) }, 'empty image descriptor'],
  [{ vector: [...scoring(1), Number.NaN] }, 'empty image descriptor'],
  [{ productId: 'gone' }, 'Product not found.'],
])('refuses to teach a bad sample (%#)', async (change, message) => {
  const sample = { productId: 'apple', vector: scoring(1), ...change };
  await expect(till.ask('vision:teach', sample, shop.manager)).rejects.toThrow(message);
  expect(await labels()).toEqual([]);
});

it("replaces a photo's three samples all at once, and leaves those taught by hand", async () => {
  const pending = () => till.ask('vision:pendingPhotos', null, shop.cashier);
  const photo = { productId: 'apple', sourceImage: 'apple.jpg' };
  const good = [scoring(1), scoring(0.9)];
  const prepare = (vectors: number[][], sourceImage = photo.sourceImage) =>
    till.ask('vision:cataloguePhoto', { ...photo, sourceImage, vectors }, shop.cashier);

  await till.ask('vision:teach', { ...photo, vector: scoring(1), label: 'Mine' }, shop.manager);
  expect(await pending()).toEqual([photo]);
  await prepare([...good, scoring(0.8)]);
  await prepare([...good, scoring(0.8)]);
  expect(await pending()).toEqual([]);

  await expect(prepare(good)).rejects.toThrow('Invalid catalogue photo descriptors.');
  await expect(prepare([...good, scoring(1, 559)])).rejects.toThrow('Invalid catalogue');
  await expect(prepare([...good, Array(560).fill(0)])).rejects.toThrow('empty image descriptor');
  await expect(prepare([...good, scoring(1)], 'old.jpg')).rejects.toThrow('photo has changed');
  expect(await labels()).toEqual([...[3, 2, 1].map((n) => `Auto catalogue photo ${n}`), 'Mine']);

  sql("UPDATE products SET image_path = 'new.jpg' WHERE id = 'apple'").run();
  expect(await pending()).toEqual([{ ...photo, sourceImage: 'new.jpg' }]);
});

it('counts coverage, where an archived product hides no untaught one, and audits deletions', async () => {
  const stats = () => till.ask('vision:stats', null, shop.cashier);
  await teach('apple', 1);
  const sample = await teach('apple', 0.5);
  await teach('tea', 1);
  await till.ask('catalog:deleteProduct', { id: 'tea' }, shop.manager);
  expect(await stats()).toEqual({
    taughtProducts: 2,
    totalVectors: 3,
    untaughtProducts: 1,
    needsMoreSamples: [{ productId: 'apple', name: 'Green apple', samples: 2 }],
  });

  await till.ask('vision:deleteVector', { id: sample.id }, shop.manager);
  await till.ask('vision:forget', { productId: 'tea' }, shop.manager);
  expect(await stats()).toMatchObject({ taughtProducts: 1, totalVectors: 1 });
  expect(await till.ask('vision:vectors', { productId: 'tea' }, shop.manager)).toEqual([]);
  expect(
    sql("SELECT action FROM audit_log WHERE action LIKE 'vision.%' ORDER BY rowid").pluck().all(),
  ).toEqual([
    ...Array(3).fill('vision.taught'),
    'vision.vector_deleted',
    'vision.product_forgotten',
  ]);
});

it.each([
  ['GREEN\n*PEAR*, 1kg', ['pear', 'apple']],
  ['fruit', ['pear']],
  ['4006381333931', ['tea']],
  ['40063813', []],
  ['a te % __ %%%', []],
  ['one two six ten red big old new tea', []],
  // The hidden product behind manually entered prices.
  ['Price 2.50', []],
])('finds products by the label %j', async (text, ids) => {
  await till.ask('catalog:customItem', null, shop.cashier);
  const found = await till.ask('vision:matchText', { text }, shop.cashier);
  expect(found.map(({ id }) => id)).toEqual(ids);
});

it('stores little-endian floats, and reads them from any offset', () => {
  const blob = toBlob(Float64Array.of(1, -0.5));
  expect(blob.toString('hex')).toBe('0000803f000000bf');
  expect([...fromBlob(Buffer.concat([Buffer.of(9), blob]).subarray(1))]).toEqual([1, -0.5]);
});
