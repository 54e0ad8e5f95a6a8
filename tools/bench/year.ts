// A shop after its first year: 200,000 orders of 20,000 products, with covers, payments and stock moves.
import { createHash } from 'node:crypto';
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { MIGRATIONS } from '../../src/main/database/migrations';
import { backupDir, getDb } from '../../src/main/database/store';
import { appDir } from '../../src/main/platform/app';
import { ASHA, openBusiness, startVendor } from '../../test/online';
import { signIn } from '../../test/shop';
import { startTill, type TestTill } from '../../test/till';
import { insertYear } from './year-rows';

const CASHIER_PIN = '1001';
const MANAGER_PIN = '1005';

const STAFF = [
  { name: 'Sam Silva', pin: CASHIER_PIN, role: 'cashier' },
  { name: 'Ella Brown', pin: '1002', role: 'cashier' },
  { name: 'Ravi Kumar', pin: '1003', role: 'cashier' },
  { name: 'Mei Chen', pin: '1004', role: 'cashier' },
  { name: 'Noor Haddad', pin: MANAGER_PIN, role: 'manager' },
] as const;

async function buildYear(userData: string): Promise<void> {
  const server = await startVendor();
  const till = await startTill({ userData });
  let backups: string;
  try {
    await till.ask('account:signup', ASHA);
    const { token } = await openBusiness(till, 'Corner Pantry', 'retail');
    for (const person of STAFF) await till.ask('staff:create', person, token);
    insertYear(getDb());
    backups = backupDir();
  } finally {
    await till.stop();
    await server.stop();
  }
  // The backup taken at quit would double the folder's size.
  rmSync(backups, { recursive: true, force: true });
}

/** Returns the shop's user-data folder. It is rebuilt each day and when the schema or rows change. */
export async function yearOfSales(): Promise<string> {
  const folder = join(appDir, '.till', 'bench-year');
  const version = createHash('sha256')
    .update(`${new Date().toDateString()} ${MIGRATIONS.length}`)
    .update(readFileSync(join(import.meta.dirname, 'year-rows.ts')))
    .digest('hex');
  const marker = join(folder, `built-${version}`);
  if (existsSync(marker)) return folder;
  console.error('Writing a year of sales …');
  rmSync(folder, { recursive: true, force: true });
  mkdirSync(folder, { recursive: true });
  await buildYear(folder);
  writeFileSync(marker, '');
  return folder;
}

/** Starts a till on a copy of the year, which is deleted when the process exits. */
export async function startYearTill({
  window = false,
} = {}): Promise<{ till: TestTill; cashier: string; manager: string }> {
  const year = await yearOfSales();
  const userData = mkdtempSync(join(tmpdir(), 'year-'));
  process.once('exit', () => rmSync(userData, { recursive: true, force: true }));
  // The start benchmark leaves a browser profile behind, which is large and not needed here.
  cpSync(year, userData, { recursive: true, filter: (path) => path !== join(year, 'browser') });
  const till = await startTill({ userData, window });
  return {
    till,
    cashier: await signIn(till, CASHIER_PIN),
    manager: await signIn(till, MANAGER_PIN),
  };
}
