// Resetting a forgotten PIN with a code that is mailed to the owner.
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { startMailServer } from '../../../../test/mail-server';
import { ASHA, OWNER_PIN, openBusiness, startOnlineTill } from '../../../../test/online';
import { signIn } from '../../../../test/shop';
import type { TestTill } from '../../../../test/till';
import type { VendorServer } from '../../../../tools/vendor-server';
import { sql } from '../../database/sql';

const UNAVAILABLE = 'Code expired or unavailable. Request a new code.';
const EXPIRED = 'Email verification expired. Start again.';

let server: VendorServer;
let till: TestTill;
let owner: string;
let userId: string;
/** The last code that the vendor server was asked to mail. */
let code: string;

beforeEach(async () => {
  ({ server, till } = await startOnlineTill());
  await till.ask('account:signup', ASHA);
  ({ token: owner } = await openBusiness(till, 'Corner Shop'));
  ({ id: userId } = await till.ask(
    'staff:create',
    { name: 'Sam <b>', role: 'cashier', pin: '2222' },
    owner,
  ));
  server.intercept = ({ body }) => {
    if (body.template === 'pin.reset' && body.to === ASHA.email) code = String(body.code);
    return undefined;
  };
});
afterEach(async () => {
  vi.useRealTimers();
  await till.stop();
  await server.stop();
});

const request = () => till.ask('auth:pinResetRequest', { userId });
const verify = (typed = code) => till.ask('auth:pinResetVerify', { userId, code: typed });
const complete = (grant: string, pin = '975310') =>
  till.ask('auth:pinResetComplete', { userId, grant, pin });
const skipMinutes = (minutes: number) => vi.setSystemTime(Date.now() + minutes * 60_000);

it.each(['id', 'name'] as const)('signs in at the account’s branch, stored by %s', async (key) => {
  const branch = await till.ask('branches:create', { name: 'Harbour Road' }, owner);
  await till.ask('staff:update', { id: userId, patch: { branch: branch[key] } }, owner);
  const oldSession = await signIn(till, '2222', userId, branch.id);
  await request();
  await expect(complete('')).rejects.toThrow(EXPIRED);
  const { grant } = await verify();
  await expect(verify()).rejects.toThrow(UNAVAILABLE);
  await expect(complete('guess')).rejects.toThrow(EXPIRED);
  await expect(complete(grant, '123')).rejects.toThrow('Choose a 4 to 8 digit PIN.');

  expect(await complete(grant)).toMatchObject({
    session: { branchId: branch.id, user: { id: userId } },
  });
  await expect(complete(grant, '1111')).rejects.toThrow(EXPIRED);
  expect(await till.ask('auth:me', null, oldSession)).toBeNull();
  await expect(signIn(till, '2222', userId, branch.id)).rejects.toThrow('Incorrect PIN.');
});

it('refuses the PIN of another account, and limits how many can be tried', async () => {
  await request();
  const { grant } = await verify();
  for (let i = 0; i < 5; i++)
    await expect(complete(grant, OWNER_PIN)).rejects.toThrow('already in use');
  await expect(complete(grant)).rejects.toThrow(EXPIRED);
});

it('allows a request again once a wrong clock has been set right', async () => {
  skipMinutes(60 * 24 * 365);
  await request();
  skipMinutes(-60 * 24 * 365);
  await request();
  expect(await verify()).toHaveProperty('grant');
});

it('allows one code a minute and five attempts at it', async () => {
  await request();
  await expect(request()).rejects.toThrow('Wait one minute');
  for (let i = 0; i < 5; i++) await expect(verify('000000')).rejects.toThrow('Incorrect code.');
  await expect(verify()).rejects.toThrow(UNAVAILABLE);

  skipMinutes(1);
  await request();
  for (let i = 0; i < 5; i++) await expect(verify('12345x')).rejects.toThrow('Enter the six-digit');
  expect(await verify()).toHaveProperty('grant');
});

it.each<[string, () => unknown]>([
  ['ten minutes have passed', () => skipMinutes(10.1)],
  ['the account is switched off', () => till.ask('staff:deactivate', { id: userId }, owner)],
  [
    'the owner has another address',
    () => sql(`UPDATE users SET email = 'new@shop.test' WHERE role = 'owner'`).run(),
  ],
  ['another code was requested', () => Promise.resolve(skipMinutes(1)).then(request)],
])('refuses the grant once %s', async (_, change) => {
  await request();
  const { grant } = await verify();
  await change();
  await expect(complete(grant)).rejects.toThrow(EXPIRED);
});

it('mails a cashier’s code from the shop’s mailbox, naming the account', async () => {
  await server.stop();
  await expect(request()).rejects.toThrow('The reset email could not be sent.');

  const mail = await startMailServer();
  onTestFinished(mail.stop);
  await till.ask('mail:save', mail.config, owner);
  skipMinutes(1);
  await request();
  const [received] = mail.inbox;
  expect(received?.recipients).toEqual([ASHA.email]);
  expect(received?.text).toContain('Sam <b> (cashier)');
  expect(received?.html).toContain('Sam &lt;b&gt; (cashier)');
  expect(await verify(received?.text?.match(/\d{6}/)?.[0])).toHaveProperty('grant');

  sql('UPDATE users SET email = NULL').run();
  await expect(request()).rejects.toThrow('The shop owner has no recovery email.');
});

it.each(['admin', 'owner'] as const)(
  'never mails the code of an %s from the shop’s mailbox, which a manager can read',
  async (role) => {
    const mail = await startMailServer();
    onTestFinished(mail.stop);
    await till.ask('mail:save', mail.config, owner);
    if (role === 'admin') await till.ask('staff:update', { id: userId, patch: { role } }, owner);
    else userId = (await till.ask('auth:me', null, owner))?.id ?? '';
    await request();
    expect(await verify()).toHaveProperty('grant');

    await server.stop();
    skipMinutes(1);
    await expect(request()).rejects.toThrow('it comes from the Pelluvo server');
    expect(mail.inbox).toEqual([]);
  },
);
