// Facts about an order that both processes read from its id and its payments.
import { r2 } from './money';
import type { Order, OrderTotals, Payment } from './routes/orders';

/** Whether the order was placed on the shop's website. */
export const isOnlineOrder = (id: string | null | undefined): id is `api-${string}` =>
  id?.startsWith('api-') ?? false;

/** What is still owed; negative when overpaid. */
export const balanceOf = ({ total, paid }: Pick<Order, 'total' | 'paid'>): number =>
  r2(total - paid);

/**
 * The ticket discount as bills and screens show it: what the other rows exceed the total by. Where
 * prices include tax, the stored discount also includes some, and the rows would not add up.
 */
export const shownDiscount = (totals: Omit<OrderTotals, 'taxable'>): number => {
  const { subtotal, discount, tax, serviceCharge, tip, total } = totals;
  return discount > 0 ? r2(subtotal + tax + serviceCharge + tip - total) : 0;
};

export const capturedOf = (payments: readonly Payment[]): Payment[] =>
  payments.filter(({ status }) => status === 'captured');
