// Account closure, the dealer link and the release check, against the practice server.
import type { RouteName } from '@shared/routes';
import { isNewer } from '@shared/versions';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ASHA, openBusiness, startOnlineTill } from '../../../../test/online';
import type { TestTill } from '../../../../test/till';
import type { VendorServer } from '../../../../tools/vendor-server';
import type { Reply } from '../../../../tools/vendor-server/http';
import { saveFile } from '../../../../tools/vendor-server/services/pictures';
import { publishRelease } from '../../../../tools/vendor-server/services/releases';
import { sql } from '../../database/sql';
import * as app from '../../platform/app';
import { saveVendorLink } from '../vendor/link';

let server: VendorServer;
let till: TestTill;
let token: string;
const { platform } = process;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  ({ server, till } = await startOnlineTill());
  await till.ask('account:signup', ASHA);
  ({ token } = await openBusiness(till, 'Corner Shop'));
});

afterEach(async () => {
  Object.defineProperty(process, 'platform', { value: platform });
  vi.restoreAllMocks();
  await till.stop();
  await server.stop();
});

const ask: TestTill['ask'] = (route, payload) => till.ask(route, payload, token);
const answerWith = (prefix: string, reply: Reply) => {
  server.intercept = ({ path }) => (path.startsWith(prefix) ? reply : undefined);
};
/** The practice server prints the code instead of e-mailing it. */
const closureCode = () =>
  /closure code .*: (\d{6})/.exec(vi.mocked(console.log).mock.calls.join('\n'))?.[1] ?? '';
const closureAudit = () =>
  sql<{ action: string }>(
    `SELECT action FROM audit_log WHERE action LIKE 'account.deletion%' ORDER BY rowid`,
  )
    .all()
    .map(({ action }) => action.replace('account.deletion_', ''));

it('words each service’s refusal, lost connection and missing link', async () => {
  const routes: RouteName[] = [
    'closure:request',
    'settings:dealer',
    'settings:apiAccess',
    'clinic:board',
  ];
  const errors = () =>
    Promise.all(routes.map((route) => ask(route).catch(({ message }) => message)));
  answerWith('/v1/', { status: 409 });
  expect(await errors()).toEqual([
    'The server answered with HTTP 409.',
    'Could not contact the dealer service.',
    'Could not contact Pelluvo.',
    'Could not contact Pelluvo.',
  ]);
  await server.stop();
  expect(await errors()).toEqual([
    'Could not reach the Pelluvo server. Deleting the account needs the internet.',
    'Could not contact the dealer service.',
    'Could not contact Pelluvo. Check the internet connection.',
    'Could not contact Pelluvo. Check the internet connection.',
  ]);
  saveVendorLink(server.url, '', null);
  expect(await errors()).toEqual([
    'This till is not connected to an online account, so there is no account to delete here.',
    'This till is not linked to Pelluvo yet.',
    'This till is not linked to Pelluvo yet.',
    'The clinic screens need this till linked to Pelluvo online.',
  ]);
  expect(await ask('closure:status')).toMatchObject({ available: false, blockers: [] });
  expect(closureAudit()).toEqual([]);
});

describe('account closure', () => {
  it('is blocked by an unpaid bill, needs the code, and can be taken back', async () => {
    const lines = [{ name: 'Tea', qty: 1, unitPrice: 3 }];
    const { id: orderId } = await ask('orders:save', {
      businessType: 'retail',
      mode: 'retail',
      lines,
    });
    await ask('orders:putOnCredit', { orderId, customerName: 'Lena' });
    expect(await ask('closure:status')).toMatchObject({
      pendingBills: 1,
      blockers: [expect.any(String)],
    });
    await expect(ask('closure:request')).rejects.toThrow('1 pay-later bill is still unpaid.');
    await ask('orders:tender', { orderId, method: 'cash', amount: 9 });

    expect(await ask('closure:request')).toEqual({ sentTo: ASHA.email, throttled: false });
    expect(await ask('closure:request')).toMatchObject({ throttled: true });
    await expect(ask('closure:confirm', { code: 'wrong' })).rejects.toThrow('not right');
    expect(await ask('closure:confirm', { code: ` ${closureCode()} ` })).toMatchObject({
      scheduled: true,
    });
    expect(await ask('closure:cancel')).toMatchObject({ available: true, scheduled: false });
    expect(closureAudit()).toEqual(['code_requested', 'code_requested', 'scheduled', 'cancelled']);
  });

  it('spends the code after five wrong guesses, and ends the link on the closing date', async () => {
    await ask('closure:request');
    for (const code of '12345') await till.invoke('closure:confirm', { code }, token);
    await expect(ask('closure:confirm', { code: closureCode() })).rejects.toThrow('expired');
    server.db.run('UPDATE closures SET effective_at = ?', Date.now());
    await expect(ask('closure:status')).rejects.toThrow('no longer connected');
  });
});

it('links a dealer only when asked to, with a logo only if it can be downloaded', async () => {
  server.db.run(`UPDATE dealers SET logo_path = '/img/dealer.png'`);
  await expect(ask('settings:previewDealer', { code: 'nobody' })).rejects.toThrow('No dealer');
  expect(await ask('settings:previewDealer', { code: ' practice ' })).not.toHaveProperty(
    'logoFile',
  );
  expect(await ask('settings:dealer')).toBeNull();
  saveFile(server.db, '/img/dealer.png', { mime: 'image/png', bytes: Buffer.from('picture') });
  await ask('settings:linkDealer', { code: 'practice' });
  expect(await ask('settings:dealer')).toMatchObject({
    code: 'PRACTICE',
    logoFile: expect.stringContaining(till.userData),
  });
});

describe('the release check', () => {
  const runOn = (value: string) => Object.defineProperty(process, 'platform', { value });

  it('compares the first three numbers of two versions', () => {
    const isNewerPair = (pair: string) => isNewer(...(pair.split(' ') as [string, string]));
    const notNewer = [
      '2.0 2.0.0',
      '1.2.3.9 1.2.3',
      '1.2.3 1.2.3-beta',
      'v2.0.0 1.0.0',
      '1.9.0 2.0.0',
    ];
    expect(['1.10.0 1.9.9', '1.2.4-beta 1.2.3', ...notNewer].filter(isNewerPair)).toEqual([
      '1.10.0 1.9.9',
      '1.2.4-beta 1.2.3',
    ]);
  });

  it('offers only a numbered download on the same server', async () => {
    runOn('linux');
    await expect(ask('sys:appRelease')).rejects.toThrow(
      'Updates are not available on this device.',
    );
    runOn('win32');
    publishRelease(server.db, 'windows', '99.0.0', 'Faster');
    publishRelease(server.db, 'android', '98.0.0');
    expect(await till.ask('sys:appRelease')).toMatchObject({
      latestVersion: '99.0.0',
      updateAvailable: true,
      downloadUrl: `${server.url}/download/1`,
      notes: 'Faster',
    });
    for (const downloadPath of ['/download/1/../x', '@evil.example/download/1']) {
      answerWith('/v1/app/latest', { body: { version: '99.0.0', downloadPath } });
      expect(await ask('sys:appRelease')).toMatchObject({
        updateAvailable: false,
        downloadUrl: null,
      });
    }
  });

  it('asks only the built-in address on a packaged till', async () => {
    runOn('win32');
    vi.spyOn(app, 'isPackaged').mockReturnValue(true);
    const fetched = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new Error('offline'));
    await expect(till.ask('sys:appRelease')).rejects.toThrow('Could not reach Pelluvo.');
    expect(fetched.mock.calls.map(([url]) => url)).toContain(
      'https://cloud.pelluvo.invalid/v1/app/latest?platform=windows',
    );
  });
});
