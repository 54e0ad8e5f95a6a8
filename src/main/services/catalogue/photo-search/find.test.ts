// The online photo search, with the two services replaced by an HTTP function.
import sharp from 'sharp';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openShop } from '../../../../../test/shop';
import { startTill, type TestTill } from '../../../../../test/till';
import { findProductPhoto, findProductPhotos } from './find';
import type { Http } from './sources';

const HOST = 'https://upload.wikimedia.org';

let till: TestTill;
let token: string;
let red: Uint8Array<ArrayBuffer>;

beforeAll(async () => {
  till = await startTill();
  token = (await openShop(till)).manager;
  const create = { width: 320, height: 160, channels: 3, background: '#f00' } as const;
  red = new Uint8Array(await sharp({ create }).png().toBuffer());
});
afterAll(() => till.stop());

interface Hit {
  title: string;
  url?: string;
  licence?: string;
}

const picture = (body: BodyInit, type = 'image/png') =>
  new Response(body, { headers: { 'content-type': type } });

/** Every search returns `hits`, or fails when they are null. */
function internet(hits: Hit[] | null) {
  const requests: { url: URL; init: RequestInit }[] = [];
  const pages = hits?.map(({ title, url, licence = 'CC BY-SA 4.0' }, index) => {
    const extmetadata = { LicenseShortName: { value: licence }, Artist: { value: '<a>Ana</a>' } };
    const info = {
      thumburl: url ?? `${HOST}/${index}`,
      descriptionurl: 'https://page',
      extmetadata,
    };
    return { title: `File:${title}`, index: index + 1, imageinfo: [info] };
  });
  const http: Http = async (address, init) => {
    const url = new URL(address);
    requests.push({ url, init });
    if (url.pathname === '/w/api.php') {
      return Response.json({ query: { pages: { ...pages } } }, { status: hits ? 200 : 503 });
    }
    if (url.pathname.startsWith('/api/v2/product/')) {
      const image_front_url = 'https://images.openfoodfacts.org/front.jpg';
      return Response.json({ status: 1, product: { product_name: 'Cola', image_front_url } });
    }
    if (url.pathname === '/html') return picture(red, 'text/html');
    if (url.pathname === '/broken') return picture('not a picture');
    if (url.pathname === '/huge') return picture(Buffer.concat([red, Buffer.alloc(9_000_000)]));
    return picture(red);
  };
  const searches = () => requests.flatMap(({ url }) => url.searchParams.get('gsrsearch') ?? []);
  return { http, requests, searches };
}

it('stores the best photo padded on white, with its credit, after one download', async () => {
  const { http, requests, searches } = internet([
    { title: 'Green apples.jpg' },
    { title: 'Green apples on white background.png' },
  ]);
  const photo = await findProductPhoto({ name: ' Green Apples ', category: 'Fruit' }, http);
  expect(searches()).toEqual(['Green Apples Fruit white background', 'Green Apples']);
  expect(requests.slice(2)).toMatchObject([{ init: { redirect: 'error' } }]);
  const path = photo?.path ?? '';
  expect(await till.ask('catalog:photoCredit', { path }, token)).toMatchObject({
    title: 'Green apples on white background.png',
    artist: 'Ana',
    licence: 'CC BY-SA 4.0',
  });
  expect(await till.ask('catalog:photoCredit', { path: 'other.jpg' }, token)).toBeNull();

  const { data, info } = await sharp(path).raw().toBuffer({ resolveWithObject: true });
  const isWhite = (y: number) => (data[(y * 640 + 320) * 3 + 1] ?? 0) > 200;
  expect([info.width, info.height]).toEqual([640, 640]);
  expect([150, 170, 470, 490].map(isWhite)).toEqual([true, false, false, true]);
});

it('skips unsuitable and unusable results, and never contacts another host', async () => {
  const { http, requests } = internet([
    { title: 'Cola bottle.jpg' },
    { title: 'Cola can logo.png' },
    { title: 'Cola can.svg' },
    { title: 'Cola can 1.jpg', licence: 'GFDL' },
    { title: 'Cola can 2.jpg', url: 'http://upload.wikimedia.org/plain' },
    { title: 'Cola can 3.jpg', url: `${HOST}.example.test/other` },
    { title: 'Cola can 4.jpg', url: `${HOST}/html` },
    { title: 'Cola can 5.jpg', url: `${HOST}/broken` },
    { title: 'Cola can 6.jpg', url: `${HOST}/huge` },
    { title: 'Fizzy-Cola can.jpg' },
  ]);
  const photos = await findProductPhotos({ name: 'Cola Can 330ml', barcode: '1234567' }, http);
  expect(photos.map(({ credit }) => credit.title)).toEqual(['Fizzy-Cola can.jpg']);
  expect(new Set(requests.map(({ url }) => url.origin))).toEqual(
    new Set(['https://commons.wikimedia.org', HOST]),
  );
});

it('accepts only the exact strength of a medicine', async () => {
  const { http, searches } = internet([
    { title: 'Paracetamol tablets 250mg.jpg' },
    { title: 'Paracetamol 500mg tablets.jpg' },
  ]);
  const photos = await findProductPhotos({ name: 'Paracetamol tablets 500 mg' }, http);
  expect(photos.map(({ credit }) => credit.title)).toEqual(['Paracetamol 500mg tablets.jpg']);
  expect(searches()).toHaveLength(2);
});

it('fails only when every search failed and the barcode gave no photo', async () => {
  const { http } = internet(null);
  const photo = await findProductPhoto({ name: 'Cola', barcode: '5449000054227' }, http);
  expect(photo?.credit.artist).toBe('Open Food Facts contributors');
  await expect(findProductPhoto({ name: 'Cola' }, http)).rejects.toThrow('provider is unavailable');
  await expect(findProductPhoto({ name: 'C' }, http)).rejects.toThrow('Enter the product name');
  expect(await findProductPhoto({ name: 'Cola' }, internet([]).http)).toBeNull();
});
