// Syncing the shop's logo and the owner's photo through the vendor server.

import { once } from 'node:events';
import { readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { basename, join } from 'node:path';
import type { OwnerShop } from '@shared/routes/account';
import { afterEach, beforeEach, expect, it, onTestFinished } from 'vitest';
import { ASHA, holdResponse, openBusiness, startOnlineTill } from '../../../../test/online';
import type { TestTill } from '../../../../test/till';
import type { VendorServer } from '../../../../tools/vendor-server';
import { getLogo, saveFile } from '../../../../tools/vendor-server/services/pictures';
import { mediaDir } from '../../database/store';
import { stopSync } from '../sync/service';
import { followOwnerPhoto } from './owner-photo';
import { PENDING, PHOTO_VERSION, readVersion } from './picture-versions';
import { adoptServerLogo } from './shop-logo';

let server: VendorServer;
let till: TestTill;
let token: string;
let shop: OwnerShop;

beforeEach(async () => {
  ({ server, till } = await startOnlineTill());
  // These tests play the pulse's part themselves.
  stopSync();
  await till.ask('account:signup', ASHA);
  ({ token, shop } = await openBusiness(till, 'Perera Stores'));
});
// The till stops before the server, so it is never left running against a server that has already
// closed.
afterEach(async () => {
  await till.stop();
  await server.stop();
});

/**
 * The content is plain text even under an image name. That is enough here, because the uploads
 * below accept `logo-1.png` and reject `notes.txt` by name, not by their bytes.
 */
function save(name: string, content: string): string {
  const path = join(mediaDir(), name);
  writeFileSync(path, content);
  return path;
}

const setLogo = (path: string | null) => till.ask('settings:shopLogo', { path }, token);
const logo = async (): Promise<string | null> => (await till.ask('settings:get')).logoPath;

/** The logo as the pulse would report it. */
const reported = () => getLogo(server.db, shop.id);
/**
 * Needs a logo on the server: without one, `reported()?.path` is undefined and the address would
 * end in the word "undefined".
 */
const onServer = async (): Promise<string> => (await fetch(server.url + reported()?.path)).text();

it("shares the logo, and shows it among the owner's businesses", async () => {
  const path = save('logo-1.png', 'first');
  expect(await setLogo(path)).toMatchObject({ shared: true, settings: { logoPath: path } });
  expect(await onServer()).toBe('first');
  const [listed] = (await till.ask('account:businesses')).shops;
  // The list shows a separate copy under its own name, not the file at `path`, so its content is
  // compared as well.
  expect(basename(listed?.logo ?? '')).toMatch(/^shop-logo-[0-9a-f]{32}\.png$/);
  expect(readFileSync(listed?.logo ?? '', 'utf8')).toBe('first');

  expect(await setLogo(null)).toMatchObject({ shared: true, settings: { logoPath: null } });
  // A removed logo is still reported, with an empty path. `adoptServerLogo` relies on this: an
  // empty path clears the logo, while a null report never does.
  expect(reported()?.path).toBe('');
});

// The second size is one byte over 10 × 1024 × 1024 = 10,485,760, and its `.png` name is
// acceptable, so only the size can cause that rejection.
it.each([
  ['notes.txt', 10, 'Choose a PNG, JPG or WebP image.'],
  ['huge.png', 10 * 1024 * 1024 + 1, 'Choose an image up to 10 MB.'],
])('rejects %s as a logo and keeps the old one', async (name, size, error) => {
  const old = save('logo-1.png', 'first');
  await setLogo(old);
  const path = save(name, 'x'.repeat(size));
  // `setShopLogo` reads the picture before it saves the setting, so a rejected file leaves the old
  // path in place.
  expect(await till.invoke('settings:shopLogo', { path }, token)).toEqual({ ok: false, error });
  expect(await logo()).toBe(old);
});

it('retries a failed logo upload, then applies changes from other tills', async () => {
  // A 503 without a reason makes `requireSuccess` name the HTTP status. The logo is saved on the
  // till all the same, and its version stays `PENDING`.
  server.intercept = () => ({ status: 503 });
  expect(await setLogo(save('logo-2.png', 'second'))).toMatchObject({
    shared: false,
    error: 'The server answered with HTTP 503.',
  });
  server.intercept = null;
  // Because the version is `PENDING`, this report only triggers the upload of `logo-2.png`;
  // `/uploads/older.png` is never fetched and need not exist.
  await adoptServerLogo({ path: '/uploads/older.png', updatedAt: 5 }, server.url);
  expect(await onServer()).toBe('second');

  saveFile(server.db, '/uploads/other.webp', { mime: 'image/webp', bytes: Buffer.from('third') });
  // The retry stored a number as the version. Versions are compared for equality only, so 6 is
  // applied because it differs, not because it is higher.
  await adoptServerLogo({ path: '/uploads/other.webp', updatedAt: 6 }, server.url);
  expect(readFileSync((await logo()) ?? '', 'utf8')).toBe('third');
  // With a version already stored, a null report changes nothing; only the empty path below
  // removes the logo.
  await adoptServerLogo(null, server.url);
  expect(await logo()).not.toBeNull();
  await adoptServerLogo({ path: '', updatedAt: 7 }, server.url);
  expect(await logo()).toBeNull();
});

it('does not follow a redirect away from the server', async () => {
  const router = createServer((_, response) => {
    response.setHeader('Content-Type', 'image/png').end('the router’s own page');
  });
  onTestFinished(() => void router.close());
  await once(router.listen(0, '127.0.0.1'), 'listening');
  // Port 0 lets the system pick a free port, so the address is known only once the server is
  // listening.
  const inside = `http://127.0.0.1:${(router.address() as AddressInfo).port}/`;
  const redirecting = createServer((_, response) => {
    response.writeHead(302, { Location: inside }).end();
  });
  onTestFinished(() => void redirecting.close());
  await once(redirecting.listen(0, '127.0.0.1'), 'listening');
  const origin = `http://127.0.0.1:${(redirecting.address() as AddressInfo).port}`;

  // The redirecting server is passed as the vendor server. No version is stored yet, so the report
  // leads straight to a download, whose failure comes before any setting is written.
  const adopting = adoptServerLogo({ path: '/uploads/logo.png', updatedAt: 5 }, origin);
  await expect(adopting).rejects.toThrow('The image is not available.');
  expect(await logo()).toBeNull();
});

it("keeps a logo that is still being uploaded when the pulse reports another till's", async () => {
  saveFile(server.db, '/uploads/other.webp', { mime: 'image/webp', bytes: Buffer.from('other') });
  const { reached, release } = holdResponse(server, '/v1/shop/logo');
  const path = save('logo-1.png', 'mine');
  const upload = setLogo(path);
  // From here the version is `PENDING` and the upload has no answer yet, which is the moment a
  // pulse must not replace the logo.
  await reached;
  // Lets the second upload, which `adoptServerLogo` starts for the pending logo, get a normal
  // answer while the first is still held.
  server.intercept = null;
  await adoptServerLogo({ path: '/uploads/other.webp', updatedAt: 6 }, server.url);
  release();
  await upload;
  expect(await logo()).toBe(path);
  expect(await onServer()).toBe('mine');
});

it("uploads, downloads and removes the owner's photo", async () => {
  const photo = async (): Promise<string | null> =>
    (await till.ask('auth:me', null, token))?.photo ?? null;
  const path = save('me.png', 'smile');
  // The upload outlasts the `me:photo` request, so its end is seen by polling until a number
  // replaces `PENDING`.
  const uploaded = () => expect.poll(() => readVersion(PHOTO_VERSION)).toBeTypeOf('number');
  await till.ask('me:photo', { photo: path }, token);
  expect(readVersion(PHOTO_VERSION)).toBe(PENDING);
  await uploaded();
  // A request without a photo changes nothing, here or on the server.
  await till.ask('me:photo', null, token);
  await uploaded();
  expect(server.db.all('SELECT data FROM owner_photos')).toEqual([{ data: btoa('smile') }]);

  // Changes the row directly, as if another till had uploaded a photo. Version 9 differs from the
  // stored one, so `followOwnerPhoto` downloads it.
  server.db.run(
    `UPDATE owner_photos SET mime = 'image/jpeg', data = ?, updated_at = 9`,
    btoa('frown'),
  );
  await followOwnerPhoto({ updatedAt: 9 });
  expect(readFileSync((await photo()) ?? '', 'utf8')).toBe('frown');
  // Unlike for the logo, a null report removes the photo once a version is stored. Without a
  // version, the local photo would be uploaded instead.
  await followOwnerPhoto(null);
  expect(await photo()).toBeNull();
});
