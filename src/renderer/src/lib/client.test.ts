/*
 * Runs the client and the `api` methods against a fake `window.api`, whose `invoke` records each
 * route and payload and answers with the reply a test has set. The modules keep state between
 * tests, such as the stock branch and the error listeners, so what a test sets there has to be
 * undone. The cases go from failures and payloads to picture batches and the windows opened for
 * UPI and Google.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { BridgeReply } from '../../../window-bridge/api';
import { api } from './api';
import { ApiError, call, onApiError, quiet, setStockBranch, shownBranch } from './client';

const invoke = vi.fn<(route: string, payload: unknown) => Promise<BridgeReply>>();

beforeEach(() => {
  // Unless a test says otherwise, a request succeeds with null; the reset also drops the previous
  // test's calls.
  invoke.mockReset().mockResolvedValue({ ok: true, data: null });
  vi.stubGlobal('window', { api: { invoke, setToken() {}, platform: 'linux', mediaBase: '' } });
});
afterEach(() => {
  // The branch lives in the client module and would otherwise leak into the next test's payloads.
  setStockBranch(null);
  vi.unstubAllGlobals();
});

it('notifies error listeners before the caller, except for a quiet request', async () => {
  const log: string[] = [];
  const unsubscribes = ['first', 'second'].map((name) =>
    onApiError((error) => log.push(`${name}: ${error.message}`)),
  );
  invoke.mockResolvedValue({ ok: false, error: 'No paper.', code: 'FORBIDDEN' });
  await call('auth:count').catch((error: ApiError) => log.push(`caller: ${error.code}`));
  // `send` notifies the listeners in the order they subscribed, and only then throws to the
  // caller.
  expect(log).toEqual(['first: No paper.', 'second: No paper.', 'caller: FORBIDDEN']);

  // A reply without an error text gets the default message, and the log stays at three entries
  // because `quiet` notifies nobody.
  invoke.mockResolvedValue({ ok: false });
  await expect(quiet('auth:count')).rejects.toEqual(new ApiError('Something went wrong.'));
  expect(log).toHaveLength(3);
  for (const unsubscribe of unsubscribes) unsubscribe();
  await expect(call('auth:count')).rejects.toThrow();
  expect(log).toHaveLength(3);
});

it('maps arguments to payload fields, and sends the chosen branch only with stock requests', async () => {
  // `splice(0)` returns the recorded calls and empties the list in one step.
  const sent = () => invoke.mock.calls.splice(0);
  await api.orders.void('o1', 'Wrong table');
  await api.staff.remove('u1');
  await api.orders.held();
  await api.orders.list();
  await api.reports.dashboard();
  setStockBranch('harbour');
  await api.orders.held();
  await api.catalog.alerts();
  await api.catalog.categories();
  await api.catalog.products({ search: 'tea' });
  await api.catalog.matchImages(['tea.png']);
  const harbour = shownBranch();
  setStockBranch(null);
  const own = shownBranch();
  await api.catalog.products({ search: 'jam', ...harbour });
  setStockBranch('north');
  // `own` holds an explicit `stockBranch: undefined`. The client spreads the payload after its own
  // branch, so this undefined replaces 'north'.
  await api.catalog.products({ search: 'jam', ...own });
  // `toEqual` treats an undefined property as absent, so the dashboard's `branch: undefined` still
  // matches `{ range: 'day' }`.
  expect(sent()).toEqual([
    ['orders:void', { id: 'o1', reason: 'Wrong table' }],
    ['staff:delete', { id: 'u1' }],
    ['orders:held', undefined],
    ['orders:list', {}],
    ['reports:dashboard', { range: 'day' }],
    ['orders:held', undefined],
    ['catalog:alerts', undefined],
    ['catalog:categories', { businessType: undefined, stockBranch: 'harbour' }],
    ['catalog:products', { search: 'tea', stockBranch: 'harbour' }],
    ['catalog:matchImages', { files: ['tea.png'], stockBranch: 'harbour' }],
    // Read before the page showed another branch.
    ['catalog:products', { search: 'jam', stockBranch: 'harbour' }],
    ['catalog:products', { search: 'jam', stockBranch: undefined }],
  ]);
});

it('applies pictures in batches of ten and sums the results', async () => {
  invoke.mockImplementation(async (_, payload) => {
    const { pairs } = payload as { pairs: { file: string }[] };
    // Every batch skips one pair and blames its first file. The 25 pairs go out as 10, 10 and 5,
    // so 9 + 9 + 4 = 22 are applied and 3 skipped, and the errors name files 0, 10 and 20.
    const errors = [{ file: pairs[0]?.file, message: 'Too large.' }];
    return { ok: true, data: { applied: pairs.length - 1, skipped: 1, errors } };
  });
  const pairs = Array.from({ length: 25 }, (_, i) => ({ file: `${i}.png`, productId: `p${i}` }));
  const total = await api.catalog.applyImages(pairs);
  expect(total).toMatchObject({ applied: 22, skipped: 3 });
  expect(total.errors.map(({ file }) => file)).toEqual(['0.png', '10.png', '20.png']);
});

it('opens the UPI page only when the host returns a link, and only over HTTPS', async () => {
  const open = vi.fn(() => ({}));
  vi.stubGlobal('window', { api: window.api, open });
  const openUrl = 'https://rzp.io/i/abc';
  await api.upi.openQrPage(openUrl);
  // The default reply carries null, so there is no link to open.
  expect(open).not.toHaveBeenCalled();

  invoke.mockResolvedValue({ ok: true, data: { openUrl } });
  await api.upi.openQrPage(openUrl);
  invoke.mockResolvedValue({ ok: true, data: { openUrl: 'javascript:alert(1)' } });
  await expect(api.upi.openQrPage(openUrl)).rejects.toThrow('not HTTPS');
  expect(open.mock.calls).toEqual([[openUrl, '_blank']]);
});

it('opens Google in a pop-up on the web, and rejects a blocked pop-up or a foreign host', async () => {
  const popup = { opener: {}, close: vi.fn(), location: { replace: vi.fn() } };
  // Returns null at first, as a browser does for a blocked pop-up; the sign-in must then fail
  // before any request is sent.
  const open = vi.fn<() => typeof popup | null>(() => null);
  vi.stubGlobal('window', { api: { ...window.api, invoke, platform: 'web' }, open });
  await expect(api.account.googleStart()).rejects.toThrow('Allow pop-ups for Pelluvo');
  expect(invoke).not.toHaveBeenCalled();

  open.mockReturnValue(popup);
  const response = (url: string) => ({ ok: true, data: { url, expiresAt: 9 } });
  // This address starts with Google's host name but belongs to another domain, so a check of the
  // prefix alone would accept it.
  invoke.mockResolvedValue(response('https://accounts.google.com.evil.test/'));
  await expect(api.account.googleStart()).rejects.toThrow('unexpected Google address');
  expect(popup.close).toHaveBeenCalledOnce();
  expect(popup.location.replace).not.toHaveBeenCalled();

  invoke.mockResolvedValue(response('https://accounts.google.com/o/oauth2'));
  expect(await api.account.googleStart()).toEqual({ expiresAt: 9, redirected: false });
  expect(popup.location.replace).toHaveBeenCalledWith('https://accounts.google.com/o/oauth2');
  expect(popup.opener).toBeNull();
});
