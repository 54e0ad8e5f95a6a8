// Customers' invoices: their links, their page and PDF, and e-mails of them, which are printed instead.
import { isEmail } from '@shared/mail';
import { formatDate } from '@shared/receipt/format';
import { HttpError, textField } from '../http';
import {
  type Context,
  file,
  page,
  publicRoute,
  type Service,
  type ShopContext,
  shopRoute,
} from '../router';
import { newKey } from '../secrets';
import { textPdf } from '../text-pdf';
import { getReceipt, type Receipt } from './receipts';

const NOT_READY = 'The invoice is not ready yet.';

/** The bill's permanent, unguessable URL. */
export function invoiceUrl({ db, shop, baseUrl }: ShopContext, orderId: string): string {
  // Without this, a request that names no bill would store a link under an empty order id.
  if (!orderId) throw new HttpError(400, 'Name the bill.');
  // A fresh key is offered on each call, but the table allows one row per shop and bill, so for a
  // bill that has a link the insert does nothing. The query below then reads the first token back,
  // and addresses already handed out keep working.
  db.run(
    'INSERT INTO invoice_links VALUES (?, ?, ?) ON CONFLICT DO NOTHING',
    newKey(),
    shop.id,
    orderId,
  );
  const link = db.get<{ token: string }>(
    'SELECT token FROM invoice_links WHERE shop_id = ? AND order_id = ?',
    shop.id,
    orderId,
  );
  return `${baseUrl}/receipts/invoice/${link?.token}`;
}

function invoiceRows(receipt: Receipt): [string, string][] {
  const { items, discount, tax, total, paid, currency } = receipt;
  // Amounts are in whole currency units, not cents: 12.5 in USD becomes "USD 12.50".
  const row = (label: string, amount: number): [string, string] => [
    label,
    `${currency} ${amount.toFixed(2)}`,
  ];
  // Discount and tax are left out when they are zero, and the balance unless something is owed. A
  // total of 50 with 20 paid ends in "Balance due" 30; a bill paid in full ends at "Paid".
  return [
    ...items.map(({ n, q, t }) => row(`${q} × ${n}`, t)),
    ...(discount ? [row('Discount', discount)] : []),
    ...(tax ? [row('Tax', tax)] : []),
    row('Total', total),
    row('Paid', paid),
    ...(total > paid ? [row('Balance due', total - paid)] : []),
  ];
}

/** One URL serves both: a page to a browser, and the PDF to a till or with "?pdf". */
function showInvoice({ db, params: [token = ''], headers, query }: Context) {
  // The token alone leads to the shop and the bill, so a customer needs no account to open the
  // address.
  const link = db.get<{ shopId: string; orderId: string; shopName: string }>(
    `SELECT shop_id AS shopId, order_id AS orderId, name AS shopName
     FROM invoice_links JOIN shops ON shops.id = shop_id WHERE token = ?`,
    token,
  );
  const receipt = link && getReceipt(db, link.shopId, link.orderId);
  // A link can exist before its receipt, because invoiceUrl doesn't look for one. An unknown token
  // gets the same answer.
  if (!link || !receipt) throw new HttpError(404, NOT_READY);
  const text = `Invoice ${receipt.orderNo} · ${formatDate(receipt.createdAt)}`;
  const rows = invoiceRows(receipt);
  // Browsers name text/html in their Accept header; a client that doesn't falls through to the
  // PDF. The page's own link adds the query to the same address, which skips this branch.
  if (headers.accept?.includes('text/html') && !query.has('pdf')) {
    return page({
      title: link.shopName,
      text,
      rows,
      link: { url: '?pdf', label: 'Download the PDF' },
    });
  }
  // Uses the same rows as the page, each joined into one line such as "Total: USD 12.50", so the
  // two versions can't show different amounts.
  return file(
    'application/pdf',
    textPdf([link.shopName, text, '', ...rows.map((row) => row.join(': '))]),
  );
}

/** The mailbox that a till of the shop has tested, else the owner's address. */
const replyAddress = ({ db, shop, owner }: ShopContext): string =>
  db.get<{ email: string }>('SELECT email FROM shared_mailboxes WHERE shop_id = ?', shop.id)
    ?.email ?? owner.email;

/**
 * Lower-cases the address before checking it, so what is stored or printed is in one form.
 */
function requireAddress(value: unknown): string {
  const address = textField(value).toLowerCase();
  if (!isEmail(address)) throw new HttpError(400, 'That does not look like an email address.');
  return address;
}

function sendInvoice(context: ShopContext) {
  const { db, shop, body } = context;
  const to = requireAddress(body.to);
  const orderId = textField(body.orderId);
  const receipt = getReceipt(db, shop.id, orderId);
  // Checked before invoiceUrl runs, so a refused mail leaves no new link behind. The shop's own id
  // is part of the lookup, which keeps one shop from sending another's invoice.
  if (!receipt) throw new HttpError(404, NOT_READY);
  console.log(
    `\nE-mail of ${shop.name} to ${to} (invoice ${receipt.orderNo}): ${invoiceUrl(context, orderId)}\n`,
  );
  return { ok: true, to };
}

/**
 * The unique pair of shop and order is what invoiceUrl relies on to keep one link per bill;
 * without it, each call would add a row.
 */
export const invoices: Service = {
  tables: `
    CREATE TABLE IF NOT EXISTS invoice_links (
      token TEXT PRIMARY KEY, shop_id TEXT NOT NULL REFERENCES shops ON DELETE CASCADE,
      order_id TEXT NOT NULL, UNIQUE (shop_id, order_id));
    CREATE TABLE IF NOT EXISTS shared_mailboxes (
      shop_id TEXT PRIMARY KEY REFERENCES shops ON DELETE CASCADE, email TEXT NOT NULL);`,
  routes: [
    shopRoute('POST /v1/shop/invoice-link', (context) => ({
      url: invoiceUrl(context, textField(context.body.orderId)),
    })),
    publicRoute('GET /receipts/invoice/:token', showInvoice),
    shopRoute('POST /v1/shop/invoice-mail/status', (context) => ({
      configured: true,
      email: replyAddress(context),
      deliveryFrom: 'invoices@pelluvo.invalid',
    })),
    shopRoute('POST /v1/shop/invoice-mail/send', sendInvoice),
    shopRoute('POST /v1/shop/invoice-mail/share', ({ db, shop, body }) => {
      // A shop has one mailbox, so sharing another address replaces the first, and replyAddress
      // returns the new one from then on.
      db.run(
        'INSERT INTO shared_mailboxes VALUES (?, ?) ON CONFLICT DO UPDATE SET email = excluded.email',
        shop.id,
        requireAddress(body.email),
      );
      return { ok: true };
    }),
  ],
};
