// Every page and settings tab in the real window: accessible in both themes, with a silent console.
import axe from 'axe-core';
import { afterEach, expect, it } from 'vitest';
import { PAGES } from '../../src/renderer/src/app/page-table';
import { TABS } from '../../src/renderer/src/screens/settings/tabs';
import type { VendorServer } from '../../tools/vendor-server';
import { ASHA, createBusiness, OWNER_PIN, startVendor } from '../online';
import type { TestTill } from '../till';
import { button, go, page, reloadAsOwner, startWindow } from '../window';

// Only the updates tab has a condition: it exists on Windows.
const tabs = TABS.filter(({ isAvailable }) => !isAvailable || process.platform === 'win32');
const PATHS = PAGES.flatMap(({ path }) =>
  path === '/settings/*' ? tabs.map(({ to }) => to) : path,
);
const isClinicPath = (path: string) => path.startsWith('/clinic');

let server: VendorServer;
let till: TestTill;

afterEach(async () => {
  await till?.stop();
  await server?.stop();
});

/** Signs the owner in to a business with its sample catalogue and one paid bill. Returns the console's log. */
async function openWindow(businessType: 'hotel' | 'clinic'): Promise<string[]> {
  server = await startVendor();
  till = await startWindow();
  await till.ask('account:signup', ASHA);
  const shop = await createBusiness(till, 'Harbour House', businessType);
  await till.ask('account:connect', { shopId: shop.id });
  const owner = await till.ask('setup:owner', { ownerPin: OWNER_PIN, seedDemo: true });
  if (!owner.ok) throw new Error(owner.error);
  const { token } = owner.session;
  const soap = { name: 'Soap', price: 7, trackStock: false, dealer: 'Hill Estates' };
  const { id: productId } = await till.ask('catalog:saveProduct', soap, token);
  const lines = [{ productId, name: soap.name, qty: 2, unitPrice: soap.price }];
  const bill = await till.ask('orders:save', { businessType, mode: 'retail', lines }, token);
  await till.ask('orders:tender', { orderId: bill.id, amount: bill.total, method: 'cash' }, token);

  const log: string[] = [];
  page.on('console', (message) => log.push(`${page.url()}: ${message.text()}`));
  page.on('pageerror', (error) => log.push(`${page.url()}: ${error}`));
  await reloadAsOwner();
  await page.evaluate(axe.source);
  return log;
}

const titles = () => page.locator('main :is(h1, [aria-current=page])').allTextContents();

async function open(path: string): Promise<void> {
  if (page.url().endsWith(`#${path}`)) return;
  const previous = await titles();
  await go(path);
  await expect.poll(() => titles()).not.toEqual(previous);
}

/** Contrast can't be judged before the page has loaded and faded in. */
const settled = () =>
  page.waitForFunction(
    () =>
      document.querySelector('main h1') &&
      !document.querySelector('.skeleton, [aria-busy=true], main [tabindex="0"]:empty') &&
      document
        .getAnimations()
        .filter(({ timeline }) => timeline === document.timeline)
        .every(
          ({ playState, effect }) =>
            playState !== 'running' || effect?.getTiming().iterations === Infinity,
        ),
  );

async function seriousFindings(options: axe.RunOptions): Promise<string[]> {
  await settled();
  const { violations } = await page.evaluate(
    (options) => (window as unknown as { axe: typeof axe }).axe.run(options),
    { ...options, resultTypes: ['violations'] } satisfies axe.RunOptions,
  );
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
}

it.each([
  ['hotel', PATHS.filter((path) => !isClinicPath(path))],
  ['clinic', ['/sell', ...PATHS.filter(isClinicPath)]],
] as const)(
  'opens the pages of a %s without an accessibility fault or a console message',
  async (businessType, paths) => {
    const log = await openWindow(businessType);
    const findings: string[] = [];
    for (const path of paths) {
      await open(path);
      const found = await seriousFindings({
        rules: { 'label-content-name-mismatch': { enabled: true } },
      });
      await button(/^Switch to (dark|light) mode/).click();
      found.push(...(await seriousFindings({ runOnly: 'color-contrast' })));
      findings.push(...found.map((finding) => `${path} ${finding}`));
      expect(new URL(page.url()).hash).toBe(`#${path}`);
    }
    expect({ findings, log }).toEqual({ findings: [], log: [] });
  },
);
