// Facts about an order that both processes read from its id and its payments.
import { r2 } from './money';
import type { Order, Payment } from './routes/orders';

/** Whether the order was placed on the shop's website. */
export const isOnlineOrder = (id: string | null | undefined): id is `api-${string}` =>
  id?.startsWith('api-') ?? false;

/** What is still owed; negative when overpaid. */
export const balanceOf = ({ total, paid }: Pick<Order, 'total' | 'paid'>): number =>
  r2(total - paid);

export const capturedOf = (payments: readonly Payment[]): Payment[] =>
  payments.filter(({ status }) => status === 'captured');
