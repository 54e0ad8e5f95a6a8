// Money that the till has and the order doesn't know of yet.
import { BALANCE_TOLERANCE, r2 } from '@shared/money';
import type { Order, TenderInput, TenderResult } from '@shared/routes/orders';
import { quiet } from '../../lib/api';
import { type Asked, isShare, payableOf } from './bill';

export interface Payment {
  method: 'cash';
  amount: number;
  meta?: Record<string, unknown>;
}

export interface Taken {
  /** Stored with the payment, so that it is known again should the till's answer get lost. */
  id: string;
  payment: Omit<TenderInput, 'orderId'>;
  /** Cash beyond a share goes back: it must not pay the next share. */
  change: number;
}

export function take(
  { method, amount, meta }: Payment,
  asked: Asked,
  cashier: string | undefined,
): Taken {
  const { call, gratuity } = asked;
  const over = isShare(call) && method === 'cash' ? r2(amount - payableOf(asked)) : 0;
  const change = Math.max(0, over);
  const id = crypto.randomUUID();
  const payment = {
    method,
    amount: r2(amount - change),
    tip: gratuity,
    seat: call.seat,
    reference: null,
    providerOrderId: null,
    meta: {
      ...call.meta,
      ...meta,
      cashier,
      takenId: id,
      ...(change > 0 && { cashReceived: amount, change }),
    },
  };
  return { id, payment, change };
}

/** A try may have gone through although its answer never came: then it must not be sent again. */
export async function findRecorded(
  { id }: Taken,
  order: Order | null,
): Promise<TenderResult | null> {
  if (!order) return null;
  const now = await quiet('orders:get', { id: order.id });
  const recorded = now?.payments.find(({ meta }) => meta.takenId === id);
  if (!now || !recorded) return null;
  const captured = now.payments.reduce((sum, { amount }) => sum + amount, 0);
  const balanceDue = r2(Math.max(0, now.total - captured));
  return {
    order: now,
    change: r2(Math.max(0, captured - now.total) + Number(recorded.meta.change ?? 0)),
    balanceDue,
    fullyPaid: balanceDue <= BALANCE_TOLERANCE,
  };
}
