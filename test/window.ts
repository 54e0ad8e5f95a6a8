// What the window tests share: a till with its window, locators by visible name, and signing in.
import type { Page } from 'playwright-core';
import { ASHA, OWNER_PIN } from './online';
import { startTill, type TestTill } from './till';

/** Without a graphics card, a loaded machine can take many seconds to draw one screen. */
const STEP_TIMEOUT_MS = 90_000;

type Name = string | RegExp;

/** The window that `startWindow` opened last. A process runs one till at a time. */
export let page: Page;

export async function startWindow(userData?: string): Promise<TestTill> {
  const till = await startTill({ window: true, userData });
  page = till.page;
  page.setDefaultTimeout(STEP_TIMEOUT_MS);
  // An init script would also run in the bill preview's frame, whose sandbox reports each script.
  page.on('domcontentloaded', (loaded) => void loaded.evaluate(noteToasts).catch(() => {}));
  await page.evaluate(noteToasts);
  return till;
}

/**
 * Runs in the page. A toast goes after a few seconds, which a loaded machine can need for one look at
 * the page. So what it said stays there for `see`, unseen, until the next tap or key.
 */
function noteToasts(): void {
  const notes = document.createElement('div');
  notes.dataset.toasts = '';
  notes.ariaHidden = 'true';
  notes.style.cssText = 'position: fixed; top: 0; width: 1px; opacity: 0; pointer-events: none';
  const noted = new WeakSet<Element>();
  new MutationObserver(() => {
    for (const line of document.querySelectorAll('[aria-label="Notices"] p')) {
      if (noted.has(line)) continue;
      noted.add(line);
      const note = document.createElement('hr');
      note.title = line.textContent;
      notes.append(note);
      document.body.append(notes);
    }
  }).observe(document, { childList: true, subtree: true });
  for (const type of ['pointerdown', 'keydown']) {
    addEventListener(type, () => notes.replaceChildren(), { capture: true });
  }
}

/** A string must be the button's whole name. */
export const button = (name: Name) => page.getByRole('button', { name, exact: true }).first();

/** The last match, so that the topmost of two open dialogs wins. */
export const inDialog = (name: Name) =>
  page.getByRole('dialog').getByRole('button', { name, exact: true }).last();

export const field = (name: Name) => page.getByRole('textbox', { name });

/** Any kind of control, by its whole label. */
export const labelled = (label: string) => page.getByLabel(label, { exact: true });

export const link = (name: Name) =>
  page.getByRole('navigation', { name: 'Pages' }).getByRole('link', { name });

export const tile = (name: Name) =>
  page.getByRole('list', { name: 'Products' }).getByRole('button', { name });

/** A table, room or bay on the floor plan. */
export const space = (code: string) => page.getByRole('listitem', { name: code, exact: true });

/** Waits until the text is on the page, or was in a toast since the last tap or key. */
export const see = (text: Name) =>
  page.getByText(text).or(page.locator('[data-toasts]').getByTitle(text)).first().waitFor();

/** Opens a page from the rail. */
export const goTo = (name: Name) => link(name).click();

/** Opens a page by its address. */
export const go = (path: string) => page.evaluate((hash) => location.assign(hash), `#${path}`);

export const dialogsClosed = () => page.getByRole('dialog').first().waitFor({ state: 'detached' });

const accountButton = () => button(/^Account of/);

/** Signs in as a business's only member of staff, whom the sign-in screen has already selected. */
export async function unlockAsOwner(): Promise<void> {
  await see(ASHA.name);
  await button('Unlock terminal').waitFor();
  await page.keyboard.type(OWNER_PIN);
  await button(/^Place Order/).waitFor();
}

/** Reloads the window, which ends its session, and signs the owner in again. */
export async function reloadAsOwner(): Promise<void> {
  await page.reload();
  await unlockAsOwner();
}

/** Signs the current user out, if there is one, and this member of staff in. */
export async function signInAs({ name, pin }: { name: string; pin: string }): Promise<void> {
  if (await accountButton().isVisible()) {
    await accountButton().click();
    await button('Sign out').click();
    await accountButton().waitFor({ state: 'detached' });
  }
  await page.getByRole('button', { name }).first().click();
  await page.keyboard.type(pin);
  await accountButton().waitFor();
}

/** Takes cash in the open payment dialog. */
export async function payCash(amount: string): Promise<void> {
  await inDialog(/^Cash/).click();
  await page.keyboard.type(amount);
  await inDialog(/^Tender/).click();
  await see('Payment complete');
}
