// A new owner's first day in the real window: sign-up, one sale, its receipt and the day's report.
import { type BusinessType, profileFor } from '@shared/business';
import { expect, onTestFinished, vi } from 'vitest';
import { ASHA, OWNER_PIN, startVendor } from './online';
import { signIn } from './shop';
import { signUpAndCreateShop } from './sign-up';
import { TRADES } from './trades';
import {
  button,
  dialogsClosed,
  goTo,
  inDialog,
  labelled,
  page,
  payCash,
  see,
  startWindow,
} from './window';

const TAX_PERCENT = 10;

const rupees = (amount: number) =>
  `Rs ${amount.toLocaleString('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 2 })}`;

/** Waits for the figure that stands under or beside this label. */
const seeFigure = (label: string, value: string) =>
  page.getByText(label, { exact: true }).locator('..').getByText(value, { exact: true }).waitFor();

/** Picks a time zone where it is about noon, so that the day can't end during the test. */
export function moveToNoon(): void {
  const hoursAhead = 12 - new Date().getUTCHours();
  vi.stubEnv('TZ', `Etc/GMT${hoursAhead > 0 ? '-' : '+'}${Math.abs(hoursAhead)}`);
}

async function payWithChange(total: number): Promise<void> {
  const tendered = Math.floor(total / 10) * 10 + 10;
  await payCash(String(tendered));
  await seeFigure('Change due', rupees(tendered - total));
  await inDialog('Start the next sale').click();
  await see('Nothing on this ticket yet');
}

export async function workDay(type: BusinessType): Promise<void> {
  const { ringUp, pay = payWithChange, lines, subtotal, stock = {} } = TRADES[type];
  const tax = (subtotal * TAX_PERCENT) / 100;
  const total = subtotal + tax;
  moveToNoon();
  const server = await startVendor();
  onTestFinished(server.stop);
  const till = await startWindow();
  onTestFinished(till.stop);
  // Animations are drawn in software here, and would slow the tests that run alongside.
  await page.emulateMedia({ reducedMotion: 'reduce' });
  const logged: string[] = [];
  page.on('console', (message) => logged.push(message.text()));
  page.on('pageerror', (error) => logged.push(String(error)));

  const trade = profileFor(type).label;
  await signUpAndCreateShop(page, ASHA, { trade, shop: 'Lakeside', pin: OWNER_PIN });
  await goTo('Settings');
  await labelled('Default rate').fill(String(TAX_PERCENT));
  await button('Save all settings').click();
  await see('Settings saved.');
  await goTo('Register');
  await button(/^Place Order/).waitFor();

  await ringUp();
  await button(`Place Order ${rupees(total)}`).click();
  await pay(total);

  await goTo('Receipts');
  await see('1 receipt on this terminal');
  await page.getByRole('row', { name: rupees(total) }).click();
  const receipt = page.getByRole('dialog');
  await receipt.getByText('paid', { exact: true }).waitFor();
  for (const line of lines) await receipt.getByText(line).waitFor();
  await page.keyboard.press('Escape');
  await dialogsClosed();

  await goTo('Reports');
  await seeFigure('Gross sales', rupees(total));
  await seeFigure('Sales Tax', rupees(tax));
  await seeFigure('Expected cash', rupees(total));

  const owner = await signIn(till, OWNER_PIN);
  const { items } = await till.ask('catalog:products', { materials: 'all' }, owner);
  expect(Object.fromEntries(items.map((item) => [item.name, item.stockQty]))).toMatchObject(stock);
  expect(logged).toEqual([]);
}
