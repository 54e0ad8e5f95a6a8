// Renders a bill's design and content as a self-contained HTML page.
import { BALANCE_TOLERANCE } from '../money';
import { PELLUVO_MARK, POWERED_BY } from './brand';
import { code128Svg, code128Symbols } from './code128';
import type { ReceiptData } from './data';
import {
  billHeading,
  esc,
  escLines,
  escText,
  formatAmount,
  formatDate,
  formatTime,
  join,
} from './format';
import { itemTable } from './items';
import { billCss, headingStyle, isNarrow } from './style';
import { normalizeTemplate, type ReceiptTemplate } from './template';

/** The page references no external resources other than those in `fontCss` and `data.logo`. */
export function renderReceipt(design: unknown, data: ReceiptData, fontCss = ''): string {
  // Must come first: billCss and the block functions rely on a normalised template, while the
  // design passed in may be anything.
  const template = normalizeTemplate(design);
  // Worked out once, so the document title and the visible heading agree. The document title is
  // written even when the design hides the heading.
  const heading = billHeading(template.labels.title, data.storeName);
  // The blocks return finished HTML, or an empty string when they have nothing to show, so they
  // are inserted without another round of escaping.
  return `<!doctype html>
<html><head><meta charset="utf-8"><title>${esc(`${heading} ${data.orderNo}`)}</title>
<style>${fontCss}${billCss(template)}</style></head>
<body>
${header(template, data, heading)}
${parties(template, data)}
${stamps(template, data)}
<div class="bar"></div>
${itemTable(template, data)}
<div class="foot">${notes(template, data)}${totals(template, data)}</div>
${barcode(template, data)}
${footer(template, data)}
<div class="platform-brand">${PELLUVO_MARK}<span>${esc(POWERED_BY)}</span></div>
</body></html>`;
}

/**
 * Collects the detail rows as HTML or falsy values and lets join() drop the falsy ones, so a
 * hidden or empty detail leaves no blank row.
 */
function header(template: ReceiptTemplate, data: ReceiptData, heading: string): string {
  const { show, labels } = template;
  const row = (label: string, value: string) => `<div><b>${esc(label)}</b> ${escText(value)}</div>`;
  // Starts with its own separator because it is appended to the order date. Without the date row,
  // the time isn't printed either.
  const time = show.orderTime ? ` · ${formatTime(data.orderDate)}` : '';
  // A pay-later bill must name the customer, even if the design hides the bill-to block.
  const debtor = show.billTo ? '' : join([data.payLater?.customer, data.payLater?.phone], ' · ');
  // The toggle is applied here and not in the row below, because a number from the shop prints
  // whatever the toggle says.
  const designTaxNumber = show.taxNumber ? template.taxNumber : '';

  const meta = [
    show.orderNo && row(labels.orderNo, `#${data.orderNo}`),
    show.orderDate && row(labels.orderDate, formatDate(data.orderDate) + time),
    show.shippingMethod && data.shippingMethod && row(labels.shippingMethod, data.shippingMethod),
    data.cashier && row(labels.servedBy, data.cashier),
    debtor && row(labels.customer, debtor),
    data.taxNumber
      ? row(data.taxNumberLabel || labels.taxNumber, data.taxNumber)
      : designTaxNumber && row(labels.taxNumber, designTaxNumber),
  ];
  // The shape doubles as a CSS class: billCss rounds "circle" and "square", and another value just
  // leaves the corners as they are.
  const logo =
    show.logo && data.logo
      ? `<div class="logo ${esc(template.logoShape)}"><img src="${esc(data.logo)}" alt=""></div>`
      : '';
  // The style passes the width of the longest word to the h1 rule in billCss. For "Copper Kettle"
  // without capitals that is 6 × 0.6 = 3.60, so the font size is limited to the available width
  // divided by 3.6.
  const title = show.title
    ? `<h1 style="${headingStyle(template, heading)}">${esc(heading)}</h1>`
    : '';
  return `<div class="head">${logo}<div class="head-main">${title}<div class="meta">${join(meta)}</div></div></div>`;
}

/**
 * Two empty address blocks join to an empty string, which is returned as it is, so no empty
 * wrapper adds its margin.
 */
function parties({ show, labels }: ReceiptTemplate, data: ReceiptData): string {
  const blocks = join([
    show.shipTo && addressBlock(labels.shipTo, data.shipTo),
    show.billTo && addressBlock(labels.billTo, data.billTo),
  ]);
  return blocks && `<div class="parties">${blocks}</div>`;
}

/** Returns "" if every line is blank. */
function addressBlock(label: string, lines: readonly string[]): string {
  // Blank lines are dropped wherever they stand; the others keep their own spaces. The "?."
  // tolerates a null line.
  const body = lines.filter((line) => line?.trim());
  if (body.length === 0) return '';
  return `<div class="party"><span class="party-label">${esc(label)}</span><span class="party-body">${escLines(body)}</span></div>`;
}

/**
 * No toggle hides these: they depend on the sale alone.
 */
function stamps({ labels }: ReceiptTemplate, data: ReceiptData): string {
  const { payLater } = data;
  const stamp = (text: string) =>
    `<div class="stamp-wrap"><span class="stamp">${esc(text)}</span></div>`;
  // Without a pay-later record this picks the pay-later label, but the check below keeps it from
  // being printed.
  const state = payLater?.settled ? labels.paidInFull : labels.payLater;
  // The seat is compared with null because seat 0 must print. The due date is left out once the
  // bill is settled.
  return join([
    data.copyLabel && stamp(data.copyLabel),
    data.seat != null && stamp(`SEAT ${data.seat}`),
    payLater && stamp(String(state).toUpperCase()),
    payLater?.dueAt &&
      !payLater.settled &&
      `<div class="fnote">${esc(labels.payBy)} ${formatDate(payLater.dueAt)}</div>`,
  ]);
}

/**
 * Rolls never get the box, even with the toggle on. On a sheet it is drawn for an empty note too.
 */
function notes(template: ReceiptTemplate, data: ReceiptData): string {
  if (!template.show.notesBox || isNarrow(template)) return '';
  return `<div class="notes"><b>${esc(template.labels.notes)}</b><span>${escText(data.note)}</span></div>`;
}

/**
 * The order of the array is the order on paper: charges, total, payments, then what is still owed.
 */
function totals(template: ReceiptTemplate, data: ReceiptData): string {
  const { show, labels } = template;
  const row = (label: string, amount: number, className = '') =>
    `<tr${className && ` class="${className}"`}><td>${escText(label)}</td><td class="num">${esc(formatAmount(amount, data.currencySymbol))}</td></tr>`;

  // Split tax rows replace the single amount; printing both would show the tax twice.
  const taxes = data.taxLines?.length
    ? data.taxLines
    : [{ label: data.taxLabel || labels.tax, amount: data.tax }];
  // An overpayment gives zero and not a negative balance. A total of 100 with 40 paid leaves 60.
  const balance = Math.max(0, data.total - data.paid);
  // Stays true after settlement, so the payments and the paid amount still print; the balance row
  // then disappears because nothing is owed.
  const onCredit = Boolean(data.payLater);

  // A zero service charge or tip yields the number 0 here, which join() filters out. Only the last
  // tax row is ruled, found by object identity, so two rows with equal texts and amounts are still
  // told apart.
  const rows = join([
    show.subtotal && row(labels.subtotal, data.subtotal),
    show.shipping && row(labels.shipping, data.shipping, 'ruled'),
    show.discount &&
      (data.discount !== 0 || template.preset === 'invoice') &&
      row(labels.discount, data.discount),
    ...(show.tax
      ? taxes.map((tax) => row(tax.label, tax.amount, tax === taxes.at(-1) ? 'ruled' : ''))
      : []),
    data.serviceCharge && row('Service charge', data.serviceCharge),
    show.tip && data.tip && row(labels.tip, data.tip),
    row(labels.total, data.total, 'grand'),
    ...(show.payments || onCredit
      ? data.payments.map((payment) => row(payment.label, payment.amount, 'pay'))
      : []),
    onCredit && row(labels.paid, data.paid),
    (show.balance || onCredit) &&
      balance > BALANCE_TOLERANCE &&
      row(labels.balance, balance, 'grand'),
  ]);
  return `<table class="totals">${rows}</table>`;
}

function barcode(template: ReceiptTemplate, { orderNo }: ReceiptData): string {
  // Checked without the "#" prefix, which on its own would produce a useless barcode.
  if (!template.show.barcode || code128Symbols(orderNo).length === 0) return '';
  // The encoded text includes the "#", so a scan gives the same text that the footer prints as the
  // barcode number.
  const svg = isNarrow(template)
    ? code128Svg(`#${orderNo}`, 40, 1.05)
    : code128Svg(`#${orderNo}`, 54, 1.6);
  return `<div class="barcode">${svg}</div>`;
}

/**
 * data.phone must be a string because replace() is called on it; shopTexts converts numbers for
 * this reason.
 */
function footer(template: ReceiptTemplate, data: ReceiptData): string {
  const { show, labels } = template;
  // Non-breaking spaces keep the number from wrapping on a narrow roll.
  const phone = data.phone.replace(/ (?=[\d(])/g, '\u00a0');
  // A copy leaves out the shop's footer text. The design's footer address, if set, replaces both
  // the shop's address and its phone number. Falsy entries are filtered out before joining, or
  // they would leave empty lines.
  const lines = [
    show.barcodeNumber && `#${data.orderNo}`,
    show.thanks && template.footerNote,
    !data.copyLabel && data.shopFooter,
    data.storeName,
    show.storeAddress && (template.footerAddress || join([data.address, phone], ' / ')),
  ];
  // For a bill of several sheets the style sheet hides this line and counts the pages itself.
  const page = `${labels.page} ${data.page} ${labels.of} ${data.pages}`;
  return join([
    `<div class="fnote">${escLines(lines.filter(Boolean))}</div>`,
    show.pageNumber && `<div class="page">${esc(page)}</div>`,
  ]);
}
