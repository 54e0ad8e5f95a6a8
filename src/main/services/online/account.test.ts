// The owner's online account: sign-in methods, session lifetime and server failures.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ASHA, OWNER_PIN, openBusiness, startVendor } from '../../../../test/online';
import { signIn } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import type { VendorServer } from '../../../../tools/vendor-server';
import { saveSnapshot } from '../../../../tools/vendor-server/services/snapshots';
import { sql } from '../../database/sql';

/**
 * Drives the account routes of a running till against a vendor server that the test controls.
 * till.ask gives a route's data, while till.invoke gives the whole answer with ok and error, so
 * failures are checked through it. server.intercept replaces the server's replies, and server.db
 * lets a test change records behind the till's back. The till's data folder outlives restart, so
 * what a test sees after a restart comes from disk or from the server.
 */
let userData: string;
let server: VendorServer;
let till: TestTill;

beforeEach(async () => {
  // Made here and not in restart, so each test starts with an empty folder but keeps it when its
  // till restarts.
  userData = mkdtempSync(join(tmpdir(), 'till-'));
  server = await startVendor();
  till = await startTill({ userData });
});
afterEach(async () => {
  // The clock and the spies are restored first, so that stopping the till and the server runs
  // under normal conditions. The folder goes last, after the till that uses it has stopped.
  vi.useRealTimers();
  vi.restoreAllMocks();
  await till.stop();
  await server.stop();
  rmSync(userData, { recursive: true });
});

const UNREACHABLE =
  'Could not reach the Pelluvo server. Check the internet connection and try again.';

/**
 * Assigns the shared variable, so afterEach stops the new till and not the one already stopped.
 */
async function restart(): Promise<void> {
  await till.stop();
  till = await startTill({ userData });
}

/** Captures the links and codes that the practice server prints instead of e-mailing. */
function readConsole(pattern: RegExp): () => string {
  // The spy records only what is printed from now on, so call readConsole before the request that
  // prints. The returned function searches when it is called and gives the first match, or an
  // empty string if there is none.
  const printed = vi.spyOn(console, 'log').mockImplementation(() => {});
  return () => pattern.exec(printed.mock.calls.flat().join('\n'))?.[0] ?? '';
}

/**
 * Plays the part of the browser by posting the page's form. An approval link needs no fields.
 */
const submit = (page: string, fields: Record<string, string> = {}): Promise<Response> =>
  fetch(page, { method: 'POST', body: new URLSearchParams(fields) });

describe('the session', () => {
  // The two rows lie on either side of the session's end, which falls between 22 and 24 hours
  // after sign-in.
  it.each([
    [22, true],
    [24, false],
  ])('restarted %i hours after sign-in, reports signedIn %s', async (hours, signedIn) => {
    await till.ask('account:signup', ASHA);
    // Only Date is faked. Real timers keep running, so network requests and their timeouts still
    // work.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + hours * 3_600_000 });
    await restart();
    expect(await till.ask('account:status')).toMatchObject({ signedIn });
  });

  it("ends with the server's message when the token is rejected", async () => {
    await till.ask('account:signup', ASHA);
    // Removes the token on the server alone, so the till still believes that it is signed in until
    // its next request.
    server.db.run('DELETE FROM owner_tokens');
    expect(await till.invoke('account:me')).toEqual({
      ok: false,
      error: 'Your sign-in has ended. Sign in again.',
    });
    expect(await till.ask('account:status')).toMatchObject({ signedIn: false, owner: null });
    // The different message shows that the till has dropped its token and now asks for a new
    // sign-in.
    expect(await till.invoke('account:businesses')).toMatchObject({
      error: 'Sign in to your account first.',
    });
  });
});

describe('server failures', () => {
  // An undefined reply lets the request through to the server, so the first row shows the server's
  // own refusal. The others replace the reply with a gateway failure and with a body that holds no
  // sign-in.
  it.each([
    ['Email or password is incorrect.', undefined],
    ['The server answered with HTTP 502.', { status: 502, body: 'Bad gateway' }],
    ['The sign-in was not completed.', { body: 'no JSON' }],
  ])('fails the sign-in with: %s', async (error, reply) => {
    server.intercept = () => reply;
    const login = { email: ASHA.email, password: 'wrong' };
    expect(await till.invoke('account:login', login)).toEqual({ ok: false, error });
    expect(await till.ask('account:status')).toMatchObject({ signedIn: false });
  });

  it('lets staff sign in while the server hangs or is down', async () => {
    await till.ask('account:signup', ASHA);
    await openBusiness(till, 'Perera Stores');
    // Replaces the request timeout with a signal that the test fires itself, so nothing has to
    // wait for the real limit. It must be in place before the request starts.
    const timeout = new AbortController();
    vi.spyOn(AbortSignal, 'timeout').mockReturnValue(timeout.signal);
    server.intercept = () => new Promise(() => {});
    // Not awaited, because the staff sign-in below has to succeed while this request is still
    // hanging.
    const pending = till.invoke('account:businesses');
    expect(await signIn(till, OWNER_PIN)).toBeTruthy();
    timeout.abort();
    expect(await pending).toEqual({ ok: false, error: UNREACHABLE });

    // Brings back the real AbortSignal.timeout. The aborted signal would otherwise fail the next
    // request with the same message, whether or not the server is down.
    vi.restoreAllMocks();
    await server.stop();
    expect(await till.invoke('account:businesses')).toEqual({ ok: false, error: UNREACHABLE });
    await restart();
    expect(await signIn(till, OWNER_PIN)).toBeTruthy();
  });
});

describe('Google', () => {
  // No browser is opened, as the test submits the page itself.
  const start = () => till.ask('account:googleStart', { openBrowser: false });

  it('signs a new owner in with a code, across a restart and a 502', async () => {
    // Matches six digits at the end of a printed line.
    const code = readConsole(/\d{6}$/m);
    const { url } = await start();
    expect(await till.ask('account:googlePoll')).toEqual({ pending: true });
    await restart();
    expect(await till.ask('account:status')).toMatchObject({ googlePending: true });
    // A 502 says nothing about the sign-in itself, so it stays pending. The 403 in the next test
    // ends it.
    server.intercept = () => ({ status: 502 });
    expect(await till.ask('account:googlePoll')).toEqual({ pending: true });
    server.intercept = null;

    await submit(url, { name: ASHA.name, email: ASHA.email });
    expect(await till.ask('account:googlePoll')).toEqual({
      pending: false,
      otp: { email: ASHA.email, minutes: 10, delivery: 'console' },
    });
    // A wrong code does not use up the attempt, as the right one still works right after it.
    expect(await till.invoke('account:googleConfirm', { code: '12' })).toMatchObject({
      error: 'That code is not right.',
    });
    expect(await till.ask('account:googleConfirm', { code: code() })).toMatchObject({
      owner: { email: ASHA.email },
      created: true,
    });
    expect(await till.ask('account:status')).toMatchObject({
      signedIn: true,
      googlePending: false,
    });

    // The owner exists by now, so the poll finishes the sign-in without a code and creates
    // nothing.
    const again = await start();
    await submit(again.url, { name: '', email: ASHA.email });
    expect(await till.ask('account:googlePoll')).toMatchObject({ pending: false, created: false });
  });

  it('cancels the sign-in when the server rejects the poll', async () => {
    await start();
    server.intercept = () => ({ status: 403, body: { error: 'This account is closed.' } });
    expect(await till.invoke('account:googlePoll')).toMatchObject({
      error: 'This account is closed.',
    });
    expect(await till.ask('account:status')).toMatchObject({ googlePending: false });
    // The server would still answer 403 here. The different message shows that the till refuses by
    // itself, since no sign-in is pending.
    expect(await till.invoke('account:googlePoll')).toMatchObject({
      error: 'Choose “Continue with Google” first.',
    });
  });

  // The first URL merely begins with Google's host name, the second lacks encryption, and the
  // third is not a web address.
  it.each(['https://accounts.google.com.evil.test/', 'http://accounts.google.com/', 'file:///etc'])(
    'refuses to open an untrusted URL: %s',
    async (url) => {
      // All but the URL is a usable reply, so the URL must be what causes the refusal.
      server.intercept = () => ({ body: { poll: 'p', expiresAt: Date.now() + 60_000, url } });
      expect(await till.invoke('account:googleStart')).toMatchObject({
        error: 'The server asked to open a page that is not Google or PayPal. It was not opened.',
      });
    },
  );
});

it('signs in with the owner PIN once the e-mailed link is approved', async () => {
  const link = readConsole(/http:\S+sign-in\S+/);
  await till.ask('account:signup', ASHA);
  const { shop } = await openBusiness(till, 'Perera Stores');
  const users = sql<Record<string, unknown>>('SELECT * FROM users').all();
  // Gives the server the till's users, and with them the owner's PIN, so that it can turn down a
  // wrong PIN below.
  saveSnapshot(server.db, shop.id, { users, branches: [], settings: {}, media: [] });
  await till.ask('account:signOut');

  const { email } = ASHA;
  expect((await till.invoke('account:emailStart', { email, pin: '0000' })).ok).toBe(false);
  expect(await till.ask('account:emailStart', { email, pin: OWNER_PIN })).toMatchObject({
    email,
    minutes: 15,
    delivery: 'console',
  });
  expect(await till.ask('account:emailPoll')).toEqual({ pending: true });
  // The link is read only now, after emailStart has had it printed.
  await submit(link());
  expect(await till.ask('account:emailPoll')).toMatchObject({ pending: false, owner: { email } });
  // The successful poll has used up the request, so polling again means starting over.
  expect(await till.invoke('account:emailPoll')).toMatchObject({
    error: 'Enter your email and PIN first.',
  });
});

it('signs in by link alone while no till has reported the owner PIN to the server', async () => {
  const link = readConsole(/http:\S+sign-in\S+/);
  const start = () => till.invoke('account:emailStart', { email: ASHA.email, pin: OWNER_PIN });
  await till.ask('account:signup', ASHA);
  // An owner without a business has no PIN.
  expect((await start()).ok).toBe(false);
  await openBusiness(till, 'Perera Stores');
  await till.ask('account:signOut');

  // Unlike in the test above, no snapshot was saved, so the server has no PIN to compare and the
  // link decides.
  expect((await start()).ok).toBe(true);
  expect(await till.ask('account:emailPoll')).toEqual({ pending: true });
  await submit(link());
  expect(await till.ask('account:emailPoll')).toMatchObject({ owner: { email: ASHA.email } });
});

it('moves a development till to another server, but never a linked one', async () => {
  const setServer = (url: string) => till.invoke('account:setServer', { url });
  expect(await setServer('nowhere')).toMatchObject({ error: 'That is not a web address.' });
  expect(await setServer('http://shop.test')).toMatchObject({
    error: 'The server address has to start with https://',
  });
  await till.ask('account:signup', ASHA);
  // Spaces around the address and slashes at its end are dropped before it is stored.
  expect(await setServer(` ${server.url}// `)).toEqual({ ok: true, data: { server: server.url } });
  // Changing the server also ends the session, hence the new login below.
  expect(await till.ask('account:status')).toMatchObject({ signedIn: false, builtIn: false });
  await till.ask('account:login', ASHA);
  await openBusiness(till, 'Perera Stores');
  // Opening a business has linked the till, and from then on a well-formed https address is
  // refused too.
  expect(await setServer('https://other.test')).toMatchObject({
    error: 'This till is already linked to a business on another server.',
  });
});
