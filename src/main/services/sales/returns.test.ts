import type { ReturnInput } from '@shared/routes/returns';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openShop, type ShopTokens } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';

let till: TestTill;
let shop: ShopTokens;
let kettle: string;
let lamp: string;

beforeAll(async () => {
  till = await startTill();
  shop = await openShop(till);
  const add = async (name: string, rest: object) =>
    (await till.ask('catalog:saveProduct', { name, price: 9, cost: 4.5, ...rest }, shop.manager))
      .id;
  kettle = await add('Kettle', { trackStock: true, stockQty: 5, dealer: 'Acme' });
  lamp = await add('Lamp', { trackStock: false });
});
afterAll(() => till.stop());

const input = (rest: Partial<ReturnInput> = {}): ReturnInput => ({
  productId: kettle,
  qty: 2,
  reason: 'Broken',
  ...rest,
});
const record = (rest?: Partial<ReturnInput>) =>
  till.ask('returns:record', input(rest), shop.manager);
const stock = async (id: string) =>
  (await till.ask('catalog:product', { id }, shop.manager))?.stockQty;

it('records the product cost as the loss unless the item is restocked or a loss is given', async () => {
  const from = Date.now();
  expect(await record({ reason: ` Too${'  '}${'x'.repeat(70)}`, refund: 18.006 })).toMatchObject({
    productName: 'Kettle',
    dealer: 'Acme',
    unit: 'each',
    reason: `Too ${'x'.repeat(56)}`,
    refund: 18.01,
    loss: 9,
    restocked: false,
    userName: 'Noor',
  });
  expect(await stock(kettle)).toBe(5);
  const back = { qty: 1.23456, restocked: true, receiptNo: '260305-0001' };
  expect(await record(back)).toMatchObject({ qty: 1.235, loss: 0, restocked: true });
  expect(await stock(kettle)).toBe(6.235);
  const [move] = await till.ask('stock:history', { productId: kettle }, shop.manager);
  expect(move).toMatchObject({ reason: 'return', delta: 1.235, ref: 'Receipt 260305-0001' });
  expect(await record({ productId: lamp, restocked: true, loss: 9 })).toMatchObject({ loss: 9 });
  expect(await stock(lamp)).toBe(0);
  expect(await record({ productId: lamp, loss: -5, customerName: 'Ann' })).toMatchObject({
    loss: 0,
  });

  const report = await till.ask('returns:list', { from }, shop.manager);
  expect(report).toMatchObject({ from, count: 4, qty: 7.235, refund: 18.01, loss: 18 });
  expect(report.byDealer).toEqual([
    { name: '', count: 2, qty: 4, refund: 0, loss: 9 },
    { name: 'Acme', count: 2, qty: 3.235, refund: 18.01, loss: 9 },
  ]);
  expect(report.byReason.map(({ name, count }) => [name.slice(0, 6), count])).toEqual([
    ['Broken', 3],
    ['Too xx', 1],
  ]);
  const found = await till.ask('returns:list', { search: ' ann ' }, shop.manager);
  expect(found.rows).toEqual(report.rows.slice(0, 1));
  expect(await till.ask('returns:list', { to: from - 1 }, shop.manager)).toMatchObject({
    count: 0,
    loss: 0,
    byProduct: [],
  });
});

it('finds what the customer paid for one of the goods on a receipt, and what they got back', async () => {
  const tax = { taxRate: 10, taxInclusive: 0 } as const;
  const order = await till.ask(
    'orders:save',
    {
      businessType: 'retail',
      mode: 'retail',
      lines: [
        { productId: kettle, name: 'Kettle', qty: 2, unitPrice: 50, discount: 20, ...tax },
        { productId: lamp, name: 'Lamp', qty: 1, unitPrice: 20, ...tax },
      ],
      orderDiscountPct: 50,
      tip: 3,
    },
    shop.cashier,
  );
  const payment = { orderId: order.id, method: 'cash', amount: order.total } as const;
  const receiptNo = `#${order.orderNo}`;
  const soldGoods = (productId: string, number = receiptNo) =>
    till.ask('returns:soldGoods', { productId, receiptNo: number }, shop.manager);
  expect(await soldGoods(kettle), 'not sold yet').toBeNull();
  await till.ask('orders:tender', payment, shop.cashier);
  // 80 for two, of which half was taken off, and the tax.
  const sold = { paidEach: expect.closeTo(22), total: 58, owed: 0 };
  expect(await soldGoods(kettle)).toEqual({ ...sold, givenBack: 0, restocked: false });
  expect(await soldGoods('other')).toBeNull();
  expect(await soldGoods(kettle, '1')).toBeNull();

  const ofReceipt = () => till.ask('returns:ofReceipt', { orderId: order.id }, shop.cashier);
  await record({ qty: 1, receiptNo, refund: 22 });
  await record({ qty: 1, receiptNo: 'another', refund: 22, restocked: true });
  expect(await ofReceipt()).toEqual({ refund: 22, restocked: false });
  await record({ qty: 1, receiptNo, restocked: true });
  expect(await ofReceipt()).toEqual({ refund: 22, restocked: true });
  const refund = { orderId: order.id, amount: 10, reason: 'Late', restock: true };
  await till.ask('orders:refund', refund, shop.manager);
  expect(await soldGoods(kettle)).toEqual({ ...sold, givenBack: 32, restocked: true });
});

it('shares a bill by the tax rules it was charged by', async () => {
  const setTax = (taxInclusive: 0 | 1, taxRate = 10) =>
    till.ask('settings:set', { taxInclusive, taxRate }, shop.admin);
  await setTax(0);
  const line = { qty: 1, unitPrice: 100 };
  const lines = [
    { ...line, productId: kettle, name: 'Kettle', taxRate: 25 },
    { ...line, productId: lamp, name: 'Lamp' },
  ];
  const cart = { businessType: 'retail', mode: 'retail', lines } as const;
  const { id: orderId, orderNo, total } = await till.ask('orders:save', cart, shop.cashier);
  await till.ask('orders:tender', { orderId, method: 'cash', amount: total }, shop.cashier);
  await setTax(1, 20);
  const paidEach = async (productId: string) =>
    (await till.ask('returns:soldGoods', { productId, receiptNo: orderNo }, shop.manager))
      ?.paidEach;
  expect([await paidEach(kettle), await paidEach(lamp)]).toEqual([
    expect.closeTo(125),
    expect.closeTo(110),
  ]);
});

it.each<[Partial<ReturnInput>, string]>([
  [{ productId: ' ' }, 'Choose the product that was returned.'],
  [{ qty: 0.0004 }, 'Enter how many were returned.'],
  [{ qty: 'two' as unknown as number }, 'Enter how many were returned.'],
  [{ reason: ' ' }, 'Choose why it was returned.'],
  [{ productId: 'gone' }, 'That product is no longer in the catalogue.'],
])('rejects %o', async (rest, error) => {
  expect(await till.invoke('returns:record', input(rest), shop.manager)).toEqual({
    ok: false,
    error,
  });
});
