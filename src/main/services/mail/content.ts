// The subjects and bodies of the mails that the till sends. Mail programs need inline styles.
import { LOCALE } from '@shared/locale';
import { BALANCE_TOLERANCE } from '@shared/money';
import { printedOrderNo } from '@shared/order-number';
import { balanceOf } from '@shared/orders';
import { esc, formatAmount, join } from '@shared/receipt/format';
import type { OrderHead } from '@shared/routes/orders';
import type { Settings } from '@shared/routes/settings';
import type { User } from '@shared/routes/staff';
import type { MailContent } from './message';

const INK = '#13211a';
const MUTED = '#5b6b62';
const LINE = '#dde5df';
const FONT = `font:15px/1.5 'Segoe UI',Roboto,Helvetica,Arial,sans-serif;color:${INK}`;

const small = (html: string): string => `<p style="font-size:13px;color:${MUTED}">${html}</p>`;

const card = (maxWidthPx: number, body: string, header = ''): string =>
  `<div style="background:#f2f6f3;padding:24px 12px;${FONT}">
<div style="max-width:${maxWidthPx}px;margin:0 auto;background:#fff;border-radius:14px;overflow:hidden">
${header}<div style="padding:12px 28px">${body}</div></div></div>`;

export const testMail = (storeName: string, email: string): MailContent => ({
  subject: `Email is working on ${storeName}`,
  text: `This is a test from your Pelluvo till. Invoices you email to customers will come from ${email}.`,
  html: `<div style="${FONT}"><p><b>Email is working.</b></p>
<p>Invoices you email to customers from ${esc(storeName)} will come from <b>${esc(email)}</b>.</p>
${small('Sent from Pelluvo.')}</div>`,
});

export function quotationMail(senderName: string): MailContent {
  const text = 'Your quotation PDF is attached. This is an estimate, not a paid invoice.';
  return { subject: `Quotation from ${senderName}`, text, html: `<p>${text}</p>` };
}

/** Names the account, so that nobody can pass the reset of another one off as their own. */
export function pinResetMail(
  code: string,
  { name, role }: Pick<User, 'name' | 'role'>,
): MailContent {
  const account = `${name} (${role.replaceAll('_', ' ')})`;
  return {
    subject: 'Pelluvo PIN reset',
    text: `A new PIN was requested for ${account}. The Pelluvo PIN reset code is ${code}. It expires in 10 minutes. If you do not know of this request, ignore this email.`,
    html: card(
      600,
      `<p style="font-size:13px;font-weight:700;color:#0f7a50">Pelluvo</p>
<h1 style="font-size:22px;margin:0">Approve a staff PIN reset</h1>
<p>A new PIN was requested for <b>${esc(account)}</b>. The code below lets the person who has it set that PIN.</p>
<p style="border:1px solid ${LINE};border-radius:12px;padding:16px;text-align:center;white-space:nowrap;font:700 32px Consolas,Menlo,monospace;letter-spacing:8px">${esc(code)}</p>
<p>Valid for 10 minutes. If you do not know of this request, ignore this email. The current PIN remains unchanged.</p>
${small('Pelluvo account security · Do not share this code with anyone who did not request your approval.')}`,
    ),
  };
}

type Row = [label: string, value: string, isEmphasised?: boolean];

const longDate = (time: number, year?: 'numeric'): string =>
  new Date(time).toLocaleDateString(LOCALE, { day: 'numeric', month: 'long', year });

function rowHtml([label, value, isEmphasised]: Row): string {
  const cell = `padding:8px 0;border-top:1px solid ${LINE};${isEmphasised ? 'font-weight:700;font-size:17px' : 'font-size:15px'}`;
  return `<tr><td style="${cell};color:${MUTED}">${label}</td><td style="${cell};text-align:right">${esc(value)}</td></tr>`;
}

export function invoiceMail(order: OrderHead, settings: Settings): MailContent {
  const { storeName, address, phone } = settings;
  const money = (amount: number) => formatAmount(amount, settings.currencySymbol);
  const balance = Math.max(0, balanceOf(order));
  const isOnCredit = order.status === 'credit';

  const rows: Row[] = [
    ['Bill number', printedOrderNo(order.orderNo, order.id)],
    ['Date', longDate(order.createdAt, 'numeric')],
    ['Total', money(order.total), true],
    ['Paid', money(order.paid)],
  ];
  if (balance > BALANCE_TOLERANCE) rows.push(['Balance due', money(balance), true]);
  if (isOnCredit && order.creditDueAt) rows.push(['Please pay by', longDate(order.creditDueAt)]);

  const greeting = order.customerName ? `Dear ${order.customerName},` : 'Hello,';
  const thanks = 'Thank you for your purchase. Your invoice is attached.';
  const owing = (amount: string) =>
    `Here is your invoice. A balance of ${amount} is still to be paid.`;
  const lead = isOnCredit
    ? `Thank you for shopping with us. ${owing(`<b>${esc(money(balance))}</b>`)}`
    : thanks;
  const questions = phone
    ? `Questions? Call us on ${esc(phone)} or reply to this email.`
    : 'Questions? Just reply to this email.';
  const stillDue = isOnCredit ? ` — ${money(balance)} still due` : '';

  return {
    subject: `Invoice ${printedOrderNo(order.orderNo, order.id)}${stillDue} from ${storeName}`,
    text: [
      greeting,
      isOnCredit ? owing(money(balance)) : thanks,
      rows.map(([label, value]) => `${label}: ${value}`).join('\n'),
      join([storeName, phone], ' · '),
    ].join('\n\n'),
    html: card(
      520,
      `<p>${esc(greeting)}</p><p>${lead}</p>
<table style="width:100%;border-collapse:collapse">${rows.map(rowHtml).join('')}</table>
${small(`The full bill is attached as a PDF. ${questions}`)}`,
      `<div style="background:${INK};color:#fff;padding:22px 28px">
<div style="font-size:20px;font-weight:700">${esc(storeName)}</div>
${address ? `<div style="font-size:13px;color:${LINE}">${esc(address)}</div>` : ''}</div>`,
    ),
  };
}
