// Saves the ticket on the register as an order.
import type { CartOrder, Order } from '@shared/routes/orders';
import { quiet } from '../../lib/api';
import { useApp } from '../../state';
import { useCart } from './cart';

/** Fields that only some callers set. Without `status` the order keeps its current one. */
type SaveOptions = Pick<CartOrder, 'status' | 'tableSessionId' | 'tip'>;

/** The ticket's order id, known before its first save so that a late payment can find the order. */
export function reserveOrderId(): string {
  const { orderId, reservedId } = useCart.getState();
  const id = orderId ?? reservedId ?? crypto.randomUUID();
  if (!orderId) useCart.setState({ reservedId: id });
  return id;
}

export function cartOrder(options: SaveOptions = {}): CartOrder {
  const cart = useCart.getState();
  return {
    id: cart.orderId ?? cart.reservedId ?? undefined,
    expectedRevision: cart.orderRevision,
    businessType: useApp.getState().settings?.businessType ?? 'retail',
    mode: cart.mode,
    customerId: cart.customerId,
    customerName: cart.customerName,
    lines: cart.lines,
    orderDiscount: cart.orderDiscount,
    orderDiscountPct: cart.orderDiscountPct,
    serviceChargePct: cart.serviceChargePct,
    note: cart.note || null,
    ...options,
  };
}

export async function saveTicket(options: SaveOptions = {}): Promise<Order> {
  const order = await quiet('orders:save', cartOrder(options));
  // Link immediately, so that a retry after a later failure updates this order.
  useCart.getState().attachOrder(order.id, order.orderNo, order.revision, order.paid);
  return order;
}
