/*
 * Checks bills by rendering whole pages and searching the HTML, so each case runs through template
 * normalisation, the block functions and the style sheet together. Most cases start from the
 * sample sale and override just the fields they are about, which makes the remaining sample values
 * part of some expectations. The totals helper cuts the totals table out of a page and turns its
 * rows into short strings, so that row order and ruling can be compared as lists. The heading,
 * date and time helpers are also called directly at the end.
 */
import { describe, expect, it } from 'vitest';
import type { ReceiptData } from './data';
import { billHeading, formatDate, formatTime } from './format';
import { renderReceipt } from './render';
import { sampleReceipt } from './sample';
import { DEFAULT_LABELS, DEFAULT_TOGGLES } from './template';

/**
 * Names the preset only; renderReceipt normalises the design, which fills in the rest.
 */
const SLIP = { preset: 'slip' };
/**
 * A minimal item to spread into test lines. Its empty note and missing warranty add no extras
 * below the name.
 */
const LINE = { sku: '', name: 'Tea', qty: 1, unitPrice: 1, lineTotal: 1, modifiers: [], note: '' };
/**
 * Built from the keys of DEFAULT_TOGGLES, so a newly added toggle is covered by these tests
 * without an edit here.
 */
const ALL_TOGGLES_ON = Object.fromEntries(Object.keys(DEFAULT_TOGGLES).map((key) => [key, true]));

/** Returns the totals as "Label: amount" strings; ruled rows are prefixed with "= ". */
function totals(design: object, overrides: Partial<ReceiptData>): string[] {
  // The dollar sign comes before the overrides, so a test can still replace it.
  const page = renderReceipt(design, sampleReceipt({ currencySymbol: '$', ...overrides }));
  // The item table comes earlier in the page and has "num" cells too, so the search starts at the
  // totals. If that table were missing, indexOf would give -1, the slice would keep one character
  // and the result would be an empty list.
  const table = page.slice(page.indexOf('<table class="totals">'));
  // The first group is filled only for class="ruled"; [^>]* swallows other classes such as "grand"
  // and "pay", so those rows get no prefix. Labels and amounts stay HTML-escaped.
  return [
    ...table.matchAll(/<tr( class="ruled")?[^>]*><td>(.*?)<\/td><td class="num">(.*?)<\/td>/g),
  ].map(([, ruled, label, amount]) => `${ruled ? '= ' : ''}${label}: ${amount}`);
}

describe('escaping', () => {
  // Starts with both kinds of quote and a ">", to break out of an attribute as well as out of
  // text. The "&" shows whether existing characters are escaped exactly once.
  const hostile = `"'><script>&`;
  const safe = '&quot;&#39;&gt;&lt;script&gt;&amp;';

  it('escapes text from both the sale and the design', () => {
    const data = sampleReceipt({
      logo: hostile,
      copyLabel: hostile,
      seat: 2,
      note: hostile,
      taxNumber: hostile,
      taxNumberLabel: hostile,
      taxLines: [{ label: hostile, amount: 1 }],
      payments: [{ label: hostile, amount: 1 }],
      currencySymbol: hostile,
      payLater: { customer: hostile, phone: hostile, dueAt: Date.now(), settled: false },
      shipTo: [hostile],
      lines: [
        {
          sku: hostile,
          name: hostile,
          qty: 1,
          unitPrice: 1,
          lineTotal: 1,
          modifiers: [hostile],
          note: hostile,
          warranty: hostile,
        },
      ],
    });
    // "as const" keeps the keys as literal names; with plain strings the assignment below would
    // not type-check.
    for (const key of ['storeName', 'address', 'orderNo', 'shippingMethod', 'cashier'] as const) {
      data[key] = hostile;
    }
    // This includes the title label, so the hostile text also becomes the heading and the page
    // title.
    const labels = Object.fromEntries(Object.keys(DEFAULT_LABELS).map((key) => [key, hostile]));
    const texts = { footerNote: hostile, logoShape: hostile, taxNumber: hostile };
    // Both kinds of paper are needed: the notes box appears only on sheets, and item amounts carry
    // the currency symbol only on rolls.
    for (const paper of ['a4', 'thermal80']) {
      const page = renderReceipt({ ...texts, paper, labels, show: ALL_TOGGLES_ON }, data);
      // Case-insensitive, because the pay-later stamp is upper-cased and would show up as
      // "<SCRIPT".
      expect(page).not.toMatch(/<script/i);
      // The first three characters are the two quotes and the ">", which must not survive together
      // anywhere in the page.
      expect(page).not.toContain(hostile.slice(0, 3));
      expect(page).toContain(`class="logo ${safe}"><img src="${safe}"`);
      // Stamps are upper-cased before escaping, so entities keep their case.
      expect(page).toContain(safe.replace('script', 'SCRIPT'));
    }
  });

  // The value would close the CSS rule and then the style element if it were copied into the style
  // sheet.
  it('prevents CSS injection through design values', () => {
    const bad = 'x}</style><b>';
    const design = { font: bad, marginMm: bad, divider: bad, logoPlacement: bad, paper: bad };
    expect(renderReceipt(design, sampleReceipt())).not.toContain(bad);
    // Inherited object keys must not match a font.
    expect(renderReceipt({ font: 'constructor' }, sampleReceipt())).not.toContain('font-family');
  });

  it('URL-encodes the ink colour in the wave image only once', () => {
    const page = renderReceipt({ ink: '#123456' }, sampleReceipt());
    // This is stroke="#123456" encoded once. A second pass would turn each "%" into "%25".
    expect(page).toContain('stroke%3D%22%23123456%22');
  });
});

describe('totals', () => {
  // An empty design resolves to an invoice, which keeps the zero row; a slip prints the row only
  // when there is something to deduct.
  it('shows a zero discount on invoices only', () => {
    expect(totals({}, { discount: 0 })).toContain('Discount: $0.00');
    expect(totals(SLIP, { discount: 0 })).not.toContain('Discount: $0.00');
    expect(totals(SLIP, { discount: 5 })).toContain('Discount: $5.00');
  });

  it('replaces the single tax row with split rows and rules the last one', () => {
    const taxLines = [
      { label: 'CGST 9%', amount: 8.1 },
      { label: 'SGST 9%', amount: 8.1 },
    ];
    // Hiding the other optional rows lets the whole table be compared, which also proves that no
    // separate row for the combined tax of 16.20 remains.
    const only = { show: { subtotal: false, shipping: false, discount: false } };
    const sale = { tax: 16.2, total: 116.2, paid: 116.2 };
    expect(totals(only, { ...sale, taxLines })).toEqual([
      'CGST 9%: $8.10',
      '= SGST 9%: $8.10',
      'Total: $116.20',
    ]);
    // An empty taxLines counts as no split, and an empty taxLabel falls back to the design's
    // label. The single row is also the last tax row, so it is ruled.
    expect(totals(only, { ...sale, taxLines: [], taxLabel: '' })).toEqual([
      '= Tax: $16.20',
      'Total: $116.20',
    ]);
  });

  // 0.004 would print as 0.00 and must not count as owed, while 0.005 is above the tolerance. A
  // negative total is raised to zero first.
  it.each([
    [0.004, false],
    [0.005, true],
    [-3, false],
  ])('prints a balance row for %s: %s', (total, due) => {
    expect(totals({}, { total, paid: 0 }).some((row) => row.startsWith('Balance due'))).toBe(due);
  });

  it('prints customer, payments and balance on a pay-later bill even if the design hides them', () => {
    // The second amount is negative, so the payments add up to 50 - 10 = 40, the paid amount
    // below.
    const payments = [
      { label: 'CASH', amount: 50 },
      { label: 'CASH', amount: -10 },
    ];
    const payLater = { customer: 'Nadia', phone: '', dueAt: Date.now(), settled: false };
    const design = { show: { payments: false, balance: false, billTo: false } };
    const open = { total: 100, paid: 40, payments, payLater };
    // Only the rows from the total downwards matter here; those above come from the sample sale.
    expect(totals(design, open).slice(-5)).toEqual([
      'Total: $100.00',
      'CASH: $50.00',
      'CASH: -$10.00',
      'Paid: $40.00',
      'Balance due: $60.00',
    ]);
    const page = renderReceipt(design, sampleReceipt(open));
    expect(page).toContain('PAY LATER · BALANCE DUE');
    expect(page).toContain('Please pay by');
    // The "<" straight after the name proves that an empty phone number leaves no separator
    // behind.
    expect(page).toContain('<b>Customer</b> Nadia<');

    const settled = { ...open, paid: 100, payLater: { ...payLater, settled: true } };
    const paidPage = renderReceipt(design, sampleReceipt(settled));
    expect(paidPage).toContain('PAID IN FULL');
    expect(paidPage).not.toContain('Please pay by');
  });
});

describe('blocks', () => {
  it('prints the symbol beside item amounts on rolls only', () => {
    const sheet = renderReceipt({ paper: 'a4' }, sampleReceipt());
    const roll = renderReceipt(SLIP, sampleReceipt());
    expect(sheet).toContain('<td class="num">48.44</td>');
    expect(roll).toContain('<td class="num">Rs 48.44</td>');
    expect(sheet).toContain('class="notes"');
    expect(renderReceipt({ ...SLIP, show: ALL_TOGGLES_ON }, sampleReceipt())).not.toContain(
      'class="notes"',
    );
  });

  // "Whole milk" needs only the minimum name column of 11 characters, so the tight layout fits on
  // the 58 mm roll. "Hydrocortisone" is one word of 14 letters, which is too wide beside the same
  // amounts, so they are stacked.
  it.each([
    ['thermal80', 'Basmati rice 5 kg', 'Rs ', 645, undefined],
    ['thermal80', 'Gold necklace 22K with ruby pendant and earrings', 'Rs ', 155_999.88, 'stacked'],
    ['thermal58', 'Whole milk', '$', 12.5, 'tight'],
    ['thermal58', 'Hydrocortisone', '$', 12.5, 'stacked'],
  ])(
    'keeps amounts beside the name while they fit: %s, %s',
    (paper, name, currencySymbol, price, layout) => {
      const lines = [{ ...LINE, name, unitPrice: price, lineTotal: price }];
      const page = renderReceipt({ ...SLIP, paper }, sampleReceipt({ lines, currencySymbol }));
      // The normal layout writes no class, so nothing matches and the result is undefined, as the
      // first row expects. The totals table has a different class and can't match.
      expect(/<table class="(tight|stacked)"/.exec(page)?.[1]).toBe(layout);
    },
  );

  it('prints a quantity without floating-point noise', () => {
    const lines = [0.1 + 0.2, 1.2345].map((qty) => ({ ...LINE, qty }));
    expect(renderReceipt({}, sampleReceipt({ lines })).match(/(?<=>)x[\d.]+/g)).toEqual([
      'x0.3',
      'x1.2345',
    ]);
  });

  // Direction is judged on the joined lines, so the Arabic name also affects the number below it.
  // The "12" in the address has too few digits to count as a phone number.
  it('isolates phone numbers that follow Arabic text, also on the next line', () => {
    const data = {
      billTo: ['أحمد <b>', '+966 50 123 4567'],
      address: 'الرياض 12',
      phone: '011-555-0142',
    };
    const page = renderReceipt({}, sampleReceipt(data));
    expect(page).toContain('أحمد &lt;b&gt;<br><bdi>+966 50 123 4567</bdi>');
    expect(page).toContain('الرياض 12 / <bdi>011-555-0142</bdi>');
  });

  it('omits empty blocks', () => {
    // The order number holds no character that the barcode can encode, so its block must vanish as
    // well.
    const data = { shipTo: [' ', ''], billTo: [], logo: null, cashier: '', orderNo: 'żół' };
    const page = renderReceipt({ show: ALL_TOGGLES_ON }, sampleReceipt(data));
    // The closing quote is left out on purpose, so that longer class names such as "stamp-wrap" or
    // "logo circle" are caught too.
    for (const block of ['party', 'parties', 'logo', 'barcode', 'stamp']) {
      expect(page).not.toContain(`class="${block}`);
    }
    expect(page).not.toContain('Served by');
    // Seat 0 is a real seat; only null or undefined means that there is none.
    expect(renderReceipt({}, sampleReceipt({ seat: 0 }))).toContain('SEAT 0');
  });

  it("prefers the shop's tax number to the design's own", () => {
    const design = { taxNumber: 'D-1', show: { taxNumber: true } };
    expect(renderReceipt(design, sampleReceipt())).toContain('<b>VAT / Tax No.</b> D-1');
    const registered = sampleReceipt({ taxNumber: 'S-2', taxNumberLabel: 'GSTIN' });
    // The shop's number prints even with the toggle off, which governs only the design's own
    // number.
    const page = renderReceipt({ ...design, show: { taxNumber: false } }, registered);
    expect(page).toContain('<b>GSTIN</b> S-2');
    expect(page).not.toContain('D-1');
  });
});

it.each([
  ['Invoice', ' Copper Kettle ', 'Copper Kettle'],
  ['RECEIPT', 'Copper Kettle', 'Copper Kettle'],
  ['Tax Invoice', 'Copper Kettle', 'Tax Invoice'],
  ['Invoice', ' ', 'Invoice'],
  ['', '', 'Receipt'],
])('turns the title "%s" and the shop name "%s" into the heading "%s"', (title, store, heading) => {
  expect(billHeading(title, store)).toBe(heading);
});

it('formats dates with month names and times on a 12-hour clock', () => {
  // Built from local time, as the formatters read local time, so the result doesn't depend on the
  // machine's time zone. Month 2 is March.
  const at = (hour: number, minute: number) => new Date(2026, 2, 5, hour, minute).getTime();
  expect(formatDate(at(12, 0))).toBe('March 5, 2026');
  expect([at(0, 5), at(12, 30), at(21, 7)].map(formatTime)).toEqual([
    '12:05 AM',
    '12:30 PM',
    '9:07 PM',
  ]);
});
