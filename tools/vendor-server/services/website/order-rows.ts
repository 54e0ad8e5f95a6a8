// Turns what a website sends into the rows of a held order, as the tills store it.
import { profileFor } from '@shared/business';
import { BALANCE_TOLERANCE, r2 } from '@shared/money';
import { sum } from '@shared/numbers';
import type { ApiBranch } from '@shared/routes/website';
import { taxOn } from '@shared/tax';
import { type Json, listOf, recordOf } from '@shared/values';
import type { VendorDb } from '../../db';
import { amountField, HttpError, textField } from '../../http';
import { newId } from '../../secrets';
import { getShopDocument } from '../pulse';

interface NewOrder {
  id: string;
  orderNo: string;
  shopId: string;
  branch: ApiBranch;
  /** The name of the key that placed it. */
  recordedBy: string;
}

const MAX_ROWS = 100;

function itemRow(orderId: string, value: unknown) {
  const item = recordOf(value);
  const name = textField(item.name);
  const qty = amountField(item.qty ?? 1, 'The quantity');
  const price = r2(amountField(item.unitPrice, 'The price'));
  if (!name || qty === 0) throw new HttpError(400, 'An item needs a name and a quantity.');
  return {
    id: newId(),
    order_id: orderId,
    product_id: textField(item.productId) || null,
    name,
    qty,
    unit_price: price,
    tax_rate: amountField(item.taxRate, 'The tax rate'),
    line_total: r2(price * qty),
  };
}

function paymentRow({ id, branch, recordedBy }: NewOrder, value: unknown) {
  const payment = recordOf(value);
  const method = textField(payment.method);
  if (!branch.paymentMethods.includes(method)) {
    throw new HttpError(400, `${branch.name} does not take website payments by this method.`);
  }
  const amount = r2(amountField(payment.amount, 'The payment'));
  if (amount === 0) throw new HttpError(400, 'A payment needs an amount.');
  return {
    id: newId(),
    order_id: id,
    method,
    amount,
    reference: textField(payment.reference) || null,
    status: 'captured',
    created_at: Date.now(),
    meta: JSON.stringify({ source: 'website', recordedBy, paidAt: textField(payment.paidAt) }),
  };
}

export function orderRows(db: VendorDb, order: NewOrder, body: Json) {
  const items = listOf(body.items).map((item) => itemRow(order.id, item));
  const payments = listOf(body.payments).map((payment) => paymentRow(order, payment));
  if (items.length === 0 || items.length + payments.length > MAX_ROWS) {
    throw new HttpError(400, `Send at least one item, and at most ${MAX_ROWS} items and payments.`);
  }
  const settings = getShopDocument(db, order.shopId, 'settings') ?? {};
  const isInclusive = settings.taxInclusive === 1;
  // A rate of 0 means the shop's own rate, as on the till.
  const taxOf = ({ line_total, tax_rate }: (typeof items)[number]) =>
    taxOn(line_total, tax_rate || Number(settings.taxRate), isInclusive);
  const tax = r2(sum(items.map(taxOf)));
  const total = r2(sum(items.map((item) => item.line_total)) + (isInclusive ? 0 : tax));
  const paid = r2(sum(payments.map(({ amount }) => amount)));
  // A total that the tills refuse to store would stop their sync.
  amountField(total, 'The total');
  if (paid - total > BALANCE_TOLERANCE) {
    throw new HttpError(400, `The payments are more than the total of ${total.toFixed(2)}.`);
  }
  const shop = db.get<{ type: string }>(
    'SELECT business_type AS type FROM shops WHERE id = ?',
    order.shopId,
  );
  const businessType = textField(settings.businessType) || textField(shop?.type);
  const head = {
    id: order.id,
    order_no: order.orderNo,
    business_type: businessType,
    // Nobody orders from a table on the website: the till would add the service charge.
    mode: profileFor(businessType).modes.find((mode) => mode !== 'dine_in') ?? 'retail',
    customer_name: textField(recordOf(body.customer).name) || null,
    user_id: 'website',
    // Held even when paid in full: a till closes it, which also takes the goods off stock.
    status: 'held',
    subtotal: r2(total - tax),
    tax,
    total,
    paid,
    note: textField(body.note) || null,
    created_at: Date.now(),
    branch_id: order.branch.branchId,
  };
  return { orders: [head], order_items: items, payments, kitchen_tickets: [] };
}
