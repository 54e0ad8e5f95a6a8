// Keeps the room charges on a stay's bill up to date, leaving the bill's other lines alone.
import { r2 } from '@shared/money';
import { sumOf } from '@shared/numbers';
import { UNSETTLED_STATUSES } from '@shared/order-steps';
import type { Order } from '@shared/routes/orders';
import type { StayBill, StayChargeLine } from '@shared/routes/stay';
import { sql } from '../../database/sql';
import { sha256 } from '../core/credentials';
import { getSetting } from '../core/settings';
import { type CoverRow, getCover } from '../floor/listing';
import { saveOrder } from '../sales/save';
import { stayCharges } from './charges';
import { billDiscount, billLines, matchesCharges, stayLinesOf } from './stay-lines';
import { findStayOrders } from './stay-orders';

/** Another till's clock may be ahead of this one's, and its charges with it. */
const CLOCK_TOLERANCE_MS = 10 * 60_000;

/** Throws if the stay doesn't exist. */
export function stayRow(sessionId: string): CoverRow {
  const cover = getCover(sessionId);
  if (!cover) throw new Error('That stay no longer exists.');
  return cover;
}

/** Null for a cover whose charges can't change: one that is closed, or isn't a stay. */
const getStayOrders = ({ id, rate, status }: CoverRow) =>
  rate === null || status === 'closed' ? null : findStayOrders(id);

/** What the stay costs beyond what its bills charge for it. */
export function unbilledTotal(cover: CoverRow): number {
  const orders = getStayOrders(cover);
  if (!orders) return 0;
  const { total } = stayCharges(cover, Date.now(), orders.billedQty);
  const onBill = orders.bill ? stayLinesOf(orders.bill) : [];
  return Math.max(0, r2(total - sumOf(onBill, ({ unitPrice, qty }) => unitPrice * qty)));
}

/** How much of the cover's bills, room service included, is paid or on pay later. */
export function settledTotal({ id }: CoverRow): number {
  const settled = sql<number | null>(
    `SELECT SUM(IIF(status IN (?, ?, ?), paid, total)) FROM orders
     WHERE table_session_id = ? AND +status <> 'void'`,
  ).pluck();
  return r2(Number(settled.get(...UNSETTLED_STATUSES, id) ?? 0));
}

/** Two tills that each start the stay's bill get a sync conflict instead of billing it twice. */
function unusedBillId(sessionId: string): string {
  for (let attempt = 1; ; attempt++) {
    const id = sha256(`${sessionId}/${attempt}`).slice(0, 32);
    if (!sql('SELECT 1 FROM orders WHERE id = ?').get(id)) return id;
  }
}

function saveBill(cover: CoverRow, bill: Order | null, due: StayChargeLine[], userId: string) {
  const id = bill?.id ?? unusedBillId(cover.id);
  const lines = billLines(cover.id, id, bill, due);
  // As on the register: the service charge would raise the agreed room price.
  const hasServiceCharge = due.length === 0 && bill?.mode === 'dine_in';
  return saveOrder(
    {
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
    },
    userId,
  );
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
  const isCharged = bill !== null && stayLinesOf(bill).length > 0;
  if (due.length === 0 && !isCharged) return { orderId: null, charges };

  const isCurrent =
    isCharged &&
    (matchesCharges(bill, due, isExact) ||
      (!isExact && matchesCharges(bill, dueAt(now + CLOCK_TOLERANCE_MS), false)));
  const { id } = isCurrent ? bill : saveBill(cover, bill, due, userId);
  return { orderId: id, charges };
}
