// What the window shows when the till can't open its data.
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { startTill, type TestTill } from '../till';

let userData: string;
let till: TestTill;

beforeAll(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  userData = await mkdtemp(join(tmpdir(), 'failed-start-'));
  await writeFile(join(userData, 'active-shop.json'), '{"key":');
  // Also blocks the browser's profile folder, as a write-protected disk would.
  await writeFile(join(userData, 'browser'), '');
  till = await startTill({ userData, window: true });
});
afterAll(async () => {
  await till.stop();
  await rm(userData, { recursive: true });
});

it('opens the window, shows the error, and continues once it is fixed', async () => {
  const { page } = till;
  const notice = page.getByRole('alert');
  await notice.waitFor();
  expect(await notice.innerText()).toContain('The saved shop selection is invalid.');

  await rm(join(userData, 'active-shop.json'));
  await page.getByRole('button', { name: 'Try again' }).click();
  await page.getByRole('button', { name: 'New here' }).waitFor();
});
