// Parks the ticket's order, where needed, before the register is cleared.
import { isOnlineOrder } from '@shared/orders';
import { useCart } from './cart';
import { holdOrder, showParkError } from './park';

/**
 * Parks a website order or a part-paid order, which would be hard to find once off the screen.
 * Other orders stay as they were saved. Returns false if parking failed.
 */
export async function setAside(): Promise<boolean> {
  const { orderId, paid } = useCart.getState();
  try {
    if (orderId && (paid > 0 || isOnlineOrder(orderId))) await holdOrder(orderId);
    return true;
  } catch (error) {
    showParkError(error);
    return false;
  }
}
