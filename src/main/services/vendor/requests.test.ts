// Shop-key requests, and the fixed server of a packaged build.
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ASHA, openBusiness, startOnlineTill } from '../../../../test/online';
import type { TestTill } from '../../../../test/till';
import type { VendorServer } from '../../../../tools/vendor-server';
import { PELLUVO_SERVER, saveVendorLink } from './link';
import { notifyVendor, relayRequest, serverRequest } from './requests';

const build = vi.hoisted(() => ({ packaged: false }));
vi.mock('../../platform/app', async (original) => ({
  ...(await original<typeof import('../../platform/app')>()),
  isPackaged: () => build.packaged,
}));

let server: VendorServer;
let till: TestTill;

beforeEach(async () => {
  ({ server, till } = await startOnlineTill());
  await till.ask('account:signup', ASHA);
  await openBusiness(till, 'Perera Stores');
});
afterEach(async () => {
  build.packaged = false;
  await till.stop();
  await server.stop();
});

const NOT_LINKED = 'This till is not linked to Pelluvo yet.';

it("returns the response, or throws the server's message or a fallback", async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  expect(await notifyVendor('pin.reset', { to: ASHA.email, code: '123456' })).toEqual({ ok: true });
  server.intercept = () => ({ body: 'fine' });
  expect(await serverRequest('/v1/anything')).toEqual({});
  server.intercept = () => ({ status: 409, body: { error: 'Somebody else was faster.' } });
  await expect(serverRequest('/v1/anything')).rejects.toThrow('Somebody else was faster.');
  await server.stop();
  await expect(serverRequest('/v1/anything')).rejects.toThrow(/^Could not contact Pelluvo\. Check/);
  expect(await notifyVendor('pin.reset', {})).toMatchObject({ ok: false });

  saveVendorLink(server.url, '', null);
  expect(await till.ask('account:link')).toMatchObject({ url: server.url, hasKey: false });
  await expect(serverRequest('/v1/anything')).rejects.toThrow(NOT_LINKED);
});

it.each([
  ['[{"id":1}]', [{ id: 1 }]],
  ['null', null],
  ['not JSON', {}],
])('relays the response %s as %j', async (body, relayed) => {
  server.intercept = () => ({ body });
  expect(await relayRequest('/v1/anything')).toEqual(relayed);
  expect(await serverRequest('/v1/anything')).toEqual({});
});

it('uses only the built-in server in a packaged build', async () => {
  build.packaged = true;
  expect(await till.ask('account:status')).toMatchObject({ server: PELLUVO_SERVER, builtIn: true });
  await expect(serverRequest('/v1/anything')).rejects.toThrow(NOT_LINKED);
  expect(await notifyVendor('pin.reset', {})).toEqual({
    ok: false,
    error: 'Sign in and reconnect your business to Pelluvo first.',
  });
  expect(() => saveVendorLink(server.url, 'key', null)).toThrow(/cannot be changed/);
  expect((await till.invoke('account:setServer', { url: PELLUVO_SERVER })).ok).toBe(false);
});
