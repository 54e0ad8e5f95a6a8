// The table, the date range and the card grid in a real browser.
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { openFixtureBeforeEach } from '../../../../test/fixture-page';

let page: Page;
openFixtureBeforeEach(new URL('./table.fixture.tsx', import.meta.url), (opened) => {
  page = opened;
});

const last = () => page.locator('output').textContent();
const button = (name: string) => page.getByRole('button', { name, exact: true });

it('opens a row by click or keyboard, but not through a button inside it', async () => {
  await page.getByText('Row 3', { exact: true }).click();
  expect(await last()).toBe('opened 3');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  expect(await last()).toBe('opened 4');
  await button('Edit 5').click();
  expect(await last()).toBe('edited 5');
  await button('Edit 6').press('Enter');
  expect(await last()).toBe('edited 6');
});

it('renders only the rows near the viewport', async () => {
  await page.evaluate(() => window.scrollTo(0, document.body.scrollHeight));
  await page.getByText('Row 4999').waitFor();
  expect(await page.locator('tr[aria-rowindex]').count()).toBeLessThan(500);
});

it('blocks days that would reverse a date range, and clears one end alone', async () => {
  await page.getByRole('button', { name: 'From date' }).click();
  const days = page.locator('[data-columns] button:enabled');
  expect(await days.last().textContent()).toBe('20');
  await button('Clear').dispatchEvent('click');
  expect(await last()).toBe(',2026-02-20');
});

it('replaces only the card that throws', async () => {
  expect(await page.getByRole('alert').textContent()).toContain('stopped working');
  expect(await page.getByRole('table').isVisible()).toBe(true);
});
