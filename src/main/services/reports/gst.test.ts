// The GST report and its payments.
import type { GstPaymentInput } from '@shared/routes/gst';
import type { ReportQuery } from '@shared/routes/reports';
import { expect, it } from 'vitest';
import { addBill, at, days, setUpShop } from './bills.fixture';

/**
 * Finished bills are added with hand-picked figures, or sold through the till, and the GST routes
 * are then asked what they make of them. The tests fix how tax is shared among rates and months,
 * what a refund takes away, and how payments lower what is due. `gst` and `pay` ask as the
 * manager, while settings and removals go through the owner. `owedToDate` has no period, so its
 * expected values hold only if no bill or payment of an earlier test is left over.
 */
const shop = setUpShop();
const gst = (query: ReportQuery) => shop.till.ask('reports:gst', query, shop.manager);
/**
 * The spread comes last, so a case can replace the default date of 5 March, which falls in the
 * month that most period checks look at.
 */
const pay = (payment: Partial<GstPaymentInput>) =>
  shop.till.ask('reports:gstPay', { paidOn: '2026-03-05', ...payment }, shop.manager);

it('shares each bill’s own tax among its rates, less refunds', async () => {
  const { till, owner } = shop;
  await till.ask(
    'catalog:saveProduct',
    { id: 'Ink', name: 'Ink', price: 1, taxInclusive: 1 },
    owner,
  );
  // Half refunded.
  addBill({
    total: 118,
    tax: 18,
    status: 'refunded',
    lines: [['Tea', 1, 100, 18]],
    payments: [['cash', -59]],
  });
  // Half price, with one line at the shop's 10% and one whose price includes 5%.
  addBill({
    total: 107.5,
    tax: 7.5,
    discount: 102.5,
    lines: [
      ['Bun', 1, 100],
      ['Ink', 1, 105, 5],
    ],
  });
  // An unpaid credit bill counts as sold. Its last-minute time keeps it in February, and its odd
  // 0.11 of tax must split into 0.06 and 0.05.
  addBill({
    total: 1.12,
    tax: 0.11,
    status: 'credit',
    createdAt: at('02-28 23:59'),
    lines: [['Bun', 1, 1.01]],
  });
  // A voided bill must reach neither the period nor the running total; its 9 of tax would show in
  // both.
  addBill({ total: 99, tax: 9, status: 'void' });
  // These bills lie before the period and in another branch, so they can change `owedToDate` but
  // no figure of the period.
  const elsewhere = { createdAt: at('01-31 23:59'), branch: 'north' };
  addBill({ total: 44, tax: 4, ...elsewhere });
  // Refunded by two tills.
  const refunds: [string, number][] = [
    ['cash', -11],
    ['cash', -11],
  ];
  // The refunds come to 22 on a bill of 11. The share given back must stop at the whole bill, or
  // the tax of 1 would be taken off twice.
  addBill({ total: 11, tax: 1, status: 'refunded', payments: refunds, ...elsewhere });

  // The second bill's lines would bear 10 and 5 of tax at full price, so its own 7.50 is shared as
  // 5 and 2.50. The 10% row then holds 5 + 0.11 = 5.11. `owedToDate` is the period's 16.61 plus
  // the 4 still kept in the north.
  expect(await gst(days('02-01', '03-31'))).toMatchObject({
    bills: 3,
    taxableSales: 151.01,
    tax: 16.61,
    cgst: 8.31,
    sgst: 8.3,
    refundedTax: 9,
    byRate: [
      { ratePct: 5, taxable: 50, tax: 2.5, cgst: 1.25, sgst: 1.25 },
      { ratePct: 10, taxable: 51.01, tax: 5.11 },
      { ratePct: 18, taxable: 50, tax: 9, cgst: 4.5, sgst: 4.5 },
    ],
    byMonth: [
      { month: '2026-02', tax: 0.11, cgst: 0.06, sgst: 0.05 },
      { month: '2026-03', tax: 16.5 },
    ],
    owedToDate: 20.61,
  });
  expect(await gst({ ...days('02-01', '03-31'), branch: 'north' })).toMatchObject({
    bills: 0,
    owedToDate: 4,
  });
});

type TaxSettings = Partial<Record<'taxRate' | 'taxInclusive', number>>;

// The last column is the rate expected for the lines that follow the shop's setting, before and
// after the change. A rate of 0 must still appear as a row of its own.
it.each<[string, TaxSettings, TaxSettings, number]>([
  ['the rate falls', { taxRate: 18 }, { taxRate: 5 }, 18],
  ['the rate falls to 0', { taxRate: 18 }, { taxRate: 0 }, 18],
  ['a first rate is set', { taxRate: 0 }, { taxRate: 18 }, 0],
  ['a first rate is set with it included', { taxRate: 0 }, { taxRate: 18, taxInclusive: 1 }, 0],
  ['prices begin to include tax', { taxRate: 18 }, { taxInclusive: 1 }, 18],
  ['prices stop including tax', { taxRate: 18, taxInclusive: 1 }, { taxInclusive: 0 }, 18],
  ['both change', { taxRate: 18, taxInclusive: 1 }, { taxRate: 5, taxInclusive: 0 }, 18],
])('reports and prints past bills as they were charged when %s', async (_, before, after, rate) => {
  const { till, cashier, owner } = shop;
  const change = (settings: TaxSettings) => till.ask('settings:set', settings as never, owner);
  await till.ask('settings:set', { taxSplit: 'cgst_sgst' }, owner);
  await till.ask(
    'catalog:saveProduct',
    { id: 'Bag', name: 'Bag', price: 1, taxInclusive: 0 },
    owner,
  );
  // Tax-exclusive prices are the starting point, which `before` may override, so no case inherits
  // the mode that the previous one ended with.
  await change({ taxInclusive: 0, ...before });
  // The three lines differ in where their tax comes from: Tea follows the shop, Bag is fixed as
  // tax-exclusive, and Cake has its own 12%.
  const sell = (orderDiscount: number) => {
    const lines = [
      { productId: 'Tea', name: 'Tea', qty: 2, unitPrice: 50 },
      { productId: 'Bag', name: 'Bag', qty: 1, unitPrice: 20, taxInclusive: 0 as const },
      { name: 'Cake', qty: 1, unitPrice: 10, taxRate: 12 },
    ];
    const cart = { businessType: 'retail', mode: 'retail', lines, orderDiscount } as const;
    return till.ask('orders:save', cart, cashier);
  };
  const paid = await sell(0);
  await till.ask(
    'orders:tender',
    { orderId: paid.id, method: 'card', amount: paid.total },
    cashier,
  );
  // The goods come to 130, so 13 off is a tenth, which tests a discounted bill beside the
  // full-price one.
  const owed = await sell(13);
  await till.ask('orders:putOnCredit', { orderId: owed.id, customerName: 'Ana' }, cashier);

  const read = async () => {
    const { byRate, taxableSales } = await gst(days('03-08'));
    const bills = [paid, owed].map(({ id: orderId }) =>
      till.ask('print:receiptData', { orderId }, cashier),
    );
    return {
      byRate,
      taxableSales,
      rows: (await Promise.all(bills)).map(({ taxLines }) => taxLines),
    };
  };
  // The first reading serves as the expected value: after the change, both the report and the
  // receipts' tax lines must equal it exactly.
  const asCharged = await read();
  expect(asCharged.byRate.map(({ ratePct }) => ratePct).toSorted()).toEqual([rate, 12].toSorted());
  await change(after);
  expect(await read()).toEqual(asCharged);
  await till.ask('settings:set', { taxRate: 10, taxInclusive: 0, taxSplit: 'none' }, owner);
});

it('sets payments against what is due, until the owner removes them', async () => {
  const { till, owner } = shop;
  const due = async () => (await gst(days('03-01', '03-31'))).due;
  addBill({ total: 110, tax: 10 });
  // 1.005 is stored as 1.01, which makes the total 10.01. The reference is trimmed, and a period
  // end in month 13 is stored as null.
  const { id, ...stored } = await pay({
    cgst: 1.005,
    igst: 9,
    reference: ' CH-1 ',
    periodTo: '2026-13-01',
  });
  expect(stored).toMatchObject({ total: 10.01, by: 'Noor', reference: 'CH-1', periodTo: null });
  // IGST lowers only the total: CGST is 5 − 1.01 = 3.99, SGST stays at 5, and the total is 10 −
  // 10.01 = −0.01, a slight overpayment.
  expect(await due()).toEqual({ cgst: 3.99, sgst: 5, total: -0.01 });
  // A January day lists no payments, yet `owedToDate` still takes in March's bill and payment.
  expect(await gst(days('01-01'))).toMatchObject({ payments: [], owedToDate: -0.01 });

  await till.ask('reports:gstUnpay', { id }, owner);
  expect(await due()).toEqual({ cgst: 5, sgst: 5, total: 10 });
  await expect(till.ask('reports:gstUnpay', { id }, owner)).rejects.toThrow('already removed');
  const log = await till.ask('reports:audit', null, owner);
  // The newest entry comes first, and the refused second removal has left no entry.
  expect(log.map(({ action }) => action)).toEqual(['gst.payment_removed', 'gst.payment_recorded']);
});

// A missing end of the period acts as the day of payment, and the two days count in either order:
// `periodFrom` 10 April with a payment of 5 March touches March and April.
it.each<[Partial<GstPaymentInput>, string[]]>([
  [{}, ['03']],
  [{ periodFrom: '2026-01-31', periodTo: '2026-02-01' }, ['01', '02']],
  [{ periodFrom: '2026-02-10' }, ['02', '03']],
  [{ periodTo: '2026-02-10' }, ['02', '03']],
  [{ periodFrom: '2026-04-10' }, ['03', '04']],
])('counts a payment of 5 March for %j in the months %j', async (period, months) => {
  await pay({ cgst: 1, ...period });
  for (const [month, lastDay] of [
    ['01', 31],
    ['02', 28],
    ['03', 31],
    ['04', 30],
  ] as const) {
    // The payment counts in full in each month it touches; it is not divided among them.
    const { paid } = await gst(days(`${month}-01`, `${month}-${lastDay}`));
    expect(paid.total, month).toBe(months.includes(month) ? 1 : 0);
  }
});

// 30 February does not exist, and 0.004 rounds to nothing, so both are refused like a missing
// entry.
it.each<[Partial<GstPaymentInput>, string]>([
  [{ cgst: 1, paidOn: '2026-02-30' }, 'Enter the date you paid.'],
  [{ cgst: 0.004 }, 'Enter the amount you paid.'],
  [{ cgst: 5, sgst: -1 }, 'SGST must be zero or more.'],
  [{ igst: Number.NaN }, 'IGST must be zero or more.'],
  [{ cgst: 1e300 }, 'too large'],
  [
    { cgst: 1, periodFrom: '2026-03-02', periodTo: '2026-03-01' },
    'The period starts after it ends.',
  ],
])('refuses the payment %j', async (payment, message) => {
  await expect(pay(payment)).rejects.toThrow(message);
  // With no bills in the shop, anything but 0 would mean that a refused payment was stored after
  // all.
  expect((await gst(days('03-08'))).owedToDate).toBe(0);
});
