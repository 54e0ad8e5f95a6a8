// A till that can't open its data, seen at its window.
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { startTill, type TestTill } from './till';

let userData: string;
let till: TestTill;

beforeAll(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  userData = await mkdtemp(join(tmpdir(), 'failed-start-'));
  await writeFile(join(userData, 'active-shop.json'), '{"key":');
  // The window can't keep its own files here either, as on a write-protected disk.
  await writeFile(join(userData, 'browser'), '');
  till = await startTill({ userData, window: true });
});
afterAll(async () => {
  await till.stop();
  await rm(userData, { recursive: true });
});

test('the window opens all the same, tells why, and goes on once that is mended', async () => {
  const { page } = till;
  const notice = page.getByRole('alert');
  await notice.waitFor();
  expect(await notice.innerText()).toContain('The saved shop selection is invalid.');

  await rm(join(userData, 'active-shop.json'));
  await page.getByRole('button', { name: 'Try again' }).click();
  await page.getByRole('button', { name: 'New here' }).waitFor();
});
