// What a ticket comes to, as the main process works it out before and after every payment.
import { BALANCE_TOLERANCE, r2 } from '@shared/money';
import type { Order, OrderTotals } from '@shared/routes/orders';
import { quiet } from '../../lib/api';
import { figuresOf } from '../../lib/figures';
import { confirm } from '../../state';
import { useCart } from '../cart/cart';

export interface Bill extends Pick<OrderTotals, 'subtotal' | 'discount' | 'tax' | 'tip' | 'total'> {
  /** What the customer has paid already. */
  paid: number;
}

/** What whoever opens the modal says of the payment. */
export interface PaymentCall {
  seat: number | null;
  /** What a share comes to; absent for the whole ticket. */
  amount?: number;
  /** Kept with every payment. */
  meta?: Record<string, unknown>;
  onPaid: (order: Order) => void;
}

/** What is asked of the customer now. */
export interface Asked {
  call: PaymentCall;
  bill: Bill;
  /** Added here, beyond what the bill carries already. */
  gratuity: number;
}

export const isShare = ({ seat, amount }: PaymentCall): boolean =>
  seat !== null || amount !== undefined;

export const dueOf = ({ call, bill }: Asked): number =>
  call.amount ?? r2(Math.max(0, bill.total - bill.paid));

/** What goes back when items were taken off after a part was paid; null while something is owed. */
export const overpaidOf = ({ call, bill }: Asked): number | null =>
  !isShare(call) && bill.paid > 0 && bill.total - bill.paid <= BALANCE_TOLERANCE
    ? r2(bill.paid - bill.total)
    : null;

export const payableOf = (asked: Asked): number => r2(dueOf(asked) + asked.gratuity);

/** For the first look only: the register's totals may still be on their way. */
export function shownBill(): Bill {
  const { totals, paid } = useCart.getState();
  return { ...totals, paid };
}

export async function computedBill(): Promise<Bill> {
  return { ...(await quiet('orders:totals', figuresOf(useCart.getState()))), paid: 0 };
}

/** Links the register to the order as it stands now, so that its next save names this revision. */
export function attach(order: Order): void {
  const cart = useCart.getState();
  cart.attachOrder(order.id, order.orderNo, order.revision, order.paid);
  // Gratuities of payments are part of the order's total from now on.
  if (cart.tip !== order.tip) cart.setTip(order.tip);
}

/**
 * An order that another screen changed can't be saved from here until it is loaded again. Answers
 * whether the ticket and the order fit together now.
 */
export async function reloadChanged(): Promise<boolean> {
  const { orderId, orderRevision, hydrateFrom } = useCart.getState();
  const stored = orderId && (await quiet('orders:get', { id: orderId }));
  if (!stored || stored.revision === orderRevision) return true;
  const sure = await confirm({
    title: 'Load the changed order?',
    message:
      'Another screen changed this order. What was added here since then must be added again.',
    confirmLabel: 'Load it',
  });
  if (sure) await hydrateFrom(stored.id);
  return sure;
}
