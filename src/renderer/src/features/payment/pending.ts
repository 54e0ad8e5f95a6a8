// A payment that was received but may not be recorded on the order yet.
import { BALANCE_TOLERANCE, r2 } from '@shared/money';
import type { Order, OrderStatus, TenderInput, TenderResult } from '@shared/routes/orders';
import { quiet } from '../../lib/api';
import { type Charge, isShare, payableOf } from './bill';

export interface Payment {
  method: 'cash';
  amount: number;
  meta?: Record<string, unknown>;
}

export interface PendingPayment {
  /** Stored in the payment's meta, to recognise the payment if the response is lost. */
  id: string;
  payment: Omit<TenderInput, 'orderId'>;
  /** Cash above a share is returned as change, so that it doesn't pay the next share. */
  change: number;
}

export function createPending(
  { method, amount, meta }: Payment,
  charge: Charge,
  cashier: string | undefined,
): PendingPayment {
  const { options, gratuity } = charge;
  const over = isShare(options) && method === 'cash' ? r2(amount - payableOf(charge)) : 0;
  const change = Math.max(0, over);
  const id = crypto.randomUUID();
  const payment = {
    method,
    amount: r2(amount - change),
    tip: gratuity,
    seat: options.seat,
    reference: null,
    providerOrderId: null,
    meta: {
      ...options.meta,
      ...meta,
      cashier,
      takenId: id,
      ...(change > 0 && { cashReceived: amount, change }),
    },
  };
  return { id, payment, change };
}

/**
 * Finds the payment on the order. An attempt may have succeeded even though its response was lost.
 */
export async function findRecorded(
  { id }: PendingPayment,
  order: Order | null,
): Promise<TenderResult | null> {
  if (!order) return null;
  const now = await quiet('orders:get', { id: order.id });
  const recorded = now?.payments.find(({ meta }) => meta.takenId === id);
  return now && recorded ? resultOf(now, Number(recorded.meta.change ?? 0)) : null;
}

/** Rebuilds the lost response of a tender from the stored order. */
export function resultOf(order: Order, extraChange = 0): TenderResult {
  const captured = order.payments.reduce((sum, { amount }) => sum + amount, 0);
  const balanceDue = r2(Math.max(0, order.total - captured));
  return {
    order,
    change: r2(Math.max(0, captured - order.total) + extraChange),
    balanceDue,
    fullyPaid: balanceDue <= BALANCE_TOLERANCE,
  };
}

/** Returns the order if a failed request did move it to `status`; otherwise rethrows the error. */
export async function requireStatus(
  id: string,
  status: OrderStatus,
  error: unknown,
): Promise<Order> {
  const order = await quiet('orders:get', { id });
  if (order?.status !== status) throw error;
  return order;
}
