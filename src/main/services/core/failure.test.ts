// A till whose disk or data fails: it says what to do, and works on once that is done.
import {
  chmodSync,
  copyFileSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { openShop, PINS } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { getDb } from '../../database/store';

let userData: string;
let file: string;
let till: TestTill;

beforeAll(async () => {
  userData = mkdtempSync(join(tmpdir(), 'failure-'));
  file = join(userData, 'data', 'orvane-pos.db');
  vi.spyOn(console, 'error').mockImplementation(() => {});
  till = await startTill({ userData });
  await openShop(till);
  await till.stop();
});
afterEach(() => till.stop());
afterAll(() => rmSync(userData, { recursive: true }));

/** Changes the data behind the till's back, as another version of it would. */
function change(statements: string): void {
  const db = new Database(file);
  db.exec(statements);
  db.close();
}

/** What the sentence about damaged data asks for. */
function restoreBackup(): void {
  const backups = join(userData, 'backups');
  const copies = readdirSync(backups).filter((name) => name.endsWith('.db'));
  rmSync(join(userData, 'data'), { recursive: true });
  mkdirSync(join(userData, 'data'));
  copyFileSync(join(backups, copies.sort().at(-1) as string), file);
}

const isRoot = process.getuid?.() === 0;
const NOBODY = 65534;

test.each<[string, () => void, () => void, string]>([
  [
    'damaged',
    () => writeFileSync(file, 'x'.repeat(8192)),
    restoreBackup,
    "This shop's data is damaged.",
  ],
  [
    'changed by a newer till',
    () => change('PRAGMA user_version = 99; ALTER TABLE users RENAME TO people'),
    () => change('ALTER TABLE people RENAME TO users'),
    "A newer Pelluvo has changed this shop's data.",
  ],
  [
    'write-protected',
    () => {
      chmodSync(file, 0o444);
      // Root may write everything.
      if (isRoot) process.seteuid?.(NOBODY);
    },
    () => {
      if (isRoot) process.seteuid?.(0);
      chmodSync(file, 0o644);
    },
    'Pelluvo is not allowed to write to',
  ],
])('data that is %s stops the till with a sentence, not for good', async (_, spoil, mend, said) => {
  spoil();
  till = await startTill({ userData });
  const refused = await till.invoke('auth:loginPin', { pin: PINS.admin });
  mend();
  expect(refused).toEqual({ ok: false, error: expect.stringContaining(said) });
  expect(await till.ask('auth:loginPin', { pin: PINS.admin })).toMatchObject({ ok: true });
});

test('a full disk refuses a sale whole, and takes the next one when there is room', async () => {
  till = await startTill();
  const { cashier } = await openShop(till);
  const lines = [{ name: 'Tea', qty: 1, unitPrice: 3 }];
  const sell = () =>
    till.invoke('orders:save', { businessType: 'retail', mode: 'retail', lines }, cashier);

  getDb().pragma('max_page_count = 1');
  let answered = 0;
  let reply = await sell();
  for (; reply.ok; reply = await sell()) answered++;
  expect(reply.error).toBe(
    'The disk is full. Remove files that you no longer need, then try again.',
  );
  expect(await till.ask('orders:list', {}, cashier)).toMatchObject({ total: answered });

  getDb().pragma('max_page_count = 100000');
  expect((await sell()).ok).toBe(true);
});
