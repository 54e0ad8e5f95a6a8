// Disk and database failures: the till says what to do, and recovers once that is done.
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
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { openShop, PINS } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { getDb } from '../../database/store';
import { failureText } from './failure';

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

/** Edits the database through a separate connection, as another version of the till would. */
function editDatabase(statements: string): void {
  const db = new Database(file);
  db.exec(statements);
  db.close();
}

/** Follows the instructions of the "data is damaged" message. */
function restoreBackup(): void {
  const backups = join(userData, 'backups');
  const copies = readdirSync(backups).filter((name) => name.endsWith('.db'));
  rmSync(join(userData, 'data'), { recursive: true });
  mkdirSync(join(userData, 'data'));
  copyFileSync(join(backups, copies.sort().at(-1) as string), file);
}

const isRoot = process.getuid?.() === 0;
const NOBODY = 65534;

it.each<[string, () => void, () => void, string]>([
  [
    'damaged',
    () => writeFileSync(file, 'x'.repeat(8192)),
    restoreBackup,
    "This shop's data is damaged.",
  ],
  [
    'changed by a newer till',
    () => editDatabase('PRAGMA user_version = 99; ALTER TABLE users RENAME TO people'),
    () => editDatabase('ALTER TABLE people RENAME TO users'),
    "A newer Pelluvo has changed this shop's data.",
  ],
  [
    'write-protected',
    () => {
      chmodSync(file, 0o444);
      // Root ignores file permissions.
      if (isRoot) process.seteuid?.(NOBODY);
    },
    () => {
      if (isRoot) process.seteuid?.(0);
      chmodSync(file, 0o644);
    },
    'Pelluvo is not allowed to write to',
  ],
])(
  'explains a database that is %s, and recovers once it is repaired',
  async (_, damage, repair, message) => {
    damage();
    till = await startTill({ userData });
    const refused = await till.invoke('auth:loginPin', { pin: PINS.admin });
    repair();
    expect(refused).toEqual({ ok: false, error: expect.stringContaining(message) });
    expect(await till.ask('auth:loginPin', { pin: PINS.admin })).toMatchObject({ ok: true });
  },
);

it('rolls back a sale on a full disk, and accepts the next once there is space', async () => {
  till = await startTill();
  const { cashier } = await openShop(till);
  const lines = [{ name: 'Tea', qty: 1, unitPrice: 3 }];
  const sell = () =>
    till.invoke('orders:save', { businessType: 'retail', mode: 'retail', lines }, cashier);

  getDb().pragma('max_page_count = 1');
  let saved = 0;
  let reply = await sell();
  for (; reply.ok; reply = await sell()) saved++;
  expect(reply.error).toBe(
    'The disk is full. Remove files that you no longer need, then try again.',
  );
  expect(await till.ask('orders:list', {}, cashier)).toMatchObject({ total: saved });

  getDb().pragma('max_page_count = 100000');
  expect((await sell()).ok).toBe(true);
});

// Only Windows refuses to write or replace such a file.
it.each([
  { code: 'EBUSY', syscall: 'open', path: 'receipt.pdf' },
  { code: 'EPERM', syscall: 'rename', path: 'receipt.pdf.part', dest: 'receipt.pdf' },
])('names the file that another program holds open: $code', (held) => {
  expect(failureText(Object.assign(new Error(held.code), held))).toBe(
    '"receipt.pdf" is open in another program. Close it there, then try again.',
  );
});
