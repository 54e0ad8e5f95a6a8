import { createHash } from 'node:crypto';
import {
  closeSync,
  existsSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  writeFileSync,
  writeSync,
} from 'node:fs';
import { basename, dirname, join } from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openShop, type ShopTokens } from '../../../test/shop';
import { startTill, type TestTill } from '../../../test/till';
import { exportDatabase, pruneBackups } from './backup';
import { closeDb, getDb, mediaDir, selectShopData } from './store';

let till: TestTill;
let shop: ShopTokens;

beforeEach(async () => {
  till = await startTill();
  shop = await openShop(till);
});
afterEach(() => till.stop());

const sha256 = (bytes: Buffer) => createHash('sha256').update(bytes).digest('hex');

interface Sidecar {
  identity: unknown;
  databaseSha256: string;
  files: { name: string; data: string; sha256: string }[];
}

function check(copy: string) {
  const db = new Database(copy, { readonly: true });
  const health = db.pragma('integrity_check', { simple: true });
  const customers = db.prepare('SELECT count(*) FROM customers').pluck().get();
  db.close();
  const sidecar = JSON.parse(readFileSync(`${copy}.media.json`, 'utf8')) as Sidecar;
  return { health, customers, sidecar };
}

test('a backup taken while the till works is whole and brings the pictures along', async () => {
  writeFileSync(join(mediaDir(), 'tea.png'), 'a picture');
  mkdirSync(join(mediaDir(), 'folder'));
  const backup = till.ask('sys:backup', null, shop.admin);
  for (let guest = 0; guest < 50; guest++) {
    await till.ask('customers:create', { name: `Guest ${guest}` }, shop.cashier);
  }
  const copy = await backup;
  const { health, sidecar } = check(copy);
  expect(health).toBe('ok');
  expect(sidecar).toMatchObject({
    format: 'pelluvo-native-media',
    version: 1,
    identity: null,
    databaseSha256: sha256(readFileSync(copy)),
  });
  expect(sidecar.files).toEqual([
    {
      name: 'tea.png',
      data: Buffer.from('a picture').toString('base64'),
      sha256: sha256(Buffer.from('a picture')),
    },
  ]);
});

test('wrecks of a killed backup are cleared away and never push out a good copy', async () => {
  const folder = join(till.userData, 'backups');
  mkdirSync(folder, { recursive: true });
  for (let copy = 0; copy < 15; copy++) {
    writeFileSync(join(folder, `orvane-pos-wreck-${copy}.db.part`), 'half');
    writeFileSync(join(folder, `orvane-pos-wreck-${copy}.db.part-journal`), 'half');
  }
  const first = await till.ask('sys:backup', null, shop.admin);
  await till.ask('sys:backup', null, shop.admin);
  expect(existsSync(first)).toBe(true);
  expect(readdirSync(folder)).toHaveLength(4);

  pruneBackups(1, folder);
  expect(existsSync(first)).toBe(false);
  expect(readdirSync(folder)).toHaveLength(2);
});

test('a copy is of the business that was open when it was asked for, and logged nowhere else', async () => {
  const backup = till.ask('sys:backup', null, shop.admin);
  const target = join(till.userData, 'export.db');
  const exported = exportDatabase(target);
  await selectShopData('other', 'https://vendor.test', 'owner');
  await exported;
  for (const copy of [await backup, target]) {
    const db = new Database(copy, { readonly: true });
    expect(db.prepare('SELECT count(*) FROM users').pluck().get()).toBe(3);
    db.close();
    expect(check(copy).sidecar.identity).toBeNull();
  }
  expect(getDb().prepare('SELECT count(*) FROM audit_log').pluck().get()).toBe(0);
});

test('an export holds the last sale, also while a backup runs, and never replaces the live file', async () => {
  const backup = till.ask('sys:backup', null, shop.admin);
  await till.ask('customers:create', { name: 'Just now' }, shop.cashier);
  const target = join(till.userData, 'export.db');
  await exportDatabase(target);
  await backup;
  expect(check(target)).toMatchObject({ health: 'ok', customers: 1 });
  await expect(exportDatabase(join(till.userData, 'data', 'orvane-pos.db'))).rejects.toThrow(
    'Choose another name',
  );
});

test('a damaged database is never backed up, so the good copies stay', async () => {
  const { userData } = till;
  const good = await till.ask('sys:backup', null, shop.admin);
  const db = getDb();
  const root = "SELECT rootpage FROM sqlite_master WHERE name = 'shifts'";
  const page = db.prepare(root).pluck().get() as number;
  const size = db.pragma('page_size', { simple: true }) as number;
  closeDb();
  const file = openSync(join(userData, 'data', 'orvane-pos.db'), 'r+');
  writeSync(file, Buffer.alloc(size, 'x'), 0, size, (page - 1) * size);
  closeSync(file);

  expect(await till.invoke('sys:backup', null, shop.admin)).toEqual({
    ok: false,
    error: expect.stringContaining("This shop's data is damaged."),
  });
  expect(readdirSync(dirname(good)).sort()).toEqual([
    basename(good),
    `${basename(good)}.media.json`,
  ]);
});
