// Taking a payment, until the bill is settled.
import { BALANCE_TOLERANCE, r2 } from '@shared/money';
import type { OrderHead, TenderInput, TenderResult } from '@shared/routes/orders';
import { sql, transaction } from '../../database/sql';
import { audit } from '../core/audit';
import { id as newId } from '../core/credentials';
import { emitSignal } from '../core/signals';
import { releaseStock } from './goods';
import { isOnline, requireHead, requireOrder } from './orders';
import { markForVendor, queueReceipt } from './receipt-copy';
import { assertStepAllowed } from './steps';

/** What is recorded of the money offered: a website order never takes more than it owes. */
function recordedAmount(order: OrderHead, offered: number, tip: number): number {
  const owing = r2(order.total + tip - order.paid);
  return isOnline(order.id) && owing > 0 ? r2(Math.min(offered, owing)) : offered;
}

function insertPayment(input: TenderInput, amount: number, tip: number, meta: object): void {
  sql(
    `INSERT INTO payments (id, order_id, method, amount, tip, reference, provider_order_id, status,
       seat, created_at, meta)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
  ).run(
    newId(),
    input.orderId,
    input.method,
    amount,
    tip,
    input.reference ?? null,
    input.providerOrderId ?? null,
    input.status ?? 'captured',
    input.seat ?? null,
    Date.now(),
    JSON.stringify(meta),
  );
}

/** Always the sum of the payments, never the last figure plus one more: it can't go stale. */
function capturedFor(orderId: string): number {
  const row = sql<{ captured: number }>(
    `SELECT COALESCE(SUM(amount), 0) AS captured FROM payments
     WHERE order_id = ? AND status = 'captured'`,
  ).get(orderId);
  return row?.captured ?? 0;
}

/**
 * Items were taken off after a part was paid, and that part covers the rest. Such a bill closes
 * without new money; what is too much goes back as change.
 */
const isCovered = ({ paid, total }: OrderHead): boolean =>
  paid > 0 && total - paid <= BALANCE_TOLERANCE;

function creditMember(customerId: string, total: number): void {
  sql(
    `UPDATE customers SET points = points + ?, total_spend = round(total_spend + ?, 2) WHERE id = ?`,
  ).run(Math.floor(total), total, customerId);
}

export function tender(input: TenderInput, userId: string): TenderResult {
  return transaction(() => {
    const order = requireHead(input.orderId);
    assertStepAllowed('tender', order.status);
    const offered = Number.isFinite(input.amount) ? r2(input.amount) : 0;
    const closesOnly = input.amount === 0 && isCovered(order);
    if (!(offered > 0 || closesOnly)) throw new Error('Tender amount must be greater than zero.');

    const wasCredit = order.status === 'credit';
    const tip = wasCredit || closesOnly ? 0 : r2(input.tip ?? 0);
    const recorded = recordedAmount(order, offered, tip);
    const overpaid = r2(offered - recorded);
    const meta = input.meta ?? {};
    if (!closesOnly) {
      insertPayment(
        input,
        recorded,
        tip,
        overpaid > 0 ? { ...meta, cashReceived: offered, change: overpaid } : meta,
      );
    }

    const added = Math.max(0, tip);
    const total = r2(order.total + added);
    const captured = capturedFor(order.id);
    const balanceDue = r2(Math.max(0, total - captured));
    const fullyPaid = balanceDue <= BALANCE_TOLERANCE;
    const unsettled = wasCredit ? 'credit' : 'tendering';
    sql(
      `UPDATE orders SET tip = ?, total = ?, paid = ?, status = ?, closed_at = ? WHERE id = ?`,
    ).run(
      r2(order.tip + added),
      total,
      r2(Math.min(captured, total)),
      fullyPaid ? 'paid' : unsettled,
      fullyPaid ? Date.now() : null,
      order.id,
    );
    if (fullyPaid) {
      // The goods of a pay-later bill left the shop when it was put on pay later.
      if (!wasCredit) releaseStock(order.id, order.orderNo, userId);
      if (order.customerId) creditMember(order.customerId, total);
      emitSignal('order:paid', { orderId: order.id });
    }

    const { method, amount } = input;
    audit(userId, 'order.tendered', 'order', order.id, { method, amount, tip, fullyPaid });
    const closing = fullyPaid || wasCredit;
    if (closing) markForVendor(order.id);
    return {
      order: closing ? queueReceipt(order.id) : requireOrder(order.id),
      change: r2(Math.max(0, captured - total) + overpaid),
      fullyPaid,
      balanceDue,
    };
  });
}
