/*
 * Runs real backups and exports against a test till and checks the files they leave on disk. A
 * fresh till and shop are set up before each test and stopped after it. Some calls go through the
 * till's own requests, others straight to the backup functions, and both work on the same open
 * database. Several tests start a copy without awaiting it, so that writes, an export or a change
 * of business fall into its run; others set file dates, leave partial files or overwrite a page
 * first.
 */
import { spawnSync } from 'node:child_process';
import { createHash, randomBytes } from 'node:crypto';
import {
  closeSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  openSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
  writeSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, expect, it, onTestFinished } from 'vitest';
import { openShop, type ShopTokens } from '../../../test/shop';
import { startTill, type TestTill } from '../../../test/till';
import { backUpIfDue, checkIfLeftOpen, exportDatabase } from './backup';
import { RESTORED_KEY } from './backup-copy';
import { pruneBackups } from './backup-folder';
import { backupDir, closeDb, getDb, mediaDir, selectShopData } from './store';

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

/**
 * Opens the copy read-only, so that looking at it can't change the bytes whose checksum the
 * sidecar holds. Throws when the copy has no sidecar.
 */
function readCopy(copy: string) {
  const db = new Database(copy, { readonly: true });
  const health = db.pragma('integrity_check', { simple: true });
  const customers = db.prepare('SELECT count(*) FROM customers').pluck().get();
  const isMarked =
    db.prepare('SELECT 1 FROM settings WHERE key = ?').get(RESTORED_KEY) !== undefined;
  db.close();
  const sidecar = JSON.parse(readFileSync(`${copy}.media.json`, 'utf8')) as Sidecar;
  return { health, customers, isMarked, sidecar };
}

it('takes an intact backup, with its media, while the till is writing', async () => {
  // The film spans four chunks of 524,288 bytes. That size is not a multiple of three, so base64
  // groups straddle the chunk borders, and encoding each chunk by itself would put padding in the
  // middle of the data.
  const pictures = { 'film.mp4': randomBytes(2_000_001), 'tea.png': Buffer.from('a picture') };
  for (const [name, bytes] of Object.entries(pictures)) {
    writeFileSync(join(mediaDir(), name), bytes);
  }
  // A sidecar holds regular files only, so this folder must neither appear in it nor make the
  // backup fail.
  mkdirSync(join(mediaDir(), 'folder'));
  // Not awaited, so that the fifty writes below compete with the copy.
  const backup = till.ask('sys:backup', null, shop.admin);
  for (let guest = 0; guest < 50; guest++) {
    await till.ask('customers:create', { name: `Guest ${guest}` }, shop.cashier);
  }
  const copy = await backup;
  const { health, isMarked, sidecar } = readCopy(copy);
  expect([health, isMarked]).toEqual(['ok', true]);
  expect(sidecar).toMatchObject({
    format: 'pelluvo-native-media',
    version: 1,
    identity: null,
    databaseSha256: sha256(readFileSync(copy)),
  });
  // Sorted, because the order of a folder listing is not guaranteed.
  expect(sidecar.files.sort((a, b) => (a.name < b.name ? -1 : 1))).toEqual(
    Object.entries(pictures).map(([name, bytes]) => ({
      name,
      data: bytes.toString('base64'),
      sha256: sha256(bytes),
    })),
  );
});

it('removes the partial files of a killed backup and never counts them as copies', async () => {
  const folder = join(till.userData, 'backups');
  mkdirSync(folder, { recursive: true });
  // Fifteen is one more than the number of backups kept, so counting these as copies would set off
  // pruning.
  for (let copy = 0; copy < 15; copy++) {
    writeFileSync(join(folder, `orvane-pos-wreck-${copy}.db.part`), 'half');
    writeFileSync(join(folder, `orvane-pos-wreck-${copy}.db.part-journal`), 'half');
  }
  const first = await till.ask('sys:backup', null, shop.admin);
  await till.ask('sys:backup', null, shop.admin);
  expect(existsSync(first)).toBe(true);
  // Two copies with a sidecar each; the thirty partial files are gone.
  expect(readdirSync(folder)).toHaveLength(4);

  pruneBackups(1, folder);
  expect(existsSync(first)).toBe(false);
  expect(readdirSync(folder)).toHaveLength(2);
});

it('copies the business that was open at the request, and audits it in no other', async () => {
  const backup = till.ask('sys:backup', null, shop.admin);
  const target = join(till.userData, 'export.db');
  // Captures the open database before its first await, so the switch on the next line comes too
  // late to affect it.
  const exported = exportDatabase(target);
  await selectShopData('other', 'https://vendor.test', 'owner');
  await exported;
  for (const copy of [await backup, target]) {
    const db = new Database(copy, { readonly: true });
    expect(db.prepare('SELECT count(*) FROM users').pluck().get()).toBe(3);
    db.close();
    expect(readCopy(copy).sidecar.identity).toBeNull();
  }
  // By now `getDb` returns the other business, where an audit entry for this backup would be
  // wrong.
  expect(getDb().prepare('SELECT count(*) FROM audit_log').pluck().get()).toBe(0);
});

it('exports the latest write during a backup', async () => {
  const backup = till.ask('sys:backup', null, shop.admin);
  await till.ask('customers:create', { name: 'Just now' }, shop.cashier);
  const target = join(till.userData, 'export.db');
  // Waits in the queue behind the backup and reads the database only when its turn comes, so it
  // includes the new customer.
  await exportDatabase(target);
  await backup;
  expect(readCopy(target)).toMatchObject({ health: 'ok', customers: 1 });
});

it('backs up when the newest backup is older than six hours, and never an empty business', async () => {
  const countBackups = () => readdirSync(backupDir()).filter((name) => name.endsWith('.db')).length;
  const changeAge = (hours: number) => {
    const time = new Date(Date.now() - hours * 3_600_000);
    // A backup's age is the modification time of its file, so changing that is enough to make it
    // old.
    for (const name of readdirSync(backupDir())) utimesSync(join(backupDir(), name), time, time);
  };
  await backUpIfDue();
  await backUpIfDue();
  expect(countBackups()).toBe(1);
  changeAge(6.1);
  await backUpIfDue();
  expect(countBackups()).toBe(2);
  // The clock was wrong when these were written.
  changeAge(-9000);
  // With all dates in the future the age is negative, which makes a backup due. The second call
  // finds the one just written, although the future ones sort before it, and adds nothing: two
  // copies become three.
  await backUpIfDue();
  await backUpIfDue();
  expect(countBackups()).toBe(3);

  // This business has no users, so the automatic backup skips it.
  await selectShopData('empty', 'https://vendor.test', 'owner');
  await backUpIfDue();
  expect(countBackups()).toBe(0);
});

it("refuses to export onto the till's own files, however the path is written", async () => {
  writeFileSync(join(till.userData, 'device-id'), 'till-1');
  symlinkSync(join(till.userData, 'data'), join(till.userData, 'link'), 'junction');
  // The first four lead to the live database's folder once links and case are evened out, and that
  // folder is refused as a whole. The last is refused as an existing file in the user-data folder.
  const names = [
    'data/orvane-pos.db',
    'DATA/Orvane-POS.db',
    'data/orvane-pos.db-wal',
    'link/orvane-pos.db',
    'device-id',
  ];
  for (const name of names) {
    await expect(exportDatabase(join(till.userData, name)), name).rejects.toThrow(
      'Choose another name',
    );
  }
});

it('keeps the live database locked against other programs after an export', async () => {
  await exportDatabase(join(till.userData, 'export.db'));
  // Locks are per process, so only another process can tell whether they are still held.
  const takeOver = `
    const db = new (require('better-sqlite3'))(process.argv[1], { timeout: 0 });
    db.pragma('locking_mode = EXCLUSIVE');
    db.prepare('SELECT 1 FROM users').get();`;
  const { stderr } = spawnSync(process.execPath, ['-e', takeOver, getDb().name]);
  expect(String(stderr)).toContain('SQLITE_BUSY');
});

it('leaves no partial files when an export fails', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'export-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // A folder in the target's place lets the copy itself succeed and makes the final rename fail,
  // when there is a finished draft to clean up.
  mkdirSync(join(folder, 'taken.db'));
  await expect(exportDatabase(join(folder, 'taken.db'))).rejects.toThrow();
  expect(readdirSync(folder)).toEqual(['taken.db']);
});

const DAMAGED = expect.stringContaining("This shop's data is damaged.");

/** Overwrites a page that the till hardly ever reads. Closes the database and returns its file. */
function damageDatabase(): string {
  const db = getDb();
  const root = "SELECT rootpage FROM sqlite_master WHERE name = 'shifts'";
  const page = db.prepare(root).pluck().get() as number;
  const size = db.pragma('page_size', { simple: true }) as number;
  // Closed before the write, so that no cached page or write-ahead log hides the damage.
  closeDb();
  const file = openSync(db.name, 'r+');
  // Pages are numbered from 1: with 4096-byte pages, page 5 starts at byte 16384.
  writeSync(file, Buffer.alloc(size, 'x'), 0, size, (page - 1) * size);
  closeSync(file);
  return db.name;
}

it('refuses to back up a corrupt database and keeps the good copies', async () => {
  const good = await till.ask('sys:backup', null, shop.admin);
  damageDatabase();
  expect(await till.invoke('sys:backup', null, shop.admin)).toEqual({ ok: false, error: DAMAGED });
  expect(readdirSync(dirname(good)).sort()).toEqual([
    basename(good),
    `${basename(good)}.media.json`,
  ]);
});

it('looks for damage after a run that did not close the database', async () => {
  const findDamage = async () => {
    await checkIfLeftOpen();
    return till.ask('sys:damage', null, shop.cashier);
  };
  const file = damageDatabase();
  // The file is damaged already, but it was closed properly, so nothing checks it.
  expect(await findDamage()).toBeNull();
  closeDb();
  // A clean close removes the write-ahead log, so one beside the file passes for an interrupted
  // run.
  writeFileSync(`${file}-wal`, '');
  expect(await findDamage()).toEqual(DAMAGED);
});

it.each([
  ['missing', (file: string) => renameSync(file, `${file}.copy`)],
  ['empty', (file: string) => writeFileSync(file, '')],
])('opens no new business when the database is %s but has backups', async (_, lose) => {
  const { name } = getDb();
  await till.ask('sys:backup', null, shop.admin);
  closeDb();
  lose(name);
  expect(await till.invoke('auth:count')).toEqual({ ok: false, error: DAMAGED });
  // Holds for both cases: the file is still missing or still empty, so no new database was created
  // in its place.
  expect(statSync(name, { throwIfNoEntry: false })?.size ?? 0).toBe(0);
});

it('keeps a new backup when the clock was set back behind the older ones', async () => {
  const nextYear = new Date(Date.now() + 365 * 86_400_000);
  for (let count = 0; count < 14; count++) {
    const older = join(backupDir(), `orvane-pos-${count}.db`);
    writeFileSync(older, '');
    utimesSync(older, nextYear, nextYear);
  }
  // This makes fifteen copies, and by date the new one is the oldest. It is kept as the latest,
  // which leaves thirteen places for the other fourteen, so one of those goes.
  const copy = await till.ask('sys:backup', null, shop.admin);
  const kept = readdirSync(backupDir()).filter((name) => name.endsWith('.db'));
  expect(kept).toHaveLength(14);
  expect(kept).toContain(basename(copy));
});
