// Saves the ticket on the register as an order.
import type { CartOrder, Order } from '@shared/routes/orders';
import { quiet } from '../../lib/api';
import { useApp } from '../../state';
import { useCart } from './cart';

/** Fields that only some callers set. Without `status` the order keeps its current one. */
type SaveOptions = Pick<CartOrder, 'status' | 'tableSessionId' | 'tip'>;

export async function saveTicket(options: SaveOptions = {}): Promise<Order> {
  const cart = useCart.getState();
  const order = await quiet('orders:save', {
    id: cart.orderId ?? undefined,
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
  });
  // Link immediately, so that a retry after a later failure updates this order.
  cart.attachOrder(order.id, order.orderNo, order.revision, order.paid);
  return order;
}
