/*
 * Runs a till in a child process, kills it at a random moment and then inspects the database it
 * left behind. Four rounds share one data folder, so each later round starts from the files of a
 * killed till. The child reports a sale's id by message, and each id received must still be in the
 * database after that kill and the later ones.
 */
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import Database from 'better-sqlite3';
import { afterAll, beforeAll, expect, it } from 'vitest';

const busyTill = join(import.meta.dirname, '../../test/busy-till.ts');
let userData: string;

beforeAll(() => {
  userData = mkdtempSync(join(tmpdir(), 'killed-'));
});
afterAll(() => rmSync(userData, { recursive: true }));

/** Lets a till sell briefly, kills it, and returns the ids of the sales it had confirmed. */
async function sellAndKill(): Promise<string[]> {
  const till = fork(busyTill, [userData], {
    execArgv: ['--import', 'tsx'],
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
  });
  const ended = once(till, 'close');
  const sales: string[] = [];
  till.on('message', (sale: string) => sales.push(sale));
  // Waiting for the first sale gives each round something to check; `ended` keeps a child that
  // fails early from hanging the test.
  await Promise.race([once(till, 'message'), ended]);
  await wait(Math.random() * 100);
  till.kill('SIGKILL');
  // The database is opened only once the process is gone.
  await ended;
  return sales;
}

function checkDatabase(file: string) {
  const db = new Database(file);
  const rows = (sql: string) => db.prepare(sql).pluck().all();
  const contents = {
    health: [...rows('PRAGMA integrity_check'), ...rows('PRAGMA foreign_key_check')],
    // An order, its payment and its outbox row are written together or not at all.
    paid: rows("SELECT id FROM orders WHERE status = 'paid' ORDER BY id"),
    payments: rows('SELECT order_id FROM payments ORDER BY order_id'),
    queued: rows('SELECT entity_id FROM sync_outbox ORDER BY entity_id'),
  };
  db.close();
  // `foreign_key_check` returns no rows when all is well, which leaves just `ok`. The lists are
  // sorted but keep duplicates, so a second payment for one order fails too.
  expect(contents).toEqual({
    health: ['ok'],
    paid: contents.paid,
    payments: contents.paid,
    queued: contents.paid,
  });
  return contents.paid;
}

it('keeps every confirmed sale and only intact backups when killed at any moment', async () => {
  const confirmed: string[] = [];
  for (let round = 0; round < 4; round++) {
    confirmed.push(...(await sellAndKill()));
    // The database may hold more than was confirmed, as the kill can fall between a commit and its
    // message.
    expect(checkDatabase(join(userData, 'data', 'orvane-pos.db'))).toEqual(
      expect.arrayContaining(confirmed),
    );
  }
  expect(confirmed.length).toBeGreaterThanOrEqual(4);
  const backups = join(userData, 'backups');
  for (const name of readdirSync(backups))
    if (name.endsWith('.db')) checkDatabase(join(backups, name));
});
