// Keeps the room charges on a stay's bill up to date, leaving the bill's other lines alone.
import { isStayCharge } from '@shared/kitchen';
import type { LineInput, Order, OrderStatus } from '@shared/routes/orders';
import type { StayBill, StayChargeLine } from '@shared/routes/stay';
import { sql } from '../../database/sql';
import { id as newId, sha256 } from '../core/credentials';
import { getSetting } from '../core/settings';
import { type CoverRow, getCover } from '../floor/listing';
import { selectOrders } from '../sales/orders';
import { saveOrder } from '../sales/save';
import { stayCharges } from './charges';

const PRODUCT_PREFIX = 'stay:';
const EDITABLE: readonly OrderStatus[] = ['open', 'held'];
const BILLED: readonly OrderStatus[] = ['paid', 'credit', 'tendering'];

/** Throws if the stay doesn't exist. */
export function stayRow(sessionId: string): CoverRow {
  const cover = getCover(sessionId);
  if (!cover) throw new Error('That stay no longer exists.');
  return cover;
}

const stayLinesOf = (order: Order) =>
  order.items.filter((line) => !line.voided && isStayCharge(line));

/** Returns the order that takes the charges, "new" if one is needed, or null if they are billed. */
function chooseBill(sessionId: string): Order | 'new' | null {
  // The line ids also find a bill that the register has detached from the room, charges and all.
  const orders = selectOrders(
    `WHERE o.id IN (
       SELECT id FROM orders WHERE table_session_id = @sessionId
       UNION SELECT order_id FROM order_items WHERE id > @sessionId || '-' AND id < @sessionId || '.')
     ORDER BY o.created_at DESC, o.rowid DESC`,
    { sessionId },
  );
  const isEditable = ({ status }: Order) => EDITABLE.includes(status);
  const isBilled = ({ status }: Order) => BILLED.includes(status);
  const charged = orders.filter((order) => stayLinesOf(order).length > 0);
  const current = charged.find(isEditable);
  if (current) return current;
  if (charged.some(isBilled)) return null;
  // Charges whose bill was voided or refunded are due again, whatever else has been paid.
  const isSettled = charged.length === 0 && orders.some(isBilled);
  return orders.find(isEditable) ?? (isSettled ? null : 'new');
}

function matchesCharges(bill: Order, charges: StayChargeLine[]): boolean {
  const lines = stayLinesOf(bill);
  return (
    lines.length === charges.length &&
    charges.every(({ key, name, qty, unitPrice }, index) => {
      const line = lines[index];
      return (
        line?.productId === PRODUCT_PREFIX + key &&
        line.name === name &&
        line.qty === qty &&
        line.unitPrice === unitPrice
      );
    })
  );
}

/** Every till derives the same id. Line ids are unique, though, and a void bill keeps its own. */
function unusedLineId(sessionId: string, key: string, bill: Order | null): string {
  const fixed = `${sessionId}-${key}`;
  const isTaken = sql('SELECT 1 FROM order_items WHERE id = ? AND order_id IS NOT ?').get(
    fixed,
    bill?.id ?? null,
  );
  // Live sync refuses ids longer than 64 characters.
  return isTaken ? `${fixed}-${newId().slice(0, 8)}` : fixed;
}

/** Two tills that each start the stay's bill get a sync conflict instead of billing it twice. */
function unusedBillId(sessionId: string): string {
  for (let attempt = 1; ; attempt++) {
    const id = sha256(`${sessionId}/${attempt}`).slice(0, 32);
    if (!sql('SELECT 1 FROM orders WHERE id = ?').get(id)) return id;
  }
}

function billLines(sessionId: string, bill: Order | null, charges: StayChargeLine[]): LineInput[] {
  const items = bill?.items.filter((line) => !line.voided) ?? [];
  const stayLines = charges.map(({ key, name, qty, unitPrice }) => {
    const productId = PRODUCT_PREFIX + key;
    const current = items.find((line) => line.productId === productId);
    const lineId = current?.id ?? unusedLineId(sessionId, key, bill);
    return { lineId, productId, name, qty, unitPrice };
  });
  const kept = items.filter((line) => !isStayCharge(line));
  return [...stayLines, ...kept.map((line) => ({ ...line, lineId: line.id }))];
}

/** Writes only when the charges changed: a new revision would fail the cashier's next save. */
export function syncStayBill(sessionId: string, userId: string, now = Date.now()): StayBill {
  const cover = stayRow(sessionId);
  const charges = stayCharges(cover, now);
  const chosen = cover.rate === null || cover.status === 'closed' ? null : chooseBill(sessionId);
  if (chosen === null || (chosen === 'new' && charges.lines.length === 0)) {
    return { orderId: null, charges };
  }
  const bill = chosen === 'new' ? null : chosen;
  if (bill && matchesCharges(bill, charges.lines)) return { orderId: bill.id, charges };

  const saved = saveOrder(
    {
      id: bill?.id ?? unusedBillId(sessionId),
      expectedRevision: bill?.revision,
      businessType: getSetting('businessType') ?? 'hotel',
      mode: bill?.mode ?? 'dine_in',
      tableSessionId: sessionId,
      customerId: bill?.customerId,
      customerName: bill?.customerName ?? cover.guest_name,
      lines: billLines(sessionId, bill, charges.lines),
      orderDiscount: bill?.discount,
      tip: bill?.tip,
      serviceChargePct: bill?.serviceCharge ? getSetting('serviceCharge') : 0,
      note: bill?.note,
    },
    userId,
  );
  return { orderId: saved.id, charges };
}
