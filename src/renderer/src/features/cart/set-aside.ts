// Parks the ticket's order, where needed, before the register is cleared.
import { api } from '../../lib/api';
import { useCart } from './cart';
import { isOnlineOrder, parkOnline } from './online-orders';

/**
 * Parks a website order or a part-paid order, which would be hard to find once off the screen.
 * Other orders stay as they were saved. Returns false if parking failed.
 */
export async function setAside(): Promise<boolean> {
  const { orderId, paid } = useCart.getState();
  if (isOnlineOrder(orderId)) {
    await parkOnline(orderId);
  } else if (orderId && paid > 0) {
    // The request client has shown the error.
    return api.orders.hold(orderId).then(Boolean, () => false);
  }
  return true;
}
