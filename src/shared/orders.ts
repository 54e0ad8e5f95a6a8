// Facts about an order that both processes read from its id and its payments.
import { r2 } from './money';
import type { Order, OrderTotals, Payment } from './routes/orders';

/** Whether the order was placed on the shop's website. */
export const isOnlineOrder = (id: string | null | undefined): id is `api-${string}` =>
  id?.startsWith('api-') ?? false;

/** What is still owed; negative when overpaid. A void bill owes nothing. */
export const balanceOf = ({ status, total, paid }: Pick<Order, 'status' | 'total' | 'paid'>) =>
  status === 'void' ? 0 : r2(total - paid);

/**
 * The totals as bills and screens show them, with rows that add up. Where prices include tax, the
 * stored discount also includes some. And each figure is rounded by itself, which can leave a cent
 * over: without a discount, the subtotal takes it.
 */
export function shownTotals<Totals extends Omit<OrderTotals, 'taxable'>>(totals: Totals): Totals {
  const { subtotal, discount, tax, serviceCharge, tip, total } = totals;
  const excess = r2(subtotal + tax + serviceCharge + tip - total);
  if (discount > 0) return { ...totals, discount: excess };
  return Math.abs(excess) <= 0.01 ? { ...totals, subtotal: r2(subtotal - excess) } : totals;
}

export const capturedOf = (payments: readonly Payment[]): Payment[] =>
  payments.filter(({ status }) => status === 'captured');
