// Mails invoices, quotations and PIN reset codes: from the shop's mailbox, else through the vendor.
import { setTimeout as delay } from 'node:timers/promises';
import { isEmail } from '@shared/mail';
import { hasRole } from '@shared/roles';
import type { MailResult, MailStatus } from '@shared/routes/mail';
import type { OrderHead, OrderStatus } from '@shared/routes/orders';
import type { EstimateInput } from '@shared/routes/print';
import type { User } from '@shared/routes/staff';
import { messageOf, textOf } from '@shared/values';
import type Database from 'better-sqlite3';
import { sql, transaction } from '../../database/sql';
import { getDb } from '../../database/store';
import { audit } from '../core/audit';
import { pinBusiness } from '../core/pin-business';
import { getSettings } from '../core/settings';
import { estimatePdf } from '../documents/estimate';
import { asFileName } from '../documents/pdf';
import { receiptPdfBuffer } from '../documents/print';
import { requireHead } from '../sales/orders';
import { uploadReceipt } from '../sales/receipt-copy';
import { vendorCredentials } from '../vendor/link';
import { notifyVendor, serverRequest } from '../vendor/requests';
import { invoiceMail, pinResetMail, quotationMail } from './content';
import { getMailConfig, normalizeAddress, type Transport, transport } from './mailbox';
import type { MailContent } from './message';
import { rememberRecipient } from './recipients';
import { sendMail } from './smtp';

const MAX_ADDRESS_LENGTH = 254;
const QUIT_WAIT_MS = 5000;
const NOT_COMPLETED: readonly OrderStatus[] = ['open', 'held', 'void'];

const underway = new Set<Promise<unknown>>();

const sendPdf = (
  { config, smtp, from }: Transport,
  to: string,
  mail: MailContent,
  pdf: { filename: string; content: Buffer },
) =>
  sendMail(smtp, {
    ...mail,
    from,
    to,
    replyTo: config.replyTo,
    bcc: config.copyToShop ? config.email : undefined,
    attachments: [{ ...pdf, contentType: 'application/pdf' }],
  });

/** Never throws: without a response from the vendor server, it returns the `problem`. */
export async function invoiceMailStatus(localOnly = false): Promise<MailStatus> {
  const { configured, email } = getMailConfig();
  if (configured) return { configured, email };
  const reply =
    localOnly || !vendorCredentials()
      ? {}
      : await serverRequest('/v1/shop/invoice-mail/status').catch((error) => ({
          problem: messageOf(error),
        }));
  return { configured: false, email: null, ...reply };
}

/**
 * Also settles the bill's queued invoice: one to the same address, which the customer would otherwise
 * get twice, and one that failed, as it does for a mistyped address.
 */
function recordDelivery(db: Database.Database, orderId: string, to: string): void {
  // The till quit during the send.
  if (!db.open) return;
  const now = Date.now();
  transaction(() => {
    sql('UPDATE orders SET emailed_to = ?, emailed_at = ? WHERE id = ?', db).run(to, now, orderId);
    sql(
      `UPDATE invoice_outbox SET status = 'sent', recipient = @to, sent_at = @now, last_error = NULL
       WHERE order_id = @orderId AND (recipient = @to OR status = 'failed') AND status <> 'sent'`,
      db,
    ).run({ to, now, orderId });
  }, db);
}

/** Runs live sync, which belongs to a higher layer. */
type SyncOrders = () => Promise<unknown>;

async function emailThroughVendor(
  orderId: string,
  address: string,
  syncOrders?: SyncOrders,
): Promise<MailResult> {
  const switched = 'The selected business changed. Open the receipt again.';
  const business = pinBusiness();
  const { configured, problem } = await invoiceMailStatus();
  if (!configured) throw new Error(problem ?? 'Connect the shop email in Settings → Email.');
  business.assertOpen(switched);
  // Live sync alone may not carry the bill: a conflict pauses it, and a backlog goes in batches.
  await Promise.all([syncOrders?.(), uploadReceipt(orderId)]);
  business.assertOpen(switched);
  const reply = await serverRequest('/v1/shop/invoice-mail/send', { orderId, to: address });
  const to = textOf(reply.to) || address;
  if (business.isOpen()) {
    recordDelivery(getDb(), orderId, to);
    rememberRecipient(to);
  }
  return { ...reply, ok: true, to };
}

async function emailFromMailbox(order: OrderHead, to: string, userId: string): Promise<MailResult> {
  const db = getDb();
  const business = pinBusiness();
  const mailbox = transport();
  const mail = invoiceMail(order, getSettings());
  const content = await receiptPdfBuffer(order.id);
  business.assertOpen(
    'The selected business changed. Send this invoice from its original business.',
  );
  await sendPdf(mailbox, to, mail, {
    filename: `invoice-${asFileName(order.orderNo)}.pdf`,
    content,
  });
  recordDelivery(db, order.id, to);
  if (business.isOpen()) {
    rememberRecipient(to);
    audit(userId, 'order.invoice_emailed', 'order', order.id, { to });
  }
  return { ok: true, to };
}

export async function emailInvoice(
  orderId: string,
  address: string,
  userId: string,
  syncOrders?: SyncOrders,
): Promise<MailResult> {
  const to = normalizeAddress(address);
  if (!isEmail(to)) throw new Error('That does not look like an email address.');
  const order = requireHead(orderId);
  if (NOT_COMPLETED.includes(order.status))
    throw new Error('Only a completed bill can be emailed.');
  const sending = getMailConfig().configured
    ? emailFromMailbox(order, to, userId)
    : emailThroughVendor(order.id, to, syncOrders);
  underway.add(sending);
  return sending.finally(() => underway.delete(sending));
}

/** Resolves once the invoices on their way have been sent and recorded, or after a few seconds. */
export const invoicesSent = () =>
  Promise.race([Promise.allSettled(underway), delay(QUIT_WAIT_MS, undefined, { ref: false })]);

/** Needs the shop's own mailbox: the vendor server knows nothing of an unsaved cart. */
export async function emailEstimate(input: EstimateInput, address: string): Promise<MailResult> {
  const to = normalizeAddress(address);
  if (to.length > MAX_ADDRESS_LENGTH || !isEmail(to)) {
    throw new Error('Enter a valid customer email address.');
  }
  const business = pinBusiness();
  const mailbox = transport();
  const { fileName, data } = await estimatePdf(input);
  business.assertOpen('The selected business changed. Create the quotation again.');
  const pdf = { filename: fileName, content: Buffer.from(data, 'base64') };
  await sendPdf(mailbox, to, quotationMail(mailbox.from.name), pdf);
  if (business.isOpen()) rememberRecipient(to);
  return { ok: true, to };
}

/**
 * An administrator's or owner's code never goes through the shop's mailbox: a manager can enter
 * their own one there, and would find the code among its sent mail.
 */
export async function sendPinRecoveryCode(
  to: string,
  code: string,
  { name, role }: Pick<User, 'name' | 'role'>,
): Promise<void> {
  const isPrivileged = hasRole(role, 'admin');
  if (!isPrivileged && getMailConfig().configured) {
    const { smtp, from } = transport();
    await sendMail(smtp, { from, to, ...pinResetMail(code, { name, role }) });
    return;
  }
  const { ok } = await notifyVendor('pin.reset', { to, code, name, role });
  if (ok) return;
  throw new Error(
    isPrivileged
      ? 'The code could not be sent. For an owner or administrator it comes from the Pelluvo server: check the internet connection, then try again.'
      : 'The reset email could not be sent. Ask the owner to check email settings.',
  );
}
