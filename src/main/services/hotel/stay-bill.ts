// Keeps the room charges on a stay's bill up to date, leaving the bill's other lines alone.
import { r2 } from '@shared/money';
import type { CartOrder, Order } from '@shared/routes/orders';
import type { StayBill, StayChargeLine, StayDetail } from '@shared/routes/stay';
import { sql, transaction } from '../../database/sql';
import { sha256 } from '../core/credentials';
import { getSetting } from '../core/settings';
import { COVER_ORDER_IDS, type CoverRow, getCover } from '../floor/listing';
import { saveOrder } from '../sales/save';
import { computeTotals } from '../sales/totals';
import { stayCharges } from './charges';
import { billDiscount, billLines, matchesCharges, stayLinesOf } from './stay-lines';
import { findStayOrders, type StayOrders } from './stay-orders';

/** Another till's clock may be ahead of this one's, and its charges with it. */
const CLOCK_TOLERANCE_MS = 10 * 60_000;

/** Throws if the stay doesn't exist. */
export function stayRow(sessionId: string): CoverRow {
  const cover = getCover(sessionId);
  if (!cover) throw new Error('That stay no longer exists.');
  return cover;
}

/** Null for a cover whose charges can't change: one that is closed, or isn't a stay. */
const getStayOrders = ({ id, rate, status }: CoverRow, ifReopened = false) =>
  rate === null || status === 'closed' ? null : findStayOrders(id, ifReopened);

/** Two tills that each start the stay's bill get a sync conflict instead of billing it twice. */
function unusedBillId(sessionId: string): string {
  for (let attempt = 1; ; attempt++) {
    const id = sha256(`${sessionId}/${attempt}`).slice(0, 32);
    if (!sql('SELECT 1 FROM orders WHERE id = ?').get(id)) return id;
  }
}

/** The bill as it is to be saved, with these room charges. */
function withCharges(cover: CoverRow, bill: Order | null, due: StayChargeLine[]): CartOrder {
  const id = bill?.id ?? unusedBillId(cover.id);
  const lines = billLines(cover.id, id, bill, due);
  // As on the register: the service charge would raise the agreed room price.
  const hasServiceCharge = due.length === 0 && bill?.mode === 'dine_in';
  return {
    id,
    expectedRevision: bill?.revision,
    businessType: getSetting('businessType') ?? 'hotel',
    mode: bill?.mode ?? 'dine_in',
    tableSessionId: cover.id,
    customerId: bill?.customerId,
    customerName: bill?.customerName ?? cover.guest_name,
    lines,
    ...(bill && billDiscount(bill, lines)),
    tip: bill?.tip,
    serviceChargePct: hasServiceCharge ? getSetting('serviceCharge') : 0,
    note: bill?.note,
  };
}

const hasCharges = (bill: Order | null) => bill !== null && stayLinesOf(bill).length > 0;

/** What the next sync adds to the stay's bill, with its tax. */
function unbilledTotal(cover: CoverRow, { bill, billedQty }: StayOrders): number {
  const due = stayCharges(cover, Date.now(), billedQty).lines;
  if (due.length === 0 && !hasCharges(bill)) return 0;
  const { total } = computeTotals(withCharges(cover, bill, due));
  return Math.max(0, r2(total - (bill?.total ?? 0)));
}

type StayBalance = Omit<StayDetail, 'charges' | 'documents' | 'checkedInAt'>;
type PaidSums = Pick<StayDetail, 'billed' | 'settled' | 'owed' | 'refunded'>;

export function stayBalance(cover: CoverRow): StayBalance {
  const orders = getStayOrders(cover, true);
  const { billed, settled, owed, refunded } = sql(
    `SELECT total(total) AS billed,
       total(iif(status IN ('paid', 'refunded'), total, paid)) AS settled,
       total(iif(status = 'credit', total - paid, 0)) AS owed, total(refunded) AS refunded
     FROM (
       SELECT status, paid, total,
         (SELECT -total(amount) FROM payments WHERE order_id = o.id AND amount < 0) AS refunded
       FROM orders o WHERE id IN (${COVER_ORDER_IDS}) AND +status <> 'void')`,
  ).get({ sessionId: cover.id }) as PaidSums;
  return {
    unbilled: orders ? unbilledTotal(cover, orders) : 0,
    billedNights: orders?.billedQty('nights') ?? 0,
    billed: r2(billed),
    settled: r2(settled - refunded),
    owed: r2(owed),
    refunded: r2(refunded),
  };
}

interface SyncOptions {
  now?: number;
  /** For changed terms: the bill isn't left as another till's clock or date format would have it. */
  isExact?: boolean;
}

/**
 * Bills what the stay's other bills don't carry. It writes only when that has changed: a new revision
 * would fail the cashier's next save.
 */
export function syncStayBill(
  sessionId: string,
  userId: string,
  { now = Date.now(), isExact = false }: SyncOptions = {},
): StayBill {
  const cover = stayRow(sessionId);
  const charges = stayCharges(cover, now);
  const orders = getStayOrders(cover);
  if (!orders) return { orderId: null, charges };

  const { bill, billedQty } = orders;
  const dueAt = (time: number) => stayCharges(cover, time, billedQty).lines;
  const due = dueAt(now);
  if (due.length === 0 && !hasCharges(bill)) return { orderId: null, charges };

  const isCurrent =
    bill &&
    hasCharges(bill) &&
    (matchesCharges(bill, due, isExact) ||
      (!isExact && matchesCharges(bill, dueAt(now + CLOCK_TOLERANCE_MS), false)));
  const { id } = isCurrent ? bill : saveOrder(withCharges(cover, bill, due), userId);
  return { orderId: id, charges };
}

/**
 * Ends the payment of the stay's bills, during which the room charges stand still, and brings them up
 * to date. Without it, nights added to a part-paid stay would never be billed.
 */
export function reopenStayBill(sessionId: string, userId: string): StayBill {
  return transaction(() => {
    sql(
      `UPDATE orders SET status = 'open' WHERE table_session_id = ? AND +status = 'tendering'`,
    ).run(sessionId);
    return syncStayBill(sessionId, userId);
  });
}
