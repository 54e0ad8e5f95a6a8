import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import {
  ASHA,
  createBusiness,
  OWNER_PIN,
  openBusiness,
  startOnlineTill,
} from '../../../../test/online';
import type { TestTill } from '../../../../test/till';
import type { VendorServer } from '../../../../tools/vendor-server';
import { api } from '../lib/api';
import { onApiError } from '../lib/client';
import { setOwnerSignedOut } from './owner-signed-out';
import { subscribeToMainEvents, useApp } from './store';
import { useToasts } from './toasts';

let till: TestTill;
let server: VendorServer;
let token: string | null = null;

const stored = new Map<string, string>();
const location = { href: 'https://till.test/#/sell', hash: '#/sell' };

beforeAll(async () => {
  ({ till, server } = await startOnlineTill());
  vi.stubGlobal('window', {
    location,
    history: {
      state: null,
      replaceState: (_: unknown, __: string, url: URL) => (location.href = url.href),
    },
    api: {
      invoke: (route: never, payload: never) => till.invoke(route, payload, token),
      setToken: (next: string | null) => {
        token = next;
      },
      on: () => () => {},
    },
  });
  vi.stubGlobal('document', { documentElement: { dataset: {} } });
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  });
});
afterAll(async () => {
  vi.unstubAllGlobals();
  await till.stop();
  await server.stop();
});

/** Each test starts with the store of a freshly opened window. */
beforeEach(() => useApp.setState(useApp.getInitialState(), true));

const boot = async (options?: { businessOpened?: boolean }) => {
  await useApp.getState().boot(options);
  const { needsBusinessChoice, needsSetup } = useApp.getState();
  return { needsBusinessChoice, needsSetup };
};

it('boots into the business chooser, the set-up or the sign-in as needed', async () => {
  expect(await boot()).toEqual({ needsBusinessChoice: true, needsSetup: true });

  await till.ask('account:signup', ASHA);
  const business = await openBusiness(till, 'Corner Shop');
  ({ token } = business);
  const opened = await boot({ businessOpened: true });
  expect(opened).toEqual({ needsBusinessChoice: false, needsSetup: false });
  expect(useApp.getState()).toMatchObject({
    shopId: business.shop.id,
    user: { name: ASHA.name },
  });

  await createBusiness(till, 'Second Shop');
  useApp.getState().setBusinessChoice(true);
  expect(await boot()).toMatchObject({ needsBusinessChoice: true });
  expect(await boot({ businessOpened: true })).toMatchObject({ needsBusinessChoice: false });
});

it('boots a set-up till without the vendor server, and shows the chooser if the owner signed out', async () => {
  server.intercept = () => new Promise(() => {});
  expect(await boot()).toEqual({ needsBusinessChoice: false, needsSetup: false });

  useApp.setState({ booted: false });
  setOwnerSignedOut(true);
  expect(await boot()).toEqual({ needsBusinessChoice: true, needsSetup: false });
  setOwnerSignedOut(false);
  server.intercept = null;
});

it('signs out for ?signin=1 and removes the parameter', async () => {
  location.href = 'https://till.test/?signin=1&x=2#/sell';
  expect(await boot()).toMatchObject({ needsBusinessChoice: true });
  expect(location.href).toBe('https://till.test/?x=2#/sell');
  expect(useApp.getState().session).toBeNull();
  expect(token).toBeNull();
});

it('returns to the sign-in with a single toast when the session has ended', async () => {
  const announced = vi.fn();
  const unsubscribes = [subscribeToMainEvents(), onApiError(announced)];
  const result = await till.ask('auth:loginPin', { pin: OWNER_PIN });
  if (!result.ok) throw new Error(result.error);
  useApp.getState().setSession(result.session);
  await till.ask('auth:logout', null, token);

  await Promise.allSettled([api.orders.held(), api.orders.creditSummary(), api.catalog.alerts()]);
  expect(useApp.getState().session).toBeNull();
  expect(useToasts.getState().toasts.map(({ title }) => title)).toEqual([
    'Your session has ended. Please sign in again.',
  ]);
  expect(announced).not.toHaveBeenCalled();

  // Without a session, the same error is reported like any other.
  await expect(api.orders.held()).rejects.toThrow('Please sign in to continue.');
  expect(announced).toHaveBeenCalledOnce();
  for (const unsubscribe of unsubscribes) unsubscribe();
});

it('restores the stored theme when the change is rejected', async () => {
  useApp.setState({ settings: await api.settings.get() });
  await useApp.getState().setTheme('dark');
  expect(document.documentElement.dataset.theme).toBe('light');
});
