// Takes the order of the ticket off the register without losing sight of it.
import { api } from '../../lib/api';
import { useCart } from './cart';
import { isOnlineOrder, shelveOnline } from './online-orders';

/**
 * A website order goes back to the parked tickets, and so does one with money on it: off the screen
 * nobody would find it again. Any other order stays as it was saved. Answers whether that went well.
 */
export async function setAside(): Promise<boolean> {
  const { orderId, paid } = useCart.getState();
  if (isOnlineOrder(orderId)) {
    await shelveOnline(orderId);
  } else if (orderId && paid > 0) {
    // The request client has told why it failed.
    return api.orders.hold(orderId).then(Boolean, () => false);
  }
  return true;
}
