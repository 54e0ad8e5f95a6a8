import { mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { startTill, type TestTill } from '../../../../test/till';
import { selectShopData } from '../../database/store';
import { openSecrets } from '../../platform/secrets';
import { deleteSecret, getSecret, hasSecret, OWNER_SESSION, setSecret } from './vault';

let till: TestTill;

beforeEach(async () => {
  till = await startTill();
});

afterEach(() => till.stop());

it("keeps secrets per business, and the owner's session install-wide", async () => {
  setSecret(OWNER_SESSION, 'owner');
  await selectShopData('a', 'https://vendor.test', 'o1');
  setSecret('paypal.client_secret', 'pp');
  setSecret('razorpay.key_id', '');
  expect(getSecret('paypal.client_secret')).toBe('pp');
  expect(getSecret('razorpay.key_id')).toBe('');
  expect(hasSecret('razorpay.key_id')).toBe(false);

  await selectShopData('b', 'https://vendor.test', 'o1');
  expect(getSecret('paypal.client_secret')).toBeNull();
  expect(getSecret(OWNER_SESSION)).toBe('owner');

  await selectShopData('a', 'https://vendor.test', 'o1');
  deleteSecret('paypal.client_secret');
  expect(getSecret('paypal.client_secret')).toBeNull();
  expect(getSecret('razorpay.key_id')).toBe('');
});

it('encrypts the vault, and sets aside one from another computer', () => {
  const folder = join(till.userData, 'shops', 'unassigned', 'secure');
  const file = join(folder, 'vault.bin');
  mkdirSync(folder, { recursive: true });
  writeFileSync(file, 'from another computer');
  expect(getSecret('mail.password')).toBeNull();

  setSecret('mail.password', 'hunter2');
  setSecret('paypal.webhook_id', 'w1');
  expect(getSecret('mail.password')).toBe('hunter2');
  expect(readFileSync(file, 'latin1')).not.toContain('hunter2');
  if (process.platform !== 'win32') expect(statSync(file).mode & 0o777).toBe(0o600);
  const aside = readdirSync(folder).filter((name) => name !== 'vault.bin');
  expect(aside.map((name) => readFileSync(join(folder, name), 'utf8'))).toEqual([
    'from another computer',
  ]);
});

it('neither stores nor reads secrets without encryption', async () => {
  setSecret('mail.password', 'hunter2');
  writeFileSync(join(till.userData, 'secure', 'master.key'), '');
  await openSecrets();
  expect(await till.ask('settings:secureAvailable')).toBe(false);
  const refusal =
    'OS secret encryption is unavailable on this machine, so credentials cannot be stored safely.';
  expect(() => setSecret('mail.password', 'hunter2')).toThrow(refusal);
  expect(() => deleteSecret('mail.password')).toThrow(refusal);
  expect(getSecret('mail.password')).toBeNull();
});
