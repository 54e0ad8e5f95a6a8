import { randomBytes } from 'node:crypto';
import { existsSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { IMAGE_MAX_BYTES } from '@shared/pictures';
import sharp from 'sharp';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { openShop, type ShopTokens } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { sql } from '../../database/sql';
import { selectShopData } from '../../database/store';
import { logoDataUri } from '../documents/embedded';

let till: TestTill;
let shop: ShopTokens;
let photos: string;

beforeAll(async () => {
  till = await startTill();
  shop = await openShop(till);
  photos = mkdtempSync(join(tmpdir(), 'photos-'));
});
afterAll(() => till.stop());

/** Noise doesn't compress, so this picture always exceeds the stored-size limit. */
async function photo(name: string, channels: 3 | 4): Promise<string> {
  const [width, height] = [900, 700];
  const noise = Buffer.from(
    Uint32Array.from({ length: width * height }, (_, at) => (at * 2654435761) >>> 0).buffer,
  ).subarray(0, width * height * channels);
  const path = join(photos, name);
  await sharp(noise, { raw: { width, height, channels } }).toFile(path);
  return path;
}

it('shrinks a large picture and stores a small one unchanged', async () => {
  const save = (data: string) => till.ask('media:save', { prefix: '../x', data }, shop.cashier);
  for (const [source, format] of [
    [await photo('opaque.png', 3), 'jpeg'],
    [await photo('clear.png', 4), 'png'],
  ] as const) {
    const stored = readFileSync(await save(source));
    expect(stored.length).toBeLessThanOrEqual(IMAGE_MAX_BYTES);
    expect((await sharp(stored).metadata()).format).toBe(format);
  }
  const small = Buffer.from('as it came');
  const path = await save(`data:image/BMP;base64,${small.toString('base64')}`);
  expect(path).toMatch(/[\\/]media[\\/]x-\d+\.bmp$/);
  expect(readFileSync(path)).toEqual(small);
});

it.each([
  ['data:text/plain;base64,aGk=', 'Unsupported image data.'],
  ['/nowhere/photo.png', 'Image file not found.'],
  [
    `data:image/png;base64,${Buffer.alloc(10 * 1024 * 1024 + 1).toString('base64')}`,
    'That picture is larger than 10 MB. Choose a smaller picture.',
  ],
  [
    `data:image/png;base64,${Buffer.alloc(IMAGE_MAX_BYTES + 1).toString('base64')}`,
    'That picture could not be read. Choose a JPEG, PNG or WebP image.',
  ],
])('rejects an invalid picture without storing a file (%#)', async (data, error) => {
  const stored = readdirSync(join(till.userData, 'media')).length;
  const reply = await till.invoke('media:save', { prefix: 'x', data }, shop.cashier);
  expect(reply).toEqual({ ok: false, error });
  expect(readdirSync(join(till.userData, 'media'))).toHaveLength(stored);
});

it('reports a photo that was cut short as unreadable', async () => {
  const path = join(photos, 'cut.png');
  const noise = await sharp(randomBytes(600 * 600 * 3), {
    raw: { width: 600, height: 600, channels: 3 },
  })
    .png()
    .toBuffer();
  writeFileSync(path, noise.subarray(0, 2 * IMAGE_MAX_BYTES));
  expect(await till.invoke('media:save', { prefix: 'x', data: path }, shop.cashier)).toEqual({
    ok: false,
    error: 'That picture could not be read. Choose a JPEG, PNG or WebP image.',
  });
});

it('never hands the window a file that is no picture', async () => {
  const file = join(photos, 'secret.bmp');
  writeFileSync(file, 'the master key');
  const unreadable = 'That picture could not be read.';
  const save = { prefix: 'x', data: file, originalName: 'x.png' };
  await expect(till.ask('media:save', save, shop.cashier)).rejects.toThrow(unreadable);
  await expect(till.ask('catalog:imageThumbnail', { file }, shop.manager)).rejects.toThrow(
    unreadable,
  );
  expect(logoDataUri(file)).toBeNull();
});

it('keeps every picture of several that are saved in the same millisecond', async () => {
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now());
  const contents = ['one', 'two', 'three'];
  const paths = await Promise.all(
    contents.map((text) =>
      till.ask(
        'media:save',
        { prefix: 'x', data: `data:image/png;base64,${btoa(text)}` },
        shop.cashier,
      ),
    ),
  ).finally(() => clock.mockRestore());
  expect(paths.map((path) => readFileSync(path, 'utf8'))).toEqual(contents);
});

it('matches photos to products by file name and replaces the old picture', async () => {
  const products = new Map<string, string>();
  for (const [name, sku] of [
    ['Red apple', 'SKU-00042'],
    ['Coca Cola', 'COLA'],
    ['Orange juice 1l', 'JUICE'],
    ['රතු පරිප්පු 1kg', 'DHAL'],
    ['සීනි 1kg', 'SUGAR'],
    ['Café', 'CAFE'],
  ] as const) {
    const product = await till.ask(
      'catalog:saveProduct',
      { name, sku, price: 1, barcode: sku === 'COLA' ? '5449' : null },
      shop.manager,
    );
    products.set(name, product.id);
  }
  const files = [
    'sku-00042.jpg',
    '5449.png',
    'Red_Apple (2).jpg',
    'coca cola 500ml.png',
    'fresh orange juice.png',
    'IMG.jpg',
    'සීනි 1kg.jpg',
    'Cafe\u0301.jpg',
  ];
  const matches = await till.ask('catalog:matchImages', { files }, shop.manager);
  expect(matches.map(({ productName, score, reason }) => [productName, score, reason])).toEqual([
    ['Red apple', 1, 'SKU match'],
    ['Coca Cola', 1, 'Barcode match'],
    ['Red apple', 0.98, 'Exact name'],
    ['Coca Cola', 0.85, 'Name prefix'],
    ['Orange juice 1l', 0.53, '2 words in common'],
    [null, 0, 'No product matched this filename'],
    ['සීනි 1kg', 0.98, 'Exact name'],
    ['Café', 0.98, 'Exact name'],
  ]);

  // More products than are compared by name, and this one comes last.
  sql(
    `WITH RECURSIVE n(i) AS (VALUES (1) UNION ALL SELECT i + 1 FROM n WHERE i < 5001)
     INSERT INTO products (id, sku, name, price, created_at, updated_at)
     SELECT 'p' || i, 'B' || printf('%05d', i), 'Z' || printf('%05d', i), 1, 0, 0 FROM n`,
  ).run();
  const [last] = await till.ask('catalog:matchImages', { files: ['b05001.jpg'] }, shop.manager);
  expect(last).toMatchObject({ productId: 'p5001', reason: 'SKU match' });

  const productId = products.get('Red apple') as string;
  const file = join(photos, 'apple.png');
  writeFileSync(file, 'GIF89a apple');
  const apply = () =>
    till.ask(
      'catalog:applyImages',
      {
        pairs: [
          { file, productId },
          { file, productId: null },
          { file, productId: 'gone' },
        ],
      },
      shop.manager,
    );
  const picture = async () =>
    (await till.ask('catalog:product', { id: productId }, shop.cashier))?.imagePath as string;
  expect(await apply()).toEqual({
    applied: 1,
    skipped: 1,
    errors: [{ file, message: 'That product no longer exists.' }],
  });
  const first = await picture();
  await apply();
  expect(existsSync(first)).toBe(false);
  expect(readFileSync(await picture(), 'utf8')).toBe('GIF89a apple');
});

it('writes nothing to a business that is opened while photos are being attached', async () => {
  const { id } = await till.ask('catalog:saveProduct', { name: 'Pear', price: 1 }, shop.manager);
  const file = join(photos, 'pear.png');
  writeFileSync(file, 'GIF89a pear');
  const pairs = [{ file, productId: id }];
  const applying = till.ask('catalog:applyImages', { pairs }, shop.manager);
  await selectShopData('other', 'https://vendor.test', 'owner');
  expect(await applying).toMatchObject({ applied: 0, errors: [{ file }] });
  expect(sql('SELECT action FROM audit_log').all()).toEqual([]);
});
