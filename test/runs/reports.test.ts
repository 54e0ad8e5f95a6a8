// An owner's end of day in the real window: the dashboard, GST, two branches and both PDFs.
import { execFileSync } from 'node:child_process';
import { readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { DAY_MS } from '@shared/days';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { getDb } from '../../src/main/database/store';
import { routes } from '../../src/main/dispatcher';
import { OWNER_PIN } from '../online';
import { scan } from '../scanner';
import { PINS, signIn } from '../shop';
import { closeShopWindow, openShopWindow, till, token } from '../shop-window';
import { button, link, page, reloadAsOwner, see, signInAs } from '../window';

// A zone where it is now about noon, so that the day can't end during the test.
const hoursAhead = 12 - new Date().getUTCHours();
process.env.TZ = `Etc/GMT${hoursAhead > 0 ? '-' : '+'}${Math.abs(hoursAhead)}`;

let downloads: string;

/** Sells teas at 10 each plus 10% tax, for cash. */
async function sell(token: string, customerName: string, qty: number, amount: number) {
  const lines = [{ name: 'Tea', qty, unitPrice: 10 }];
  const cart = { businessType: 'retail', mode: 'retail', lines, customerName } as const;
  const { id } = await till.ask('orders:save', cart, token);
  await till.ask('orders:tender', { orderId: id, method: 'cash', amount }, token);
}

beforeAll(async () => {
  await openShopWindow('Corner Pantry');
  downloads = join(till.userData, 'downloads');
  process.env.XDG_DOWNLOAD_DIR = downloads;
  await till.ask('settings:set', { taxRate: 10, taxLabel: 'GST', currencySymbol: '$' }, token);
  await reloadAsOwner();

  const north = await till.ask('branches:create', { name: 'North' }, token);
  await sell(token, 'Ana', 2, 50);
  await sell(await signIn(till, OWNER_PIN, undefined, north.id), 'Bo', 5, 100);
  // The reports page offers branches once the shop has had a website order.
  getDb().exec(`INSERT INTO orders (id, order_no, business_type, mode, user_id, status, created_at)
    VALUES ('api-1', 'W1', 'retail', 'retail', 'website', 'void', 1)`);
});

afterAll(closeShopWindow);

const stat = (label: string) => page.locator('dl', { has: page.getByText(label, { exact: true }) });
const seeTile = (label: string, value: string) =>
  stat(label).getByText(value, { exact: true }).waitFor();
const chooseBranch = (label: string) =>
  page.getByRole('combobox', { name: 'Branch' }).selectOption({ label });

/** Makes a route fail until the returned function is called. */
function breakRoute(name: string): () => void {
  const entry = routes.get(name);
  if (!entry) throw new Error(`There is no route "${name}".`);
  const spy = vi.spyOn(entry, 'handler').mockRejectedValue(new Error('The disk is busy.'));
  return () => spy.mockRestore();
}

async function downloadPdfText(): Promise<string> {
  rmSync(downloads, { recursive: true, force: true });
  await button('Download PDF').click();
  await see('Report saved as PDF.');
  const [file = ''] = readdirSync(downloads);
  await page.getByText('Report saved as PDF.').waitFor({ state: 'hidden' });
  return execFileSync('pdftotext', ['-layout', join(downloads, file), '-'], {
    encoding: 'utf8',
  }).replace(/\s+/g, ' ');
}

it('shows each branch’s own figures, and compares them', async () => {
  await link('Dashboard').click();
  await seeTile('Total revenue', '$22.00');

  const repair = breakRoute('reports:dashboard');
  await chooseBranch('North');
  await see('The figures could not be loaded.');
  expect(await stat('Total revenue').innerText()).not.toContain('$22.00');
  repair();
  await button('Refresh').click();
  await seeTile('Total revenue', '$55.00');
  // Tax is filed for the whole business, whichever branch is shown.
  await see(/2 bills · all branches/);

  await chooseBranch('Compare branches');
  await see('North leads with $55.00, 71% of all sales.');
  await chooseBranch('All branches');
  await seeTile('Total revenue', '$77.00');
});

it('records one GST payment despite a scan and a double tap, and prints what the card shows', async () => {
  await seeTile('Still to pay', '$7.00');
  await button('Record a payment').click();
  await page.getByLabel('CGST paid').fill('');
  await page.getByLabel('IGST paid').fill('3.5');
  await scan(page, '40063813');
  await see('That scan was not used.');
  await button('Save $7.00').dblclick();
  await seeTile('Still to pay', '$0.00');

  await button('Record a payment').click();
  expect(await page.getByLabel('CGST paid').inputValue()).toBe('');
  await button('Cancel').click();

  const text = await downloadPdfText();
  for (const row of [
    'Corner Pantry · All branches ·',
    'Gross sales $77.00',
    'GST collected $7.00',
    'Paid for this period $7.00',
    '10% on $70.00',
  ]) {
    expect(text).toContain(row);
  }
});

it('prints a branch’s drawer and bills, and never another period’s figures', async () => {
  await link('Reports').click();
  await seeTile('Expected cash', '$77.00');
  await chooseBranch('North');
  await seeTile('Expected cash', '$55.00');
  const text = await downloadPdfText();
  for (const row of [
    'Corner Pantry · North ·',
    'Branch North',
    'Expected cash in drawer $55.00',
    'Discounts (already off gross sales) $0.00',
    'paid · Bo',
    'and money on the day it moved.',
  ]) {
    expect(text).toContain(row);
  }
  expect(text).not.toContain('Ana');

  await button('GST (CGST/SGST)').click();
  await button('Remove this payment').click();
  await button('Remove').click();
  await seeTile('Still to pay', '$5.00');

  const repair = breakRoute('reports:z');
  await button('Yesterday').click();
  await button('Try again').waitFor();
  expect(await button('Download PDF').isDisabled()).toBe(true);
  repair();
});

it('shows a manager every branch, and a day that has payments but no bills', async () => {
  await till.ask('staff:create', { name: 'Noor', pin: PINS.manager, role: 'manager' }, token);
  // Two bills that were opened yesterday and paid today.
  getDb().exec(`UPDATE orders SET created_at = created_at - ${DAY_MS}`);
  const { items } = await till.ask('orders:list', { search: 'Ana' }, token);
  const orderId = items[0]?.id ?? '';
  await till.ask('orders:refund', { orderId, amount: 11, reason: 'Stale' }, token);
  await page.reload();
  await button('Open this branch: Main Branch').click();
  await signInAs({ name: 'Noor', pin: PINS.manager });

  await link('Dashboard').click();
  await see('Corner Pantry · All branches');
  await link('Reports').click();
  await seeTile('Gross sales', '$0.00');
  await seeTile('Expected cash', '$66.00');
  await button('Yesterday').click();
  await seeTile('GST', '$7.00');
  await seeTile('GST', 'CGST $3.00 · SGST $3.00 after refunds · $6.00 to pay');
  await seeTile('Expected cash', '$0.00');
});

it('starts each page of the audit trail at its top, and each period at its first page', async () => {
  const add = getDb().prepare(
    `INSERT INTO audit_log (id, action, entity_id, created_at) VALUES (?, 'order.voided', ?, ?)`,
  );
  for (let n = 0; n < 700; n++) add.run(`void ${n}`, `${n}`, Date.now() - (n % 2) * DAY_MS);
  await link('Reports').click();
  await button('Audit trail').click();
  await button('7 days').click();
  await button('Next').click();
  await see('Page 2 of 3');
  const { y } = (await page.getByText('order voided').first().boundingBox()) ?? {};
  expect(y).toBeGreaterThan(0);
  await button('Today').click();
  await see('Page 1 of 2');
});
