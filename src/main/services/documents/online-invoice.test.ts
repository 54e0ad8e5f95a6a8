// The content and the markup of a website order's invoice.
import type { Order } from '@shared/routes/orders';
import type { OnlineOrderDetails } from '@shared/routes/website';
import { expect, it } from 'vitest';
import { buildOnlineInvoice, settleAmounts } from './online-invoice';
import { onlineInvoiceHtml } from './online-invoice-page';

const NOON_UTC = Date.UTC(2026, 2, 5, 12);
const SYDNEY = { timezone: 'Australia/Sydney' };

const ORDER = {
  orderNo: 'WEB-0001',
  customerName: ' ',
  createdAt: NOON_UTC,
  closedAt: null,
  ...{ subtotal: 80, discount: 5, tax: 0, serviceCharge: 0, tip: 0, total: 75, paid: 0 },
  items: [
    { name: 'Wash', qty: 1, unitPrice: 80, lineTotal: 80, voided: 0 },
    { name: 'Wax', qty: 1, unitPrice: 20, lineTotal: 20, voided: 1 },
  ],
  payments: [],
} as unknown as Order;

const build = (extras: OnlineOrderDetails, order: object = {}, taxLabel = 'VAT') =>
  buildOnlineInvoice({
    order: { ...ORDER, ...order },
    extras,
    storeName: 'Shine',
    taxLabel,
    symbol: '$',
  });

const linesOf = ({ sections }: ReturnType<typeof build>) =>
  sections.flatMap(({ rows = [], items = [] }) => [
    ...rows.map(({ label, value }) => `${label}: ${value}`),
    ...items.map(({ name }) => name),
  ]);

it.each([
  [
    [
      { method: 'card', amount: 60 },
      { method: 'cash', amount: 50 },
    ],
    [
      [60, null, null],
      [40, 50, 10],
    ],
  ],
  [[{ method: 'cash', amount: 100, cashReceived: 120 }], [[100, 120, 20]]],
  [[{ method: 'card', amount: 120 }], [[100, null, null]]],
  [
    [
      { method: 'cash', amount: -30 },
      { method: 'cash', amount: 110 },
    ],
    [
      [-30, null, null],
      [100, 110, 10],
    ],
  ],
])('settles %j against a total of 100', (payments, expected) => {
  const captured = payments.map((payment) => ({ status: 'captured', ...payment }));
  expect(settleAmounts(100, captured).map(Object.values)).toEqual(expected);
});

it('leaves out blank rows and voided lines, and tells the time in the branch’s zone', () => {
  expect(linesOf(build({ branch: SYDNEY, work: { startedAt: 'soon' } }))).toEqual([
    'Invoice number: INV-WEB-0001',
    'Order number: WEB-0001',
    expect.stringMatching(/^Invoice date: 5 Mar 2026, 11:00\spm$/),
    'Business name: Shine',
    'Wash',
    'Subtotal: $80.00',
    'Discount: -$5.00',
    'Total: $75.00',
    'Balance due: $75.00',
  ]);
  expect(() => build({})).toThrow();
  expect(() => build({ branch: { timezone: '' } })).toThrow();
});

it.each([
  [{ gstRegistered: true, abn: '51 824' }, 0, 'VAT', 'Tax invoice', 'GST: $0.00'],
  [{ gstRegistered: true, abn: '' }, 8, 'VAT', 'Invoice', 'VAT: $8.00'],
  [{ gstRegistered: false, abn: '51 824' }, 8, 'Gst 10%', 'Invoice', 'Tax: $8.00'],
])('titles the invoice and its tax for the branch %j', (branch, tax, label, title, row) => {
  const invoice = build({ branch }, { tax }, label);
  expect(invoice.title).toBe(title);
  expect(linesOf(invoice)).toContain(row);
});

it('stamps the invoice of a cancelled booking, which owes nothing, and says what it gave back', () => {
  const payments = [{ method: 'card', amount: 30, status: 'captured', meta: {} }];
  const invoice = build({ branch: SYDNEY }, { status: 'void', paid: 30, payments });
  expect(linesOf(invoice).slice(-2)).toEqual(['Given back: $30.00 by card', 'Balance due: $0.00']);
  expect(onlineInvoiceHtml(invoice)).toContain('>VOID<');
  expect(onlineInvoiceHtml(build({ branch: SYDNEY }))).not.toContain('VOID');
});

it('says what was refunded, and what makes a line dearer or cheaper', () => {
  const payments = [
    { method: 'card', amount: 75, status: 'captured', meta: {} },
    { method: 'card', amount: -20, status: 'refunded', meta: {} },
  ];
  const modifiers = [{ name: 'SUV', priceDelta: 20 }];
  const items = [{ name: 'Wash', qty: 1, unitPrice: 60, modifiers, discount: 5, lineTotal: 75 }];
  const { sections } = build({ branch: SYDNEY }, { status: 'refunded', paid: 75, payments, items });
  expect(sections.flatMap((section) => section.items ?? [])).toEqual([
    { name: 'Wash · Discount -$5.00', qty: '1', unit: '$80.00', total: '$75.00' },
  ]);
  expect(
    sections
      .at(-1)
      ?.rows?.map(({ label, value }) => `${label}: ${value}`)
      .slice(-2),
  ).toEqual(['Refunded: $20.00', 'Balance due: $0.00']);
});

it('escapes everything that the website sent', () => {
  const x = `<x>&"'`;
  const vehicle = { category: x, make: x, model: x, colour: x, plate: x };
  const invoice = build(
    { branch: SYDNEY, externalId: x, customerEmail: x, customerPhone: x, vehicle },
    {
      customerName: x,
      items: [{ name: x, qty: 1, unitPrice: 1, lineTotal: 1 }],
      payments: [{ status: 'captured', method: x, amount: 1, reference: x, meta: {} }],
    },
  );
  const html = onlineInvoiceHtml(invoice);
  expect(html).not.toContain('<x>');
  expect(html.split('&lt;x&gt;&amp;&quot;&#39;')).toHaveLength(12 + 1);
});
