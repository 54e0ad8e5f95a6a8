// The owner's online cards, and a website order from arrival to its invoice, in the real window.
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import type { VendorServer } from '../../tools/vendor-server';
import type { Reply } from '../../tools/vendor-server/http';
import { ASHA, loseResponse, openBusiness, startVendor } from '../online';
import { readPdf } from '../printer';
import type { TestTill } from '../till';
import { placeWebsiteOrder } from '../website';
import { button, goTo, page, reloadAsOwner, see, startWindow } from '../window';

let server: VendorServer;
let till: TestTill;
let token: string;
const log = vi.spyOn(console, 'log').mockImplementation(() => {});

const answerWith = (replies: Record<string, Reply>) => {
  server.intercept = ({ path }) => replies[path];
};

beforeAll(async () => {
  server = await startVendor();
  till = await startWindow();
  vi.stubEnv('XDG_DOWNLOAD_DIR', join(till.userData, 'Downloads'));
  await till.ask('account:signup', ASHA);
  ({ token } = await openBusiness(till, 'Shine Wash'));
  await reloadAsOwner();
});

afterEach(() => answerWith({}));

afterAll(async () => {
  await till?.stop();
  await server?.stop();
});

it('copes with a suspended API, a strange currency and a missing logo', async () => {
  const order = {
    id: 7,
    status: 'failed',
    summary: 'Till',
    totalCents: 12_345,
    currency: 'dollars',
  };
  answerWith({
    '/v1/api-access/get': { body: { status: 'suspended', apiId: 'api_1' } },
    '/v1/product-orders/mine': { body: { orders: [order] } },
    '/v1/dealer/get': { body: { id: 1, code: 'D1', name: 'Dana', logo_path: '/img/gone.png' } },
  });
  await goTo('Settings');
  await see('suspended');
  expect(await page.getByText('API ID').count()).toBe(0);
  await see('#7 · Payment failed');
  await see('Till · 123.45 dollars');
  await see('Dealer: Dana');
  await page.getByAltText('Dealer company logo').waitFor({ state: 'detached' });
  await goTo('Register');
});

it('recovers from an outage by itself, links a dealer, and makes and replaces a key', async () => {
  server.intercept = () => ({ status: 503 });
  await goTo('Settings');
  await page.getByRole('textbox', { name: 'Dealer code' }).fill('practice');
  await see('Could not contact the dealer service.');
  await see('Could not contact Pelluvo.');
  answerWith({});
  await button('Link dealer').click();
  await see('Dealer linked · PRACTICE');
  await see('No hardware orders yet.');

  await button('Create secret key').click();
  const first = await page.getByText(/^pk_/).innerText();
  await button('I have saved it').click();
  await button('Replace').click();
  await button('Replace key').click();
  expect(await page.getByText(/^pk_/).innerText()).not.toBe(first);
  await button('I have saved it').click();
  await see('Stops working');
  expect(await page.content()).not.toContain('pk_');
});

it.each([
  ['arrives', false],
  ['is lost', true],
])('schedules the closure when the response %s, and takes it back', async (_, isLost) => {
  log.mockClear();
  await page.getByRole('link', { name: 'Data', exact: true }).click();
  await button('Delete POS account').click();
  await page.getByLabel(/^I understand/).check();
  await button('Email me a code').click();
  await see('Enter the code we emailed');
  const [, start, end] = /closure code .*: (\d{3})(\d{3})/.exec(log.mock.calls.join('\n')) ?? [];
  const code = page.getByLabel('Confirmation code');
  await code.fill(start === '000' ? '111111' : '000000');
  await button('Confirm deletion').click();
  await see('That code is not right.');
  await code.and(page.locator(':focus')).fill(`${start} - ${end}`);
  if (isLost) loseResponse(server, '/v1/closure/confirm');
  await button('Confirm deletion').click();
  if (isLost) {
    await see('The server answered with HTTP 503.');
    await button('Cancel').click();
  }
  await see('Your account will be deleted on');
  await button('Keep my account').click();
  await see('Your account will not be deleted.');
});

it('takes the rest of a website order’s price and makes its A4 invoice', async () => {
  const { secret } = await till.ask('settings:createApiSecret', null, token);
  const orderId = await placeWebsiteOrder(server, secret);
  const payments = [{ method: 'card', amount: 80 }];
  await placeWebsiteOrder(server, secret, { externalId: 'BK-2', payments });
  await expect.poll(() => till.ask('orders:held', null, token)).toHaveLength(2);
  await goTo('Register');
  await button(/^WEB-0002.* Paid/).waitFor();
  await button(/WEB-0001/).click();
  await see('Website booking · Sedan · Kestrel · ABC 123');
  await button(/^Place Order/).click();
  await see('LKR50.00 due');
  await button(/^Cash/).click();
  await button('LKR60.00').click();
  await button('Tender').click();
  await see('Payment complete');

  const saved = async () => readPdf(await till.ask('print:pdf', { orderId }, token));
  const invoice = await saved();
  expect([invoice.pages, Math.round(invoice.width)]).toEqual([1, 210]);
  expect(invoice.text).toMatch(
    /INV-WEB-0001.*ABC 123.*Card.*30\.00.*Cash.*50\.00.*60\.00.*10\.00.*Balance due\s+LKR0\.00/s,
  );
  // Without the booking's details the customer still gets the ordinary bill.
  answerWith({ '/v1/api-access/orders/details': { status: 503 } });
  expect((await saved()).text).toMatch(/^(?!.*INV-).*Full wash/s);
});
