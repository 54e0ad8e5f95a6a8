// Pay later (credit): the customer takes the goods now and pays the bill afterwards.
import { BALANCE_TOLERANCE, r2 } from '@shared/money';
import type { CreditInput, CreditList, CreditSummary, Order } from '@shared/routes/orders';
import { trimmed } from '@shared/values';
import { sql, transaction } from '../../database/sql';
import { containing } from '../catalogue/search';
import { audit } from '../core/audit';
import { fixTaxRate } from './charged-tax';
import { releaseStock } from './goods';
import { requireOrder, searchTerm, selectOrders } from './orders';
import { markForVendor, queueReceipt } from './receipt-copy';
import { assertStepAllowed } from './steps';

/**
 * Limits the list, not the totals shown with it.
 */
const MAX_RESULTS = 300;

/**
 * Checks come before the first write, and everything runs in one transaction, so a bill is not
 * left half changed if a later step throws.
 */
export function putOnCredit(input: CreditInput, userId: string): Order {
  return transaction(() => {
    const order = requireOrder(input.orderId);
    assertStepAllowed('putOnCredit', order.status);
    const customer = trimmed(input.customerName);
    if (customer.length < 2) {
      throw new Error("Pay later needs the customer's name, so the bill can be found again.");
    }
    // Also true for a bill without lines, since every() holds for an empty list.
    if (order.items.every(({ voided }) => voided)) {
      throw new Error('This bill has no items on it.');
    }
    const { total, paid } = order;
    // Part of the bill may be paid already: 55 with 5 paid leaves 50 on credit.
    const balance = r2(total - paid);
    if (balance <= BALANCE_TOLERANCE) throw new Error('Nothing is owed on this bill.');

    const phone = trimmed(input.phone) || null;
    const dueAt = input.dueAt ?? null;
    // Added to the order's own note, which can be a prescription.
    const note = [order.note, trimmed(input.note)].filter(Boolean).join('\n') || null;
    sql(
      `UPDATE orders SET status = 'credit', customer_name = ?, credit_phone = ?, credit_due_at = ?,
         credited_at = ?, note = ? WHERE id = ?`,
    ).run(customer, phone, dueAt, Date.now(), note, order.id);
    // The order was read before the update, which leaves its subtotal, discount and tax alone, so
    // those figures still match the lines. From here on the bill must keep the rate it was charged
    // by.
    fixTaxRate(order);
    markForVendor(order.id);
    releaseStock(order.id, order.orderNo, userId);
    // The staff report counts this as another action, because its name contains neither "refund"
    // nor "void".
    audit(userId, 'order.put_on_credit', 'order', order.id, {
      customer,
      phone,
      total,
      paid,
      balance,
      dueAt,
    });
    return queueReceipt(order.id);
  });
}

/**
 * The sum over no bills is null, so it is turned into 0.
 */
export function creditSummary(): CreditSummary {
  const row = sql<CreditSummary>(
    `SELECT COUNT(*) AS count, COALESCE(SUM(total - paid), 0) AS outstanding
     FROM orders WHERE status = 'credit'`,
  ).get();
  return { count: row?.count ?? 0, outstanding: r2(row?.outstanding ?? 0) };
}

/** Lists pay-later bills, earliest due first. */
export function listCredit(search?: string): CreditList {
  // The same test is used for three columns, and each takes its own copy of the pattern.
  const { test, pattern } = containing(searchTerm(search));
  // A bill without a due date is placed by when it went on credit.
  const items = selectOrders(
    `WHERE o.status = 'credit' AND (o.order_no ${test}
       OR o.customer_name ${test} OR o.credit_phone ${test})
     ORDER BY COALESCE(o.credit_due_at, o.credited_at, o.created_at) LIMIT ${MAX_RESULTS}`,
    pattern,
    pattern,
    pattern,
  );
  // The count and the amount owed cover every bill on credit, not just those that match the
  // search.
  return { items, ...creditSummary() };
}
