// The bill being paid: its totals from the main process, and what is still due.
import { type MethodAmount, overpaidBy, splitPayments, sumByMethod } from '@shared/given-back';
import { BALANCE_TOLERANCE, r2 } from '@shared/money';
import { sumOf } from '@shared/numbers';
import type { Order, OrderStatus, OrderTotals } from '@shared/routes/orders';
import { quiet } from '../../lib/api';
import { toTotalsInput } from '../../lib/totals-input';
import { useCart } from '../cart/cart';
import { cartOrder, reserveOrderId } from '../cart/save-ticket';
import type { Ticket } from './recorder/ticket';
import type { Outcome, PaymentState } from './state';

export interface Bill extends Omit<OrderTotals, 'taxable'> {
  /** The amount already paid. */
  paid: number;
  /** Absent until the ticket is saved. */
  payments?: Order['payments'];
}

/** Options from the screen that opens the payment modal. */
export interface PaymentOptions {
  seat: number | null;
  /** The amount of a share; omit to pay the whole ticket. */
  amount?: number;
  /** Stored with every payment. */
  meta?: Record<string, unknown>;
  /**
   * Brings the ticket up to date while the modal is open already. Returns false, and says why, if it
   * can't be paid: `onClose` is called then.
   */
  prepare?: (isOpen: () => boolean) => Promise<boolean>;
  onClose?: () => void;
  onPaid: (order: Order) => void;
}

/** What the customer is being charged now. */
export interface Charge {
  options: PaymentOptions;
  bill: Bill;
  /** The tip added in this modal, on top of any tip already on the bill. */
  gratuity: number;
}

export const isShare = ({ seat, amount }: PaymentOptions): boolean =>
  seat !== null || amount !== undefined;

/** A share is capped at the balance, since a late payment may have arrived after it was chosen. */
export const dueOf = ({ options, bill }: Charge): number =>
  Math.min(options.amount ?? Infinity, r2(Math.max(0, bill.total - bill.paid)));

/**
 * What is given back when a ticket on which nothing is owed is closed: items were removed after a
 * part payment, or the ticket is free. Null if anything is due, or the bill hasn't loaded yet.
 */
export function overpaidOf(state: PaymentState): MethodAmount[] | null {
  const { options, bill, billReady } = state;
  if (isShare(options) || !billReady || bill.total - bill.paid > BALANCE_TOLERANCE) return null;
  return overpaidBy({ ...bill, payments: bill.payments ?? [] });
}

/** What is given back after a recorded payment, by method. */
export function changeOf({ order, change }: Pick<Outcome, 'order' | 'change'>): MethodAmount[] {
  const { givenBack } = splitPayments(order);
  // What exceeds a share or a website order is part of the change, but isn't recorded as paid.
  const amount = r2(change - sumOf(givenBack, (row) => row.amount));
  const method = order.payments.findLast(({ meta }) => meta.change)?.method ?? 'cash';
  return sumByMethod([...givenBack, { method, amount }]);
}

export const payableOf = (charge: Charge): number => r2(dueOf(charge) + charge.gratuity);

/** The register's ticket as it stands, for a payment that is about to start. */
export function snapshot(charge: Charge, part?: Pick<Ticket, 'payable' | 'payLater'>): Ticket {
  const { options, bill, gratuity } = charge;
  const orderId = reserveOrderId();
  const { orderNo, lines, tip } = useCart.getState();
  return {
    orderId,
    orderNo,
    unsaved: orderNo ? undefined : cartOrder({ status: 'tendering', tip }),
    lines,
    payable: part?.payable ?? payableOf(charge),
    gratuity,
    paid: bill.paid,
    seat: options.seat,
    isShare: isShare(options),
    meta: { ...options.meta, ...(part && { upfront: true }) },
    payLater: part?.payLater,
    onPaid: options.onPaid,
  };
}

/** A placeholder until the bill has loaded: the cart's totals may be out of date. */
export function cartBill(): Bill {
  const { totals, paid } = useCart.getState();
  return { ...totals, paid };
}

export async function computeBill(): Promise<Bill> {
  return { ...(await quiet('orders:totals', toTotalsInput(useCart.getState()))), paid: 0 };
}

/** Links the cart to the order's current revision, which its next save must send. */
export function attach(order: Order): void {
  const cart = useCart.getState();
  cart.attachOrder(order.id, order.orderNo, order.revision, order.paid);
  // Tips paid so far are now part of the order's total.
  if (cart.tip !== order.tip) cart.setTip(order.tip);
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
