// Saves the ticket on the register as an order.
import type { CartOrder, Order } from '@shared/routes/orders';
import { quiet } from '../../lib/api';
import { useApp } from '../../state';
import { useCart } from './cart';

/** What not every save says: a parked ticket, for one, keeps its order's status. */
type More = Pick<CartOrder, 'status' | 'tableSessionId' | 'tip'>;

export async function saveTicket(more: More = {}): Promise<Order> {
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
    ...more,
  });
  // At once: whatever fails after this, the next try must save this same order again.
  cart.attachOrder(order.id, order.orderNo, order.revision, order.paid);
  return order;
}
