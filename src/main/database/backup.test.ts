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
import { afterEach, beforeEach, expect, it } from 'vitest';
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

function readCopy(copy: string) {
  const db = new Database(copy, { readonly: true });
  const health = db.pragma('integrity_check', { simple: true });
  const customers = db.prepare('SELECT count(*) FROM customers').pluck().get();
  db.close();
  const sidecar = JSON.parse(readFileSync(`${copy}.media.json`, 'utf8')) as Sidecar;
  return { health, customers, sidecar };
}

it('takes an intact backup, with its media, while the till is writing', async () => {
  writeFileSync(join(mediaDir(), 'tea.png'), 'a picture');
  mkdirSync(join(mediaDir(), 'folder'));
  const backup = till.ask('sys:backup', null, shop.admin);
  for (let guest = 0; guest < 50; guest++) {
    await till.ask('customers:create', { name: `Guest ${guest}` }, shop.cashier);
  }
  const copy = await backup;
  const { health, sidecar } = readCopy(copy);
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

it('removes the partial files of a killed backup and never counts them as copies', async () => {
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

it('copies the business that was open at the request, and audits it in no other', async () => {
  const backup = till.ask('sys:backup', null, shop.admin);
  const target = join(till.userData, 'export.db');
  const exported = exportDatabase(target);
  await selectShopData('other', 'https://vendor.test', 'owner');
  await exported;
  for (const copy of [await backup, target]) {
    const db = new Database(copy, { readonly: true });
    expect(db.prepare('SELECT count(*) FROM users').pluck().get()).toBe(3);
    db.close();
    expect(readCopy(copy).sidecar.identity).toBeNull();
  }
  expect(getDb().prepare('SELECT count(*) FROM audit_log').pluck().get()).toBe(0);
});

it('exports the latest write during a backup, and refuses to overwrite the live file', async () => {
  const backup = till.ask('sys:backup', null, shop.admin);
  await till.ask('customers:create', { name: 'Just now' }, shop.cashier);
  const target = join(till.userData, 'export.db');
  await exportDatabase(target);
  await backup;
  expect(readCopy(target)).toMatchObject({ health: 'ok', customers: 1 });
  await expect(exportDatabase(join(till.userData, 'data', 'orvane-pos.db'))).rejects.toThrow(
    'Choose another name',
  );
});

it('refuses to back up a corrupt database and keeps the good copies', async () => {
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
