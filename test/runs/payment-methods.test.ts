// Setting up and taking cards, UPI and PayPal in the real window.
import { readFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';
import { jsonLine, startTerminal, type TestTerminal } from '../card-terminal';
import { PAYPAL_ACCOUNT, startGateways, type TestGateways, UPI_KEYS } from '../gateways';
import { closeShopWindow, openShopWindow, till, token } from '../shop-window';
import { button, go, page, reloadAsOwner, see, tile } from '../window';

let gateways: TestGateways;
let terminal: TestTerminal;

beforeAll(async () => {
  const wasm = createRequire(import.meta.url).resolve('zxing-wasm/reader/zxing_reader.wasm');
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(await readFile(wasm)).buffer } });
  gateways = startGateways();
  terminal = await startTerminal('json_lines');
  await openShopWindow('Corner Pantry');
  await till.ask('settings:set', { taxRate: 0, currency: 'INR', currencySymbol: '₹' }, token);
  await till.ask('catalog:saveProduct', { name: 'Green Tea', price: 120, stockQty: 50 }, token);
  await reloadAsOwner();
});

afterAll(async () => {
  await closeShopWindow();
  await terminal?.stop();
  gateways?.stop();
});

async function payBy(method: RegExp): Promise<void> {
  await go('/sell');
  await tile('Green Tea').click();
  await button(/^Place Order/).click();
  await page.getByRole('dialog').getByRole('button', { name: method }).click();
}

async function lastPayments() {
  const { items } = await till.ask('orders:list', { limit: 1 }, token);
  return (await till.ask('orders:get', { id: items[0]?.id ?? '' }, token))?.payments;
}

async function expectPaid(...payments: object[]): Promise<void> {
  await button('Start the next sale').click();
  expect(await lastPayments()).toMatchObject(payments);
}

async function readCode(name: string): Promise<string | undefined> {
  const source = await page.getByRole('img', { name }).getAttribute('src');
  const [code] = await readBarcodes(Buffer.from(source?.split(',')[1] ?? '', 'base64'));
  return code?.text;
}

/** Reads the code from the screen, as a phone does. */
async function scanCode(name: string): Promise<string | undefined> {
  const [code] = await readBarcodes(await page.getByRole('img', { name }).screenshot());
  return code?.text;
}

it('sets up a terminal, then takes part cash and, after a decline, the rest by card', async () => {
  await go('/settings/terminal');
  await page.getByRole('switch', { name: 'Send the bill amount' }).click();
  await button('Test connection').click();
  await see('Card terminal is connected on simulator.');
  await button(/^JSON over TCP/).click();
  await page.getByLabel('Terminal IP address').fill('127.0.0.1');
  await page.getByLabel('Port', { exact: true }).fill(String(terminal.config.port));
  await button('Test connection').click();
  await see(`connected on 127.0.0.1:${terminal.config.port}. Lane 1`);

  await payBy(/^Cash/);
  await page.keyboard.type('20');
  await button(/^Tender/).click();
  await button('Back to the ticket').click();
  await button(/^Place Order/).click();
  await button(/^Card \/ Chip/).click();
  expect(JSON.parse(await terminal.nextRequest())).toMatchObject({ amountMinor: 10_000 });
  expect(await page.getByText('Practice only').count()).toBe(0);
  terminal.send(jsonLine({ status: 'declined', message: 'Wrong PIN' }));
  await see('Wrong PIN');
  await button('Retry the card').dblclick();
  await terminal.nextRequest();
  terminal.send(jsonLine({ status: 'approved', authCode: 'A7' }));
  await expectPaid(
    { method: 'cash', amount: 20 },
    { method: 'card', amount: 100, reference: 'A7' },
  );
  expect(terminal.requests).toEqual([]);
});

it('records a card that is approved while the window reloads', async () => {
  await payBy(/^Card/);
  await terminal.nextRequest();
  await reloadAsOwner();
  await see('is still running');
  // The notice covers part of every page.
  await button('Hide for now').click();
  await button('Open payments: 1').click();
  await see('is still running');
  terminal.send(jsonLine({ status: 'approved', authCode: 'B8' }));
  await see('Card payment of ₹120.00 recorded');
  expect(await lastPayments()).toMatchObject([{ amount: 120, reference: 'B8' }]);
});

it('voids no parked ticket whose card is still being charged', async () => {
  await payBy(/^Card/);
  await terminal.nextRequest();
  await page.keyboard.press('Escape');
  await button('Ticket actions').click();
  await button(/^Park this ticket/).click();
  await button('Clear all').click();
  await see('Nothing to void.');
  terminal.send(jsonLine({ status: 'approved', authCode: 'C9' }));
  await expect.poll(lastPayments).toMatchObject([{ reference: 'C9' }]);
});

it('lets the cashier record a card whose cable was pulled, without charging again', async () => {
  await payBy(/^Card/);
  await terminal.nextRequest();
  terminal.unplug();
  await see('Payment not confirmed');
  // The focus stays in the dialog, but on no button that a stray Enter could press.
  expect(await page.evaluate('document.activeElement.role')).toBe('dialog');
  await button('It was paid').click();
  await expectPaid({ method: 'card', amount: 120, meta: { confirmedByHand: true } });
});

it('takes the card by hand when the terminal cannot be reached', async () => {
  await till.ask('terminal:saveConfig', { port: 1 }, token);
  await payBy(/^Card/);
  await see('refused the connection');
  await button('Take it by hand').click();
  await page.getByLabel('Authorisation or reference').fill('D10');
  await button('Payment received').click();
  await expectPaid({ method: 'card', amount: 120, reference: 'D10' });
});

it('takes UPI by hand, and then confirmed by the gateway', async () => {
  await go('/settings/payments');
  await page.getByLabel('Your UPI ID').fill('pantry @bank');
  await button('Save UPI').click();
  await see('UPI is ready at the till.');
  await payBy(/^UPI/);
  expect(await readCode('UPI payment QR code')).toBe(
    'upi://pay?pa=pantry@bank&pn=Corner%20Pantry&am=120.00&cu=INR',
  );
  await page.getByLabel('UTR / reference').fill('4021-7788');
  await page.getByRole('checkbox').check();
  await button(/^Payment received/).click();
  await expectPaid({ method: 'upi', reference: '40217788' });

  await go('/settings/payments');
  await page.getByLabel('Key ID').fill(UPI_KEYS.keyId);
  await page.getByLabel('Key Secret').fill(UPI_KEYS.keySecret);
  await button('Connect Razorpay').click();
  await see('Connected in test mode');
  await payBy(/Confirmed automatically/);
  await see('Waiting for the payment…');
  expect(await scanCode('UPI payment QR code')).toContain('https://rzp.io/i/qr_1');
  gateways.razorpay.pay();
  await expectPaid({ method: 'upi', amount: 120, reference: 'UTR1' });
});

it('takes PayPal by code', async () => {
  await go('/settings/payments');
  await page.getByLabel('Client ID').fill(PAYPAL_ACCOUNT.clientId);
  await page.getByLabel('Client secret').fill(PAYPAL_ACCOUNT.clientSecret);
  await button('Save & test connection').click();
  await see('Connection verified');
  expect(await page.getByLabel('Client secret').inputValue()).toBe('');
  await payBy(/^Scan QR/);
  expect(await readCode('PayPal checkout QR code')).toMatch(/checkoutnow\?token=PP1$/);
  // The internet fails between the approval and the capture.
  gateways.intercept = async (path, respond) => {
    if (path.endsWith('/capture')) throw new TypeError('fetch failed');
    return respond();
  };
  gateways.paypal.approve();
  await button('Check again').waitFor();
  expect(await button('It was paid').count()).toBe(0);
  gateways.intercept = async (_path, respond) => respond();
  await button('Check again').click();
  await expectPaid({ method: 'paypal', amount: 120, reference: 'CAPPP1' });
});

it('leaves room to sell beside three open payments', async () => {
  await page.setViewportSize({ width: 1100, height: 700 });
  for (const id of ['a', 'b', 'c']) {
    const attempt = {
      id,
      revision: 0,
      method: 'card',
      state: 'unconfirmed',
      ticket: { orderId: id },
    };
    await till.ask('attempts:save', { id, revision: 0, attempt }, token);
  }
  await reloadAsOwner();
  const notices = page.getByRole('region', { name: 'Open payments' });
  await notices.waitFor();
  expect((await notices.boundingBox())?.height).toBeLessThan(700 * 0.4);
  await expect.poll(() => notices.getByText('may have gone through').count()).toBe(3);
  // Playwright would scroll to it.
  const bottom = await button('Hide for now').evaluate(
    (node) => node.getBoundingClientRect().bottom,
  );
  expect(bottom).toBeLessThan(700);
});
