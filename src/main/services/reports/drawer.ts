// The money of a period by payment method, net of refunds and of what closed bills gave back.
import { type BillFigures, splitPayments } from '@shared/given-back';
import { sql } from '../../database/sql';
import { branchClause, type Scope } from './bills';
import { Tally } from './sums';

/**
 * What a refund takes of the bill's tip. All refunds together take the goods' price first. Two tills
 * may each have refunded the bill, and together more than it came to.
 */
const REFUNDED_TIP = `iif(p.amount < 0 AND o.tip > 0,
  (SELECT max(0, min(o.total, -sum(r.amount)) - max(o.total - o.tip, p.amount - sum(r.amount)))
   FROM payments r WHERE r.order_id = o.id AND r.amount < 0
     AND (r.created_at, r.id) <= (p.created_at, p.id)), 0)`;

type Figure = 'count' | 'amount' | 'refunded' | 'refundedTip';

/** Refunds are negative payments. */
const paymentsMade = (scope: Scope) =>
  sql<Record<'method' | 'status', string> & Record<Figure, number>>(
    `SELECT p.method, p.status, count(*) AS count, total(p.amount) AS amount,
       total(max(0, -p.amount)) AS refunded, total(${REFUNDED_TIP}) AS refundedTip
     FROM payments p CROSS JOIN orders o ON o.id = p.order_id
     WHERE p.created_at BETWEEN @from AND @to AND ${branchClause} GROUP BY 1, 2`,
  ).all(scope);

const billsClosed = (scope: Scope) =>
  sql<Omit<BillFigures, 'payments'> & { payments: string }>(
    `SELECT o.status, o.total,
       (SELECT json_group_array(json_object('method', method, 'amount', amount, 'status', status)
          ORDER BY created_at, rowid) FROM payments WHERE order_id = o.id) AS payments
     FROM orders o WHERE o.closed_at BETWEEN @from AND @to AND ${branchClause}`,
  ).iterate(scope);

/**
 * Money counts when it moved, whatever the day of its bill: a payment or refund when it was made,
 * and what a bill gave back when it was closed. The amounts are not rounded yet.
 */
export function readPayments(scope: Scope) {
  const methods = new Tally((method: string) => ({ method, count: 0, amount: 0 }));
  let [refunds, refundedTips] = [0, 0];
  for (const { method, status, count, amount, refunded, refundedTip } of paymentsMade(scope)) {
    refunds += refunded;
    refundedTips += refundedTip;
    if (status !== 'captured' && status !== 'refunded') continue;
    const row = methods.of(method);
    row.count += count;
    row.amount += amount;
  }
  for (const { payments, ...bill } of billsClosed(scope)) {
    const { givenBack } = splitPayments({ ...bill, payments: JSON.parse(payments) });
    for (const { method, amount } of givenBack) methods.of(method).amount -= amount;
  }
  return { refunds, refundedTips, methods: methods.rows() };
}
