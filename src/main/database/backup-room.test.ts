// Backups on a disk that is nearly full.
import {
  closeSync,
  openSync,
  readdirSync,
  rmSync,
  truncateSync,
  utimesSync,
  writeSync,
} from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openShop, type ShopTokens } from '../../../test/shop';
import { startTill, type TestTill } from '../../../test/till';
import { backupDir, closeDb, getDb, mediaDir } from './store';

const MEGABYTE = 1e6;
const RESERVE = 200 * MEGABYTE;

const disk = vi.hoisted(() => ({ freeBytes: Infinity }));
vi.mock('node:fs/promises', async (original) => ({
  ...(await original<typeof import('node:fs/promises')>()),
  statfs: async () => ({ bavail: disk.freeBytes, bsize: 1 }),
}));

let till: TestTill;
let shop: ShopTokens;

const createFile = (file: string, megabytes: number) => {
  closeSync(openSync(file, 'w'));
  truncateSync(file, megabytes * MEGABYTE);
};

/** A shop with 30 MB of pictures, which take 40 MB of a backup, and five older backups of 30 MB. */
beforeEach(async () => {
  till = await startTill();
  shop = await openShop(till);
  createFile(join(mediaDir(), 'cups.png'), 30);
  for (let day = 1; day <= 5; day++) {
    const copy = join(backupDir(), `day-${day}.db`);
    createFile(copy, 10);
    createFile(`${copy}.media.json`, 20);
    utimesSync(copy, day, day);
  }
});
afterEach(async () => {
  disk.freeBytes = Infinity;
  // The last backup would take long with it.
  rmSync(join(mediaDir(), 'more.png'), { force: true });
  await till.stop();
});

const backUp = () => till.invoke('sys:backup', null, shop.admin);
const getProblem = async () => (await till.ask('sys:backupStatus', null, shop.manager)).problem;
const older = () =>
  readdirSync(backupDir()).filter((name) => name.startsWith('day-') && name.endsWith('.db'));

it('deletes only as many old backups as a new one needs', async () => {
  disk.freeBytes = RESERVE + 5 * MEGABYTE;
  expect(await backUp()).toMatchObject({ ok: true });
  expect(older()).toEqual(['day-3.db', 'day-4.db', 'day-5.db']);
  expect(readdirSync(backupDir())).toHaveLength(8);
  expect(await getProblem()).toBeNull();
});

it('leaves out the media when they would not fit beside two older backups, and says so', async () => {
  createFile(join(mediaDir(), 'more.png'), 300);
  disk.freeBytes = RESERVE + 5 * MEGABYTE;
  const reply = await backUp();
  expect(reply).toMatchObject({ ok: true });
  expect(older()).toHaveLength(5);
  expect(readdirSync(backupDir())).toHaveLength(11);
  expect(await getProblem()).toMatch(/^The pictures don't fit .* Free 3\d\d MB to include them\.$/);
});

it('writes and deletes nothing when not even the database fits', async () => {
  disk.freeBytes = 50 * MEGABYTE;
  const error = expect.stringMatching(/^There is no room for a backup\. Free 6\d MB/);
  expect(await backUp()).toEqual({ ok: false, error });
  expect(await getProblem()).toEqual(error);
  expect(readdirSync(backupDir())).toHaveLength(10);
});

it('deletes no old backup for a damaged database', async () => {
  const root = "SELECT rootpage FROM sqlite_master WHERE name = 'shifts'";
  const page = getDb().prepare(root).pluck().get() as number;
  const file = getDb().name;
  closeDb();
  const handle = openSync(file, 'r+');
  writeSync(handle, Buffer.alloc(4096, 'x'), 0, 4096, (page - 1) * 4096);
  closeSync(handle);
  disk.freeBytes = RESERVE + 5 * MEGABYTE;
  expect(await backUp()).toMatchObject({ ok: false, error: expect.stringContaining('damaged') });
  expect(older()).toHaveLength(5);
  expect(await getProblem()).toContain('damaged');
});
