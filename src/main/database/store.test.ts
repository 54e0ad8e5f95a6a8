import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { configureShell } from '../platform/app';
import {
  activeShopIdentity,
  closeDb,
  getDb,
  mediaDir,
  runMigrations,
  selectShopData,
  shopIdentity,
} from './store';

const SERVER = 'https://vendor.test';
let userData: string;

beforeEach(() => {
  userData = mkdtempSync(join(tmpdir(), 'store-'));
  configureShell({ userData });
});
afterEach(() => {
  closeDb();
  rmSync(userData, { recursive: true });
});

const addCustomer = (name: string) =>
  getDb().prepare('INSERT INTO customers (id, name, created_at) VALUES (?, ?, 1)').run(name, name);
const customers = (db = getDb()) => db.prepare('SELECT name FROM customers').pluck().all();

it("keeps each business's data apart, and reuses its connection on return", async () => {
  await selectShopData('a', SERVER, 'owner');
  const a = getDb();
  addCustomer('Ana');
  await selectShopData('b', SERVER, 'owner');
  expect(customers()).toEqual([]);
  await selectShopData('a', SERVER, 'owner');
  expect(getDb()).toBe(a);
  expect(customers()).toEqual(['Ana']);

  closeDb();
  expect(activeShopIdentity()).toEqual(shopIdentity('a', SERVER, 'owner'));
  await expect(selectShopData('', SERVER, 'owner')).rejects.toThrow(
    'A verified shop and owner are required.',
  );
});

it('moves legacy data into its business, even after a failed first attempt', async () => {
  addCustomer('Early');
  writeFileSync(join(mediaDir(), 'logo.png'), 'logo');
  const { key } = shopIdentity('old', SERVER, 'owner');
  const shop = join(userData, 'shops', key);
  // A file in place of the media folder makes the first attempt fail after the database is copied.
  mkdirSync(shop, { recursive: true });
  writeFileSync(join(shop, 'media'), '');
  await expect(selectShopData('new', SERVER, 'owner', 'old')).rejects.toThrow();
  expect(activeShopIdentity()).toBeNull();
  addCustomer('Late');

  rmSync(join(shop, 'media'));
  await selectShopData('old', SERVER, 'owner', 'old');
  expect(customers()).toEqual(['Early', 'Late']);
  expect(readFileSync(join(mediaDir(), 'logo.png'), 'utf8')).toBe('logo');
});

it.each([
  'not json',
  '{"key":"abc"}',
  `{"key":"${'A'.repeat(64)}","shopId":"","server":"","ownerId":""}`,
])('rejects a damaged selection (%s) instead of falling back to the unscoped data', (text) => {
  writeFileSync(join(userData, 'active-shop.json'), text);
  for (let tries = 0; tries < 2; tries++) {
    expect(() => getDb()).toThrow('The saved shop selection is invalid.');
  }
  expect(existsSync(join(userData, 'data'))).toBe(false);
});

it('rolls back a failed migration and names it', () => {
  const db = new Database(':memory:');
  runMigrations(db);
  db.pragma('user_version = 19');
  expect(() => runMigrations(db)).toThrow(/^Migration 20 failed: /);
  expect(db.pragma('user_version', { simple: true })).toBe(19);

  db.pragma('user_version = 99');
  runMigrations(db);
  expect(db.pragma('user_version', { simple: true })).toBe(99);
});
