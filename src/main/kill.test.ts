import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import Database from 'better-sqlite3';
import { afterAll, beforeAll, expect, test } from 'vitest';

const busyTill = join(import.meta.dirname, '../../test/busy-till.ts');
let userData: string;

beforeAll(() => {
  userData = mkdtempSync(join(tmpdir(), 'killed-'));
});
afterAll(() => rmSync(userData, { recursive: true }));

/** Lets a till sell for some moments, kills it and answers the sales that it had answered. */
async function sellAndKill(): Promise<string[]> {
  const till = fork(busyTill, [userData], {
    execArgv: ['--import', 'tsx'],
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
  });
  const ended = once(till, 'close');
  const sales: string[] = [];
  till.on('message', (sale: string) => sales.push(sale));
  await Promise.race([once(till, 'message'), ended]);
  await wait(Math.random() * 100);
  till.kill('SIGKILL');
  await ended;
  return sales;
}

function check(file: string) {
  const db = new Database(file);
  const rows = (sql: string) => db.prepare(sql).pluck().all();
  const found = {
    health: [...rows('PRAGMA integrity_check'), ...rows('PRAGMA foreign_key_check')],
    // Each part of a sale stands for all of them: a change is there whole or not at all.
    paid: rows("SELECT id FROM orders WHERE status = 'paid' ORDER BY id"),
    payments: rows('SELECT order_id FROM payments ORDER BY order_id'),
    queued: rows('SELECT entity_id FROM sync_outbox ORDER BY entity_id'),
  };
  db.close();
  expect(found).toEqual({
    health: ['ok'],
    paid: found.paid,
    payments: found.paid,
    queued: found.paid,
  });
  return found.paid;
}

test('a till killed at any moment keeps every sale that it answered, and whole backups', async () => {
  const answered: string[] = [];
  for (let round = 0; round < 4; round++) {
    answered.push(...(await sellAndKill()));
    expect(check(join(userData, 'data', 'orvane-pos.db'))).toEqual(
      expect.arrayContaining(answered),
    );
  }
  expect(answered.length).toBeGreaterThanOrEqual(4);
  const backups = join(userData, 'backups');
  for (const name of readdirSync(backups)) if (name.endsWith('.db')) check(join(backups, name));
});
