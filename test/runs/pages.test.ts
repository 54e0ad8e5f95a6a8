// The frame in the real window: who reaches which page, the settings tabs, and the rail.
import { afterAll, beforeAll, expect, it } from 'vitest';
import { closeShopWindow, openShopWindow, till, token } from '../shop-window';
import { dialogsClosed, go, link, page, reloadAsOwner, signInAs } from '../window';

const CASHIER = { name: 'Sam Silva', role: 'cashier', pin: '2468' } as const;

const rail = () => page.getByRole('navigation', { name: 'Pages' });
const tabs = () => page.getByRole('navigation', { name: 'Settings' });
const expectPath = (path: string) =>
  expect.poll(() => page.evaluate(() => location.hash)).toBe(`#${path}`);

beforeAll(async () => {
  await openShopWindow('Corner Pantry');
  await reloadAsOwner();
  await till.ask('staff:create', CASHIER, token);
});

afterAll(closeShopWindow);

it('opens the settings on the store tab, and highlights the tab of the address', async () => {
  await link('Settings').click();
  await expectPath('/settings/store');
  await page.getByRole('button', { name: 'Back' }).click();
  await expectPath('/sell');

  await go('/settings/email');
  await tabs().locator('[aria-current=page]', { hasText: 'Email' }).waitFor();
  expect(await tabs().getByText('App updates').count()).toBe(process.platform === 'win32' ? 1 : 0);
  await go('/settings/nothing');
  await expectPath('/settings/store');
});

it('keeps the rail’s entries 48 px high in a low window, with the current one in view', async () => {
  await link('Register').click();
  await rail().locator('[aria-current=page]', { hasText: 'Register' }).waitFor();
  await page.setViewportSize({ width: 1100, height: 520 });
  await go('/settings/store');
  await rail().locator('[aria-current=page]', { hasText: 'Settings' }).waitFor();
  const boxes = await rail()
    .getByRole('link')
    .evaluateAll((links) => links.map((entry) => entry.getBoundingClientRect().toJSON()));
  expect(boxes.at(-1).bottom).toBeLessThanOrEqual(520);
  expect(Math.min(...boxes.map(({ height }) => height))).toBeGreaterThanOrEqual(48);
  // The browser shows an address bubble over any element with an href.
  expect(await page.locator('a[href]').count()).toBe(0);
  await page.setViewportSize({ width: 1440, height: 900 });
});

it('keeps toasts off the ticket, and off a drawer’s buttons while it is open', async () => {
  const syncPill = page.locator('header button[aria-label*="Pelluvo server"]');
  /** Raises a new toast on each try, because one may expire before it is measured. */
  async function toastPosition(selector: string) {
    await syncPill.dispatchEvent('click');
    return page.locator(selector).evaluate((element) => {
      const area = element.getBoundingClientRect();
      const toasts = document.querySelector('[aria-label=Notices]:has(*)')?.getBoundingClientRect();
      if (!toasts) return 'none';
      if (toasts.right <= area.left) return 'left';
      return toasts.bottom <= area.top ? 'above' : 'over';
    });
  }
  await link('Register').click();
  await expect.poll(() => toastPosition('aside[aria-label=Ticket]')).toBe('left');
  await link('Staff').click();
  await page.getByRole('button', { name: 'Register staff member' }).click();
  await expect.poll(() => toastPosition('[role=dialog] > footer')).toBe('above');
  await page.keyboard.press('Escape');
  await dialogsClosed();
  await syncPill.click();
  await page.locator('[aria-label=Notices] > *').first().waitFor();
  /** In the first frame that has the ticket. */
  const isBeside = await page.evaluate(async () => {
    location.hash = '#/sell';
    let ticket: Element | null = null;
    while (!ticket) {
      await new Promise(requestAnimationFrame);
      ticket = document.querySelector('aside[aria-label=Ticket]');
    }
    const toasts = document.querySelector('[aria-label=Notices]');
    const left = ticket.getBoundingClientRect().left;
    return toasts !== null && toasts.getBoundingClientRect().right <= left;
  });
  expect(isBeside).toBe(true);
});

it('sends a cashier from forbidden and unknown addresses to the register', async () => {
  await signInAs(CASHIER);
  for (const path of ['/settings/store', '/dealers', '/floor', '/nothing']) {
    // The address changes before the redirect has rendered, so wait for the register itself.
    await page.getByRole('button', { name: 'Place Order' }).waitFor();
    await go(path);
    await expectPath('/sell');
  }
});
