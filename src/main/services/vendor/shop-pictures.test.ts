// The shop's logo and the owner's photo, between this till, the vendor server and the other tills.
import { readFileSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { ASHA, openBusiness, startOnlineTill } from '../../../../test/online';
import type { TestTill } from '../../../../test/till';
import type { VendorServer } from '../../../../tools/vendor-server/index.mjs';
import { mediaDir } from '../../database/store';
import { followOwnerPhoto, pushOwnerPhoto } from './owner-photo';
import { adoptServerLogo } from './shop-logo';

let server: VendorServer;
let till: TestTill;
let token: string;

beforeEach(async () => {
  ({ server, till } = await startOnlineTill());
  await till.ask('account:signup', ASHA);
  ({ token } = await openBusiness(till, 'Perera Stores'));
});
afterEach(async () => {
  await till.stop();
  await server.stop();
});

function save(name: string, content: string): string {
  const path = join(mediaDir(), name);
  writeFileSync(path, content);
  return path;
}

const setLogo = (path: string | null) => till.ask('settings:shopLogo', { path }, token);
const logo = async (): Promise<string | null> => (await till.ask('settings:get')).logoPath;

/** What the status pulse would report now. */
const reported = () => server.data.shops[0]?.logo ?? null;
const onServer = (): string =>
  Buffer.from(server.data.files[reported()?.path ?? '']?.data ?? '', 'base64').toString();

it("shares the logo, and shows it among the owner's businesses", async () => {
  const path = save('logo-1.png', 'first');
  expect(await setLogo(path)).toMatchObject({ shared: true, settings: { logoPath: path } });
  expect(onServer()).toBe('first');
  const [shop] = (await till.ask('account:businesses')).shops;
  expect(basename(shop?.logo ?? '')).toMatch(/^shop-logo-[0-9a-f]{32}\.png$/);
  expect(readFileSync(shop?.logo ?? '', 'utf8')).toBe('first');

  expect(await setLogo(null)).toMatchObject({ shared: true, settings: { logoPath: null } });
  expect(reported()?.path).toBe('');
});

it.each([
  ['notes.txt', 10, 'Choose a PNG, JPG or WebP image.'],
  ['huge.png', 10 * 1024 * 1024 + 1, 'Choose an image up to 10 MB.'],
])('refuses %s as a logo and keeps the old one', async (name, size, error) => {
  const old = save('logo-1.png', 'first');
  await setLogo(old);
  const path = save(name, 'x'.repeat(size));
  expect(await till.invoke('settings:shopLogo', { path }, token)).toEqual({ ok: false, error });
  expect(await logo()).toBe(old);
});

it('shares a logo at the next check-in that the server missed, then follows the other tills', async () => {
  server.intercept = () => ({ status: 503 });
  expect(await setLogo(save('logo-2.png', 'second'))).toMatchObject({
    shared: false,
    error: 'The server answered with HTTP 503.',
  });
  server.intercept = null;
  await adoptServerLogo({ path: '/uploads/older.png', updatedAt: 5 }, server.url);
  expect(onServer()).toBe('second');

  server.data.files['/uploads/other.webp'] = {
    mime: 'image/webp',
    data: Buffer.from('third').toString('base64'),
  };
  await adoptServerLogo({ path: '/uploads/other.webp', updatedAt: 6 }, server.url);
  expect(readFileSync((await logo()) ?? '', 'utf8')).toBe('third');
  await adoptServerLogo(null, server.url);
  expect(await logo()).not.toBeNull();
  await adoptServerLogo({ path: '', updatedAt: 7 }, server.url);
  expect(await logo()).toBeNull();
});

it("keeps the owner's photo in step", async () => {
  const photo = async (): Promise<string | null> =>
    (await till.ask('auth:me', null, token))?.photo ?? null;
  const path = save('me.png', 'smile');
  await till.ask('me:photo', { photo: path }, token);
  await pushOwnerPhoto(path);
  const owner = server.data.owners[0];
  expect(Buffer.from(owner?.photo?.data ?? '', 'base64').toString()).toBe('smile');

  const frown = { mime: 'image/jpeg', data: Buffer.from('frown').toString('base64'), updatedAt: 9 };
  if (owner) owner.photo = frown;
  await followOwnerPhoto(frown);
  expect(readFileSync((await photo()) ?? '', 'utf8')).toBe('frown');
  await followOwnerPhoto(null);
  expect(await photo()).toBeNull();
});
