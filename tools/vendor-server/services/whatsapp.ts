// The WhatsApp relay: each shop's linked phone and its queue, and a page that stands in for a phone.
import type { RecentWhatsAppJob, WhatsAppJob, WhatsAppPhoneStatus } from '@shared/routes/whatsapp';
import { announce } from '../console';
import type { VendorDb } from '../db';
import { HttpError, textField } from '../http';
import {
  type Context,
  page,
  publicRoute,
  type Service,
  type ShopContext,
  shopRoute,
} from '../router';
import { newId } from '../secrets';
import { invoiceUrl } from './invoices';

/**
 * A phone counts as online while its last contact is less than a minute old. Anything that polls
 * as a phone must do so more often than this.
 */
const ONLINE_MS = 60_000;
/**
 * The browser page links itself under this fixed device id, so any browser that opens a shop's
 * page acts as the same phone.
 */
const PRACTICE_PHONE = { deviceId: 'practice-phone', deviceName: 'Practice phone' };

interface Phone {
  deviceId: string;
  deviceName: string;
  lastSeen: number;
}

/**
 * A shop has at most one row here, because `shop_id` is the primary key.
 */
const getPhone = (db: VendorDb, shopId: string): Phone | undefined =>
  db.get(
    `SELECT device_id AS deviceId, device_name AS deviceName, last_seen AS lastSeen
     FROM whatsapp_phones WHERE shop_id = ?`,
    shopId,
  );

/**
 * REPLACE overwrites the shop's row, so linking a second device unlinks the first, whose next
 * `checkIn` then fails. Waiting bills stay queued for the new phone.
 */
function linkPhone(db: VendorDb, shopId: string, device: Record<string, unknown>): void {
  db.run(
    'REPLACE INTO whatsapp_phones VALUES (?, ?, ?, ?)',
    shopId,
    textField(device.deviceId),
    textField(device.deviceName),
    Date.now(),
  );
}

/** Notes that the device is in contact. Returns false unless it is the linked phone. */
const checkIn = (db: VendorDb, shopId: string, deviceId: unknown): boolean =>
  db.run(
    'UPDATE whatsapp_phones SET last_seen = ? WHERE shop_id = ? AND device_id = ?',
    Date.now(),
    shopId,
    textField(deviceId),
  ) > 0;

/**
 * Ordered by `rowid`, so bills go out in the order they were queued. A job drops off this list as
 * soon as `finishJob` gives it another status.
 */
const listQueued = (db: VendorDb, shopId: string): WhatsAppJob[] =>
  db.all(
    `SELECT id, order_no AS orderNo, phone, text, pdf_url AS pdfUrl FROM whatsapp_jobs
     WHERE shop_id = ? AND status = 'queued' ORDER BY rowid`,
    shopId,
  );

/**
 * The latest 20 jobs in any status, newest first, the reverse of the sending order.
 */
const listRecent = ({ db, shop }: ShopContext): RecentWhatsAppJob[] =>
  db.all(
    `SELECT id, order_no AS orderNo, phone, created_at AS createdAt, status FROM whatsapp_jobs
     WHERE shop_id = ? ORDER BY rowid DESC LIMIT 20`,
    shop.id,
  );

/** Only a waiting job changes, so repeating a request is harmless. */
function finishJob(db: VendorDb, shopId: string, id: unknown, status: string): void {
  // The status condition makes the first outcome final: cancelling a job already marked as opened
  // changes nothing and raises no error.
  db.run(
    `UPDATE whatsapp_jobs SET status = ? WHERE shop_id = ? AND id = ? AND status = 'queued'`,
    status,
    shopId,
    textField(id),
  );
}

/**
 * `thisDevice` tells the asking device whether it is the linked phone. Asking doesn't count as
 * contact, so a till that polls the status can't make the phone look online.
 */
function phoneStatus({ db, shop, body }: ShopContext): WhatsAppPhoneStatus {
  const phone = getPhone(db, shop.id);
  return {
    linked: phone !== undefined,
    online: phone !== undefined && Date.now() - phone.lastSeen < ONLINE_MS,
    deviceName: phone?.deviceName ?? null,
    thisDevice: phone !== undefined && phone.deviceId === body.deviceId,
    lastSeen: phone?.lastSeen ?? null,
    queued: listQueued(db, shop.id).length,
  };
}

/**
 * Every successful check also renews `last_seen`, so a phone stays online simply by asking for
 * jobs or marking them.
 */
function assertIsPhone({ db, shop, body }: ShopContext): void {
  if (!checkIn(db, shop.id, body.deviceId)) {
    throw new HttpError(403, "This phone is not the shop's WhatsApp phone.");
  }
}

/**
 * Puts a bill in the queue for the linked phone. It is refused when no phone is linked, since
 * nothing would collect it.
 */
function queueBill(context: ShopContext) {
  const { db, shop, body } = context;
  if (!getPhone(db, shop.id)) throw new HttpError(409, 'No WhatsApp phone is linked to this shop.');
  const phone = textField(body.phone);
  // Digits only, without a plus sign or spaces: 491701234567 passes, +491701234567 does not. The
  // plus is added where the practice page shows the number.
  if (!/^\d{8,15}$/.test(phone)) throw new HttpError(400, 'That is not a WhatsApp number.');
  const url = invoiceUrl(context, textField(body.orderId));
  // A till that lost the response sends the bill again.
  const waiting = listQueued(db, shop.id).find((job) => job.pdfUrl === url && job.phone === phone);
  // Only queued jobs are compared, by invoice link and number. Once the bill has been opened,
  // failed or cancelled, sending it again makes a new job.
  if (waiting) return { id: waiting.id };
  const id = newId();
  // The values go in by position, so they must follow the column order of the table below. The
  // link is inserted through a function because a plain replacement string would give `$`
  // sequences in it a special meaning.
  db.run(
    `INSERT INTO whatsapp_jobs VALUES (?, ?, ?, ?, ?, ?, 'queued', ?)`,
    id,
    shop.id,
    textField(body.orderNo),
    phone,
    textField(body.message).replaceAll('{link}', () => url),
    url,
    Date.now(),
  );
  return { id };
}

function announcePracticePhone({ shop, baseUrl }: ShopContext): void {
  announce(`Practice WhatsApp phone of ${shop.name}: ${baseUrl}/whatsapp-phone/${shop.id}`);
}

/** Links the browser as the shop's phone, then shows the waiting bills one at a time. */
function practicePhone({ db, method, query, params: [shopId = ''] }: Context) {
  if (!db.get('SELECT 1 FROM shops WHERE id = ?', shopId))
    throw new HttpError(404, 'There is no such shop.');
  // Both buttons post to this page. A `job` in the query marks that bill as sent; without one the
  // post links the browser as the phone.
  if (method === 'POST' && query.has('job')) finishJob(db, shopId, query.get('job'), 'opened');
  else if (method === 'POST') linkPhone(db, shopId, PRACTICE_PHONE);

  // Runs on every load, so the page's own refreshes, 5 or 15 seconds apart, keep the practice
  // phone online. If another device has been linked since, the check fails and the page offers to
  // link again.
  if (!checkIn(db, shopId, PRACTICE_PHONE.deviceId)) {
    return page({
      title: PRACTICE_PHONE.deviceName,
      text: "This page stands in for the shop's Android phone. Tills hand their bills to it once it is linked.",
      form: { action: '?', button: 'Make this the WhatsApp phone' },
    });
  }
  // The oldest bill gets the page and its button, and the rest are only listed. Marking it brings
  // up the next one.
  const [job, ...others] = listQueued(db, shopId);
  if (!job)
    return page({
      title: PRACTICE_PHONE.deviceName,
      text: 'Waiting for paid bills.',
      refreshSeconds: 5,
    });
  return page({
    title: `To +${job.phone}`,
    text: job.text,
    rows: others.map(({ orderNo, phone }) => [`Waiting: ${orderNo}`, `+${phone}`]),
    link: { url: job.pdfUrl, label: 'Open the invoice' },
    form: { action: `?job=${job.id}`, button: 'Mark as sent' },
    refreshSeconds: 15,
  });
}

export const whatsapp: Service = {
  tables: `
    CREATE TABLE IF NOT EXISTS whatsapp_phones (
      shop_id TEXT PRIMARY KEY REFERENCES shops ON DELETE CASCADE, device_id TEXT NOT NULL,
      device_name TEXT NOT NULL, last_seen INTEGER NOT NULL);
    CREATE TABLE IF NOT EXISTS whatsapp_jobs (
      id TEXT PRIMARY KEY, shop_id TEXT NOT NULL REFERENCES shops ON DELETE CASCADE,
      order_no TEXT NOT NULL, phone TEXT NOT NULL, text TEXT NOT NULL, pdf_url TEXT NOT NULL,
      status TEXT NOT NULL, created_at INTEGER NOT NULL);`,
  routes: [
    shopRoute('POST /v1/shop/whatsapp/status', phoneStatus),
    shopRoute('POST /v1/shop/whatsapp/link', (context) => {
      // Links first, so the status returned already describes the new phone.
      linkPhone(context.db, context.shop.id, context.body);
      return phoneStatus(context);
    }),
    shopRoute('POST /v1/shop/whatsapp/unlink', (context) => {
      const { db, shop } = context;
      db.run('DELETE FROM whatsapp_phones WHERE shop_id = ?', shop.id);
      // Bills left waiting would otherwise go to whichever phone is linked next. They stay in the
      // table and so in the recent list, as cancelled.
      for (const { id } of listQueued(db, shop.id)) finishJob(db, shop.id, id, 'cancelled');
      return phoneStatus(context);
    }),
    shopRoute('POST /v1/shop/whatsapp/queue', queueBill),
    shopRoute('POST /v1/shop/whatsapp/recent', (context) => {
      // Only the WhatsApp settings tab asks for this, which is where a phone is wanted.
      announcePracticePhone(context);
      return listRecent(context);
    }),
    shopRoute('POST /v1/shop/whatsapp/cancel', (context) => {
      finishJob(context.db, context.shop.id, context.body.id, 'cancelled');
      return listRecent(context);
    }),
    shopRoute('POST /v1/shop/whatsapp/next', (context) => {
      assertIsPhone(context);
      // Handing out jobs doesn't take them off the queue. They are returned again until the phone
      // marks them, so a lost response loses no bill.
      return { jobs: listQueued(context.db, context.shop.id) };
    }),
    shopRoute('POST /v1/shop/whatsapp/mark', (context) => {
      const { db, shop, body } = context;
      assertIsPhone(context);
      // Anything other than `failed` is recorded as opened, so a phone can't store a status of its
      // own making.
      finishJob(db, shop.id, body.id, body.status === 'failed' ? 'failed' : 'opened');
      return { ok: true };
    }),
    publicRoute('GET /whatsapp-phone/:shop', practicePhone),
    publicRoute('POST /whatsapp-phone/:shop', practicePhone),
  ],
};
