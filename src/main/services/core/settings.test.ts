import type { SettingsPatch } from '@shared/routes/settings';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openShop, type ShopTokens } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { getDb } from '../../database/store';
import { DEFAULTS } from './settings';
import { getSecret } from './vault';

let till: TestTill;
let tokens: ShopTokens;

beforeEach(async () => {
  till = await startTill();
});

afterEach(() => till.stop());

const stored = (key: string) =>
  getDb().prepare('SELECT value FROM settings WHERE key = ?').pluck().get(key);

it('returns the defaults, overlaid by what was written', async () => {
  expect(await till.ask('settings:get')).toEqual(DEFAULTS);

  tokens = await openShop(till);
  const patch = { currencySymbol: '£', storeName: undefined, taxNumber: 'GB 1' };
  const written = await till.ask('settings:set', patch as unknown as SettingsPatch, tokens.manager);
  expect(written).toMatchObject({
    currencySymbol: '£',
    storeName: 'Corner Shop',
    taxNumber: 'GB 1',
    tipPresets: [15, 18, 20],
  });
  getDb().exec("INSERT INTO settings (key, value) VALUES ('mail.config', 'bare words')");
  expect(await till.ask('settings:get')).toEqual({ ...written, 'mail.config': 'bare words' });
});

it('keeps service-owned keys and secrets out of the table', async () => {
  tokens = await openShop(till);
  const patch = {
    'internal:pinGuard': { failures: 0 },
    'secret:x': 1,
    'sale.offers': [],
    // "setup:owner" would let anybody set the owner's PIN again.
    onboarded: 0,
    syncApiKey: 'k-123',
    phone: '555',
  };
  const settings = await till.ask('settings:set', patch as SettingsPatch, tokens.manager);
  expect(settings).toMatchObject({ phone: '555', onboarded: 1 });
  for (const key of ['internal:pinGuard', 'secret:x', 'sale.offers', 'syncApiKey']) {
    expect(stored(key), key).toBeUndefined();
  }
  expect(getSecret('sync.api_key')).toBe('k-123');
  const [entry] = await till.ask('reports:audit', { limit: 1 }, tokens.manager);
  expect(entry).toMatchObject({ action: 'settings.updated', user_name: 'Noor' });
  expect(JSON.parse(entry?.meta ?? '')).toEqual({ keys: Object.keys(patch) });
});

it('writes nothing of a patch that fails', async () => {
  tokens = await openShop(till);
  const circular: Record<string, unknown> = {};
  circular.self = circular;
  const patch = { phone: '555', notificationSound: circular } as unknown as SettingsPatch;
  expect(await till.invoke('settings:set', patch, tokens.manager)).toMatchObject({ ok: false });
  expect(stored('phone')).toBeUndefined();
});

it('refuses a value that does not have the type of its default', async () => {
  tokens = await openShop(till);
  const before = await till.ask('settings:get');
  const invalid = {
    taxRate: ['junk', '5', null, -1, 1e12, Number.NaN],
    storeName: [{}, null, 5],
    tipPresets: ['15', [15, 'x']],
    receiptTemplate: [[], null],
    logoPath: [{}],
    taxNumber: [[]],
    businessType: ['junk'],
  };
  for (const [key, values] of Object.entries(invalid)) {
    for (const value of values) {
      const reply = await till.invoke(
        'settings:set',
        { phone: '555', [key]: value },
        tokens.manager,
      );
      expect(reply).toEqual({ ok: false, error: `Enter a valid value for the setting "${key}".` });
    }
  }
  expect(await till.ask('settings:get')).toEqual(before);
});

it('lets any signed-in user choose the theme', async () => {
  tokens = await openShop(till);
  const choose = async (payload: unknown) =>
    (await till.ask('settings:theme', payload as never, tokens.cashier)).theme;
  expect(await choose({ theme: 'dark' })).toBe('dark');
  expect(await choose({ theme: 'Dark' })).toBe('light');
  expect(await choose(null)).toBe('light');
});
