// The WhatsApp relay, through the routes and the practice vendor server.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { pdfText } from '../../../../test/mail-server';
import { ASHA, openBusiness, startOnlineTill } from '../../../../test/online';
import type { TestTill } from '../../../../test/till';
import type { VendorServer } from '../../../../tools/vendor-server';
import { saveVendorLink } from '../vendor/link';

let server: VendorServer;
let till: TestTill;
let owner: string;

beforeAll(async () => {
  ({ server, till } = await startOnlineTill());
  await till.ask('account:signup', ASHA);
  ({ token: owner } = await openBusiness(till, 'Corner Shop'));
  for (const name of ['TMPDIR', 'TEMP']) vi.stubEnv(name, till.userData);
});
afterAll(async () => {
  vi.unstubAllEnvs();
  await till.stop();
  await server.stop();
});

async function openBill(fields: object = {}): Promise<string> {
  const lines = [{ name: 'Tea (green)', qty: 1, unitPrice: 3 }];
  return (
    await till.ask(
      'orders:save',
      { businessType: 'retail', mode: 'retail', lines, ...fields },
      owner,
    )
  ).id;
}
const payLater = (orderId: string, phone?: string) =>
  till.ask('orders:putOnCredit', { orderId, customerName: 'Ann', phone }, owner);
const queue = (orderId: string) =>
  till.ask('whatsapp:queue', { orderId, phone: '94771234567', message: 'Bill: {link}' }, owner);
const prepare = (pdfUrl: string) =>
  till.ask('whatsapp:prepare', { orderNo: '../A 1', pdfUrl }, owner);

it('takes the number from the member, else from pay later, else from the note', async () => {
  const member = await till.ask('customers:create', { name: 'Bo', phone: '0771111111' }, owner);
  const note = 'Cell Phone: 1\nPhone: 0773333333\nPhone: 2';
  const ids = [
    await openBill({ note, customerId: member.id }),
    await openBill({ note }),
    await openBill({ note }),
    await openBill(),
  ];
  for (const id of ids.slice(0, 2)) await payLater(id, '0772222222');
  const contacts = await Promise.all(
    ids.map((id) => till.ask('orders:whatsappContact', { id }, owner)),
  );
  expect(contacts.map(({ phone }) => phone)).toEqual([
    '0771111111',
    '0772222222',
    '0773333333',
    null,
  ]);
});

it('hands a completed bill to the phone, which downloads its invoice and marks it', async () => {
  expect(await till.ask('whatsapp:link', null, owner)).toMatchObject({
    thisDevice: true,
    deviceName: 'Terminal 01',
  });
  const [first, second] = [await openBill(), await openBill()];
  await expect(queue(first)).rejects.toThrow('Only a completed bill has an invoice to send.');
  await till.ask('orders:tender', { orderId: first, method: 'cash', amount: 5 }, owner);
  await payLater(second);
  for (const id of [first, first, second]) await queue(id);

  const { jobs } = await till.ask('whatsapp:next', null, owner);
  const { url } = await till.ask('orders:invoiceLink', { id: first }, owner);
  expect(jobs).toMatchObject([{ text: `Bill: ${url}`, pdfUrl: url }, {}]);
  const { path } = await prepare(url);
  expect(path).toBe(join(till.userData, 'whatsapp', 'invoice----A-1.pdf'));
  expect(pdfText(readFileSync(path))).toContain('Tea (green)');
  const page = await fetch(url, { headers: { accept: 'text/html' } });
  expect(await page.text()).toContain('<td>1 × Tea (green)');

  await till.ask('whatsapp:mark', { id: jobs[0]?.id ?? '', status: 'opened' }, owner);
  const recent = await till.ask('whatsapp:cancel', { id: jobs[1]?.id ?? '' }, owner);
  expect(recent.map(({ status }) => status)).toEqual(['cancelled', 'opened']);
});

it('downloads from the vendor server only, and needs the link to it', async () => {
  const foreign = 'That invoice link is not from Pelluvo.';
  for (const url of ['https://example.com/a', `${server.url}@example.com/a`]) {
    await expect(prepare(url)).rejects.toThrow(foreign);
  }
  await expect(prepare(`${server.url}/receipts/invoice/x`)).rejects.toThrow('not ready yet');

  saveVendorLink(server.url, '', null);
  await expect(prepare(`${server.url}/receipts/invoice/x`)).rejects.toThrow(foreign);
  await expect(till.ask('whatsapp:status', null, owner)).rejects.toThrow(
    'phone needs this till linked',
  );
});
