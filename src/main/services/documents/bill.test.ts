import { chmodSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { DEFAULT_TEMPLATE, SLIP_TEMPLATE } from '@shared/receipt/template';
import type { CartOrder, LineInput } from '@shared/routes/orders';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openShop, type ShopTokens } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { sql } from '../../database/sql';
import { selectShopData } from '../../database/store';
import { readStored } from '../core/settings';

let till: TestTill;
let tokens: ShopTokens;

beforeEach(async () => {
  till = await startTill();
  tokens = await openShop(till, { currency: 'INR', currencySymbol: '₹', taxRate: 18 });
});
afterEach(() => till.stop());

const save = (lines: LineInput[], order: Partial<CartOrder> = {}) =>
  till.ask(
    'orders:save',
    { businessType: 'restaurant', mode: 'dine_in', lines, ...order },
    tokens.cashier,
  );

it('normalises the design on save and marks it for upload', async () => {
  const template = { preset: 'slip', accent: 'red', corner: 'round' } as const;
  const saved = await till.ask('print:saveTemplate', { template }, tokens.manager);
  expect(saved).toEqual({ ...SLIP_TEMPLATE, corner: 'round' });
  expect(await till.ask('print:template', null, tokens.cashier)).toEqual(saved);
  expect(readStored('internal:billDesignPending')).toBe(true);

  expect(await till.invoke('print:resetTemplate', null, tokens.cashier)).toMatchObject({
    code: 'FORBIDDEN',
  });
  expect(await till.ask('print:resetTemplate', null, tokens.manager)).toEqual(DEFAULT_TEMPLATE);
  const [last] = await till.ask('reports:audit', { limit: 1 }, tokens.manager);
  expect(last).toMatchObject({
    action: 'receipt.template_saved',
    meta: '{"preset":"invoice","paper":"a5"}',
  });
});

it.each(['a\0.png', 'x'.repeat(5000)])(
  'prints without a logo whose path is impossible',
  async (path) => {
    const { id } = await save([{ name: 'Tea', qty: 1, unitPrice: 1 }]);
    await till.ask('settings:set', { logoPath: path }, tokens.manager);
    expect(await till.ask('print:preview', { orderId: id }, tokens.cashier)).toContain('Tea');
  },
);

it('puts the items, the customer and the payments on the bill', async () => {
  await till.ask('settings:set', { taxSplit: 'cgst_sgst', taxNumber: '29AB' }, tokens.manager);
  const watch = await till.ask(
    'catalog:saveProduct',
    { name: 'Watch', sku: 'W-1', price: 100, warranty: { kind: 'warranty', qty: 1, unit: 'year' } },
    tokens.manager,
  );
  const member = await till.ask(
    'customers:create',
    { name: 'Ravi Kumar', phone: '98765 43210', email: 'ravi@shop.test' },
    tokens.cashier,
  );
  const size = { groupId: 'g', groupName: 'Strap', modifierId: 'm', name: 'Long', priceDelta: 10 };
  const { id, total } = await save(
    [
      { productId: watch.id, name: 'Watch', qty: 1, unitPrice: 100, seat: 1, modifiers: [size] },
      { name: 'Gift wrap', qty: 2, unitPrice: 5, seat: 2, notes: 'Red', discount: 1 },
      { lineId: 'taken-off', name: 'Card', qty: 1, unitPrice: 40, seat: 2, taxRate: 5 },
    ],
    { customerId: member.id },
  );
  sql('UPDATE order_items SET voided = 1 WHERE id = ?').run('taken-off');
  await till.ask('orders:putOnCredit', { orderId: id, customerName: 'Ravi K.' }, tokens.cashier);
  const pay = (amount: number, rest: object) =>
    till.ask('orders:tender', { orderId: id, method: 'upi', amount, ...rest }, tokens.cashier);
  await pay(50, { seat: 1 });

  const owing = await till.ask('print:receiptData', { orderId: id }, tokens.cashier);
  expect(owing.payLater).toMatchObject({ customer: 'Ravi K.', settled: false });

  await pay(total - 50, { reference: 'TX9', meta: { source: 'website', recordedBy: 'Asha' } });
  await till.ask('orders:refund', { orderId: id, amount: 10, reason: 'Scratch' }, tokens.manager);

  const today = new Date().toLocaleDateString('en-US', { month: 'long', day: 'numeric' });
  const bill = await till.ask('print:receiptData', { orderId: id }, tokens.cashier);
  expect(bill).toMatchObject({
    storeName: 'Corner Shop',
    shippingMethod: 'dine in',
    billTo: ['Ravi K.', '98765 43210', 'ravi@shop.test'],
    cashier: 'Sam',
    copyLabel: 'REFUNDED ₹10.00',
    taxNumberLabel: 'GSTIN',
    payLater: { settled: true },
    payments: [
      { label: `UPI · ${today}`, amount: 50 },
      { label: `UPI · ${today} · TX9 · Website · Asha`, amount: total - 50 },
      { label: `CASH · ${today} · Scratch`, amount: -10 },
    ],
  });
  expect(bill.lines).toMatchObject([
    {
      sku: 'W-1',
      unitPrice: 110,
      lineTotal: 110,
      modifiers: ['Long'],
      warranty: expect.stringMatching(/^1 year warranty · valid/),
    },
    { sku: '', name: 'Gift wrap', note: 'Red' },
  ]);
  // The voided line's 5% rate gets no tax rows.
  expect(bill.taxLines?.map(({ label }) => label)).toEqual(['CGST 9%', 'SGST 9%']);

  const page = await till.ask('print:preview', { orderId: id }, tokens.cashier);
  expect(page).toContain('Discount -1.00');
  expect(page).toContain('PAID IN FULL');
  expect(page).not.toContain('Balance due');

  const seatBill = await till.ask('print:receiptData', { orderId: id, seat: 2 }, tokens.cashier);
  expect(seatBill.lines.map(({ name }) => name)).toEqual(['Gift wrap']);
  expect(seatBill.payments.map(({ amount }) => amount)).toEqual([total - 50, -10]);
  expect(seatBill.total).toBe(total);
});

it('prints rows that add up, with a discount on prices that include tax', async () => {
  await till.ask('settings:set', { taxInclusive: 1 }, tokens.manager);
  const order = await save([{ name: 'Lamp', qty: 1, unitPrice: 118 }], { orderDiscountPct: 10 });
  expect(order).toMatchObject({ subtotal: 100, discount: 11.8, tax: 16.2, total: 106.2 });
  const pay = (method: string, amount: number, tip = 0) =>
    till.ask('orders:tender', { orderId: order.id, method, amount, tip }, tokens.cashier);
  await pay('card', 60, 5);
  await pay('cash', 60);

  const bill = await till.ask('print:receiptData', { orderId: order.id }, tokens.cashier);
  expect(bill).toMatchObject({ subtotal: 100, discount: 10, tax: 16.2, tip: 5, total: 111.2 });
  expect(bill.payments).toEqual([
    { label: 'CARD', amount: 60 },
    { label: 'CASH', amount: 60 },
    { label: 'Given back · CASH', amount: -8.8 },
  ]);
  const page = await till.ask('print:preview', { orderId: order.id }, tokens.cashier);
  expect(page).toContain('<td>Gratuity</td><td class="num">₹5.00</td>');
});

it('prints rows that add up where some prices include tax and others do not', async () => {
  const { id: productId } = await till.ask(
    'catalog:saveProduct',
    { name: 'Stamp', price: 2, taxInclusive: 1 },
    tokens.manager,
  );
  await till.ask('settings:set', { taxInclusive: 0 }, tokens.manager);
  const order = await save([
    { productId, name: 'Stamp', qty: 1, unitPrice: 2, taxRate: 18, taxInclusive: 1 },
    { name: 'Card', qty: 1, unitPrice: 1.5, taxRate: 5 },
  ]);
  // Each figure is rounded by itself: 3.19 + 0.38 would be a cent short.
  expect(order).toMatchObject({ subtotal: 3.19, tax: 0.38, total: 3.58 });
  const bill = await till.ask('print:receiptData', { orderId: order.id }, tokens.cashier);
  expect(bill).toMatchObject({ subtotal: 3.2, discount: 0, tax: 0.38, total: 3.58 });
});

it('stamps a void bill, and prints no balance but what it gave back', async () => {
  const { id } = await save([{ name: 'Lamp', qty: 1, unitPrice: 100 }]);
  await till.ask('orders:tender', { orderId: id, method: 'card', amount: 30 }, tokens.cashier);
  const bill = () =>
    till.ask('print:preview', { orderId: id, opts: { template: SLIP_TEMPLATE } }, tokens.cashier);
  expect(await bill()).toContain('Balance due');
  expect(await bill()).not.toContain('VOID');
  await till.ask('orders:void', { id, reason: 'Left' }, tokens.manager);
  const page = await bill();
  expect(page).toContain('<td>Given back · CARD</td><td class="num">-₹30.00</td>');
  expect(page).not.toContain('Balance due');
  expect(page).toContain('<span class="stamp">VOID</span>');
});

it('prints a changed receipt footer under the thank-you line, on the customer’s copy only', async () => {
  const { id } = await save([{ name: 'Tea', qty: 1, unitPrice: 3 }]);
  const bill = (copy: 'customer' | 'merchant') =>
    till.ask('print:preview', { orderId: id, opts: { copy } }, tokens.cashier);
  expect(await bill('customer')).not.toContain('please come again');

  await till.ask('settings:set', { receiptFooter: 'Returns within <7> days' }, tokens.manager);
  expect(await bill('customer')).toContain('your business<br>Returns within &lt;7&gt; days');
  expect(await bill('merchant')).not.toContain('Returns within');
});

it('renders the kitchen ticket without prices, escaped, and no wider than the paper', async () => {
  const { id } = await save([
    { name: 'Soup <b>hot</b>', qty: 0.1 + 0.2, unitPrice: 7.25, seat: 1 },
    { name: 'Tea', qty: 1, unitPrice: 3, seat: 2 },
  ]);
  const ticket = (opts: object) =>
    till.ask('print:preview', { orderId: id, opts: { copy: 'kitchen', ...opts } }, tokens.cashier);

  const page = await ticket({ seat: 1, template: { preset: 'slip', paper: 'thermal58' } });
  expect(page).toContain('SEAT 1');
  expect(page).toContain('0.3×');
  expect(page).toContain('Soup &lt;b&gt;hot&lt;/b&gt;');
  expect(page).not.toMatch(/Tea|7\.25/);
  expect(page).toContain('width:58mm');
  expect(await ticket({ widthMm: '80mm}</style><script>' })).toContain('width:80mm;');
});

it('previews the newest paid order, else the newest order', async () => {
  const latest = () => till.ask('print:latestOrderId', null, tokens.cashier);
  expect(await latest()).toBeNull();
  const paid = await save([{ name: 'Tea', qty: 1, unitPrice: 3 }]);
  expect(await latest()).toBe(paid.id);
  const sale = { orderId: paid.id, method: 'cash', amount: paid.total };
  await till.ask('orders:tender', sale, tokens.cashier);
  await save([{ name: 'Soup', qty: 1, unitPrice: 7 }]);
  expect(await latest()).toBe(paid.id);
});

it('writes no audit entry to a business that was opened during the print', async () => {
  const { id } = await save([{ name: 'Tea', qty: 1, unitPrice: 3 }]);
  // The fake lpstat blocks until the other business has been opened.
  const releaseFile = join(till.userData, 'release');
  const service = join(till.userData, 'lpstat');
  writeFileSync(service, `#!/bin/sh\nuntil [ -e "${releaseFile}" ]; do sleep 0.05; done\nexit 1\n`);
  chmodSync(service, 0o755);
  vi.stubEnv('PATH', `${till.userData}${delimiter}${process.env.PATH}`);
  const printing = till.invoke('print:receipt', { orderId: id }, tokens.cashier);
  await selectShopData('shop-2', 'https://server.test', 'owner', 'shop-2');
  writeFileSync(releaseFile, '');
  expect(await printing).toMatchObject({ ok: true, data: { ok: false } });
  vi.unstubAllEnvs();
  expect(sql(`SELECT 1 FROM audit_log WHERE action = 'receipt.printed'`).all()).toEqual([]);
});
