import { readdirSync } from 'node:fs';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { ASHA, holdResponse, openBusiness, startOnlineTill } from '../../../../test/online';
import type { TestTill } from '../../../../test/till';
import type { VendorServer } from '../../../../tools/vendor-server';
import { mediaDir } from '../../database/store';
import { saveVendorLink } from '../vendor/link';

let server: VendorServer;
let till: TestTill;
let token: string;

beforeAll(async () => {
  ({ server, till } = await startOnlineTill());
  await till.ask('account:signup', ASHA);
  ({ token } = await openBusiness(till, 'Harbour Café', 'restaurant'));
});
afterAll(async () => {
  await till.stop();
  await server.stop();
});

const select = (id: string | null) => till.ask('sounds:select', { id }, token);
const files = () => readdirSync(mediaDir()).filter((name) => name.startsWith('sound-'));
const storedSound = async () => (await till.ask('settings:get')).notificationSound;

it('keeps one copy of the chosen sound and one preview', async () => {
  expect(await till.ask('sounds:list', null, token)).toContainEqual(
    expect.objectContaining({ id: 'marimba', name: 'Marimba' }),
  );
  for (const id of ['door-chime', 'marimba', 'marimba']) {
    await till.ask('sounds:preview', { id }, token);
    expect(await select(id)).toEqual(await storedSound());
  }
  expect(files()).toEqual(['sound-marimba.mp3', 'sound-preview-marimba.mp3']);
  expect(await select(null)).toBeNull();
  expect(files()).toEqual(['sound-preview-marimba.mp3']);
});

it.each([
  ['../evil', undefined, 'That sound is no longer available. Choose another one.'],
  ['unknown', undefined, 'That sound is no longer in the library.'],
  ['door-chime', { status: 502, body: 'Bad gateway' }, 'The server answered with HTTP 502.'],
  ['door-chime', { body: { data: '' } }, 'That sound could not be downloaded. Try again.'],
])('keeps the current sound when choosing %s fails (%j)', async (id, reply, message) => {
  const chosen = await select('marimba');
  server.intercept = () => reply;
  await expect(select(id)).rejects.toThrow(message);
  server.intercept = null;
  expect(await storedSound()).toEqual(chosen);
  expect(files()).toContain('sound-marimba.mp3');
});

it('writes nothing into a business that was opened during the download', async () => {
  const { reached, release } = holdResponse(server, '/v1/shop/sounds/get');
  const choosing = till.invoke('sounds:select', { id: 'door-chime' }, token);
  await reached;
  ({ token } = await openBusiness(till, 'Second Café', 'restaurant'));
  release();
  expect(await choosing).toMatchObject({ ok: false });
  expect([await storedSound(), files()]).toEqual([undefined, []]);
});

it('asks an unlinked till to connect first', async () => {
  saveVendorLink(server.url, '', null);
  await expect(till.ask('sounds:list', null, token)).rejects.toThrow('Connect this till');
});
