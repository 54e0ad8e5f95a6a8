// Test helpers: a new owner's way from the first screen to the register.
import type { Page } from 'playwright-core';
import type { ASHA } from './online';

export async function waitForRegister(page: Page, shop: string): Promise<void> {
  await page.getByRole('link', { name: 'Register' }).waitFor();
  await page.getByRole('banner').getByText(shop).waitFor();
  await page.waitForURL(/#\/sell$/);
}

/** Signs up a new owner and creates their shop, submitting each form with Enter. */
export async function signUpAndCreateShop(
  page: Page,
  owner: typeof ASHA,
  { trade, shop, pin }: { trade: string; shop: string; pin: string },
): Promise<void> {
  await page.getByRole('button', { name: 'New here' }).click();
  await page.getByPlaceholder('Your full name').fill(owner.name);
  await page.getByPlaceholder('Email address').fill(owner.email);
  await page.getByPlaceholder('Choose a password (8+ characters)').fill(owner.password);
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: trade }).click();
  await page.getByLabel('Business name').fill(shop);
  await page.keyboard.press('Enter');
  await page.getByLabel('Owner PIN').fill(pin);
  await page.getByLabel('Confirm PIN').fill(pin);
  await page.keyboard.press('Enter');
  await waitForRegister(page, shop);
}
