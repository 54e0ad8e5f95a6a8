// Saves the ticket on the register as an order.
import type { CartOrder, Order } from '@shared/routes/orders';
import { quiet } from '../../lib/api';
import { useApp } from '../../state';
import { detailsOf, isBasedOn, useCart } from './cart';
import { contentOf } from './order-content';

/** Fields that only some callers set. Without `status` the order keeps its current one. */
type SaveOptions = Pick<CartOrder, 'status' | 'tip'>;

/** The ticket's order id, known before its first save so that a late payment can find the order. */
export function reserveOrderId(): string {
  const { orderId, reservedId } = useCart.getState();
  const id = orderId ?? reservedId ?? crypto.randomUUID();
  if (!orderId && !reservedId) useCart.setState({ reservedId: id });
  return id;
}

export function isOnRegister(order: Pick<Order, 'id'>): boolean {
  const { orderId, reservedId } = useCart.getState();
  return (orderId ?? reservedId) === order.id;
}

export function cartOrder(options: SaveOptions = {}): CartOrder {
  const cart = useCart.getState();
  return {
    id: cart.orderId ?? cart.reservedId ?? undefined,
    expectedRevision: cart.orderRevision,
    businessType: useApp.getState().settings?.businessType ?? 'retail',
    mode: cart.mode,
    tableSessionId: cart.tableSessionId,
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

async function save(options: SaveOptions): Promise<Order> {
  // If the response is lost, the next try updates the order that this one created.
  reserveOrderId();
  const cart = useCart.getState();
  const request = cartOrder(options);
  const order = await quiet('orders:save', request).catch(async (error) => {
    // If only the kitchen has touched the order since, there is nothing to overwrite.
    const stored = request.id && (await quiet('orders:get', { id: request.id }).catch(() => null));
    if (!stored || stored.revision === request.expectedRevision || !isBasedOn(stored)) throw error;
    return quiet('orders:save', { ...request, expectedRevision: stored.revision });
  });
  // The register may have moved on meanwhile, and its next ticket must not overwrite this order.
  if (!isOnRegister(order)) return order;
  // Link immediately, so that a retry after a later failure updates this order.
  cart.attachOrder(order.id, order.orderNo, order.revision, order.paid);
  useCart.setState({
    storedLines: cart.lines,
    storedDetails: detailsOf(cart),
    storedContent: contentOf(order),
  });
  return order;
}

let running: Promise<Order> | null = null;

/** Resolves once no save is running or waiting. */
export async function saveEnded(): Promise<void> {
  while (running) await Promise.allSettled([running]);
}

/** Saves run one after another, so that two of them can't both create the order. */
export async function saveTicket(options: SaveOptions = {}): Promise<Order> {
  while (running) await Promise.allSettled([running]);
  running = save(options).finally(() => {
    running = null;
  });
  return running;
}
