// The payloads sent about an order to the shop's receipt endpoint and to the vendor server.

import { printedOrderNo } from '@shared/order-number';
import { isUnsettled } from '@shared/order-steps';
import type { Order } from '@shared/routes/orders';
import { sql } from '../../database/sql';
import { enqueue } from '../core/outbox';
import { getSetting } from '../core/settings';
import { serverRequest } from '../vendor/requests';
import { getOrder, requireOrder } from './orders';

type StoredRow = Record<string, unknown>;

/** The outbox adds `baseRevision` and `source` when it queues this payload. */
export interface OrderSyncPayload extends Order {
  branchId: string | null;
  /** Raw database rows, with snake_case column names. */
  associations: { customer: StoredRow | null; session: StoredRow | null; table: StoredRow | null };
  store: { name: string; branch: string; terminal: string; currency: string };
  exportedAt: number;
}

function storedRow(
  table: 'customers' | 'table_sessions' | 'tables',
  id: unknown,
): StoredRow | null {
  if (typeof id !== 'string') return null;
  return sql<StoredRow>(`SELECT * FROM ${table} WHERE id = ?`).get(id) ?? null;
}

function syncPayload(order: Order): OrderSyncPayload {
  const stored = sql<{ branchId: string | null }>(
    'SELECT branch_id AS branchId FROM orders WHERE id = ?',
  ).get(order.id);
  const session = storedRow('table_sessions', order.tableSessionId);
  return {
    ...order,
    branchId: stored?.branchId ?? null,
    associations: {
      customer: storedRow('customers', order.customerId),
      session,
      table: storedRow('tables', session?.table_id),
    },
    store: {
      name: getSetting('storeName'),
      branch: getSetting('branchName'),
      terminal: getSetting('terminalName'),
      currency: getSetting('currency'),
    },
    exportedAt: Date.now(),
  };
}

/** Returns an empty object if the order no longer exists. */
export function serialiseOrder(orderId: string): OrderSyncPayload | Record<string, never> {
  const order = getOrder(orderId);
  return order ? syncPayload(order) : {};
}

/** Queues the order for the shop's receipt endpoint and returns it with its new revision. */
export function queueReceipt(orderId: string): Order {
  const order = requireOrder(orderId);
  enqueue('order', orderId, 'upsert', syncPayload(order));
  // Queueing increments the revision, and the caller's next save must send the new value.
  const latest = sql<Pick<Order, 'revision'>>(
    'SELECT sync_revision AS revision FROM orders WHERE id = ?',
  ).get(orderId);
  return { ...order, ...latest };
}

/** A counter, not a flag, so an upload racing a new payment can't mark the newer version as sent. */
export function markForVendor(orderId: string): void {
  sql('UPDATE orders SET vendor_dirty = vendor_dirty + 1 WHERE id = ?').run(orderId);
}

const MAX_VENDOR_ITEMS = 100;

export interface VendorReceipt
  extends Pick<
    Order,
    'id' | 'orderNo' | 'status' | 'total' | 'tax' | 'discount' | 'paid' | 'createdAt' | 'closedAt'
  > {
  /** The bill was on pay later at some time. */
  credit: boolean;
  /** Name, quantity and total. */
  items: { n: string; q: number; t: number }[];
  /** Method, amount and time. */
  tenders: { m: string; a: number; at: number }[];
}

export function vendorReceipt(orderId: string): VendorReceipt | null {
  const order = getOrder(orderId);
  if (!order) return null;
  const { id, orderNo, status, total, tax, discount, paid, createdAt, closedAt } = order;
  return {
    id,
    orderNo: printedOrderNo(orderNo, id),
    status,
    total,
    tax,
    discount,
    paid,
    createdAt,
    closedAt,
    credit: order.creditedAt !== null,
    items: order.items
      .filter(({ voided }) => !voided)
      .slice(0, MAX_VENDOR_ITEMS)
      .map(({ name, qty, lineTotal }) => ({ n: name.slice(0, 80), q: qty, t: lineTotal })),
    tenders: order.payments
      .filter((payment) => payment.status === 'captured' || payment.status === 'refunded')
      .map(({ method, amount, createdAt: at }) => ({ m: method, a: amount, at })),
  };
}

/**
 * Sends one finished bill to the vendor server now, ahead of a request for its invoice. Never
 * throws: the server may hold the bill already, and that request reports what is wrong.
 */
export async function uploadReceipt(orderId: string): Promise<void> {
  const receipt = vendorReceipt(orderId);
  if (!receipt || isUnsettled(receipt.status)) return;
  const body = { receipts: [receipt], currency: getSetting('currency') };
  await serverRequest('/v1/receipts', body).catch(() => {});
}
