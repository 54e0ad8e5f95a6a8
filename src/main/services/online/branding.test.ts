// Sign-in pictures: download, offline cache and clean-up.
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { startOnlineTill } from '../../../../test/online';
import type { TestTill } from '../../../../test/till';
import type { VendorServer } from '../../../../tools/vendor-server';
import { setBranding } from '../../../../tools/vendor-server/services/branding';
import { saveFile } from '../../../../tools/vendor-server/services/pictures';

/**
 * Asks a till for its sign-in media while the test changes what the server publishes. The
 * published files hold short words instead of real images, so a test can tell them apart by
 * reading them. Each request may download, rewrite the cache and delete old files, so the order of
 * requests within a test matters.
 */
let server: VendorServer;
let till: TestTill;

const publish = (path: string, content: string, mime = 'image/png'): void =>
  saveFile(server.db, path, { mime, bytes: Buffer.from(content) });

beforeEach(async () => {
  ({ server, till } = await startOnlineTill());
  publish('/uploads/sea.png', 'sea');
  publish('/img/hill.webp', 'hill');
  // A later setBranding call replaces these settings as a whole, which the tests below rely on.
  setBranding(server.db, { loginImages: ['/uploads/sea.png', '/img/hill.webp'] });
});
afterEach(async () => {
  await till.stop();
  await server.stop();
});

it('never shows the same login picture twice in a row, and serves the cached one offline', async () => {
  const shown: string[] = [];
  for (let turn = 0; turn < 6; turn++) {
    const { loginImage } = await till.ask('auth:branding');
    shown.push(readFileSync(loginImage, 'utf8'));
  }
  // With two pictures and no repeats, they must alternate, so six turns show both.
  expect(new Set(shown).size).toBe(2);
  // slice(1) shifts the list by one, so index 0 compares the second picture with the first.
  expect(shown.slice(1).every((name, index) => name !== shown[index])).toBe(true);

  const last = await till.ask('auth:branding');
  await server.stop();
  expect(await till.ask('auth:branding')).toEqual(last);
  // Without its picture the cached login result is unusable, so the connection error comes
  // through.
  rmSync(last.loginImage);
  expect(await till.invoke('auth:branding')).toMatchObject({
    error: 'Could not reach the Pelluvo server. Check the internet connection and try again.',
  });
});

it('downloads the video and deletes files the server no longer lists', async () => {
  // The path has no extension, so the .mp4 expected below comes from the till's own naming.
  publish('/uploads/waves', 'waves', 'video/mp4');
  setBranding(server.db, {
    loginImage: '/uploads/sea.png',
    loginVideoEnabled: true,
    loginVideo: '/uploads/waves',
  });
  const before = await till.ask('auth:branding');
  expect(before).toMatchObject({
    loginVideoEnabled: true,
    loginVideo: expect.stringMatching(/\.mp4$/),
  });
  // The video stays listed but is no longer enabled. It is therefore missing from the result, yet
  // its file is kept.
  setBranding(server.db, { loginImage: '/img/hill.webp', loginVideo: '/uploads/waves' });
  const after = await till.ask('auth:branding');
  expect(after).not.toHaveProperty('loginVideo');
  expect(
    [before.loginImage, before.loginVideo, after.loginImage].map((path) => existsSync(path ?? '')),
  ).toEqual([false, true, true]);
});

it.each([
  ['Invalid login media URL.', 'https://elsewhere.test/uploads/a.png'],
  ['Invalid login media URL.', '/uploads/../secret/a.png'],
  ['Invalid login media URL.', undefined],
  ['Login media unavailable.', '/uploads/page.png'],
  ['Login media too large.', '/uploads/huge.png'],
])('rejects a login picture: %s %s', async (error, loginImage) => {
  publish('/uploads/page.png', '<html>', 'text/html');
  // One byte more than 10 MiB.
  publish('/uploads/huge.png', 'x'.repeat(10 * 1024 * 1024 + 1));
  setBranding(server.db, { loginImage });
  // No earlier request has filled the cache, so the error is not hidden by a cached result.
  expect(await till.invoke('auth:branding')).toEqual({ ok: false, error });
});

it('omits a business picture that fails to download', async () => {
  // Nothing was published at gone.png, so that download fails. Keys outside BUSINESS_KEYS are not
  // looked up.
  setBranding(server.db, {
    businessImages: {
      background: '/uploads/sea.png',
      hotel: '/uploads/gone.png',
      unknown: '/img/x',
    },
    branchImage: '/img/hill.webp',
  });
  const media = await till.ask('auth:branding', { scope: 'selection' });
  expect(Object.keys(media.businessImages)).toEqual(['background']);
  expect(readFileSync(media.branchImage ?? '', 'utf8')).toBe('hill');
});
