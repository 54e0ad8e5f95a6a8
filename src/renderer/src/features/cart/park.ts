// Parks the ticket, so that the next customer can be served.

import { quiet } from '../../lib/api';
import { toast } from '../../state';
import { useCart } from './cart';
import { isOnlineOrder, releaseOnline } from './online-orders';
import { saveTicket } from './save-ticket';

let parking = false;

export async function parkTicket(): Promise<void> {
  const cart = useCart.getState();
  // Without this guard a double tap would create two orders.
  if (parking || cart.lines.length === 0) return;
  parking = true;
  try {
    const saved = await saveTicket();
    await quiet('orders:hold', { id: saved.id });
    if (isOnlineOrder(saved.id)) releaseOnline(saved.id);
    cart.clear();
    toast.success(`Ticket ${saved.orderNo} parked.`, 'Pick it back up from the held tickets bar.');
  } catch (error) {
    toast.error('Could not park this ticket.', (error as Error).message);
  } finally {
    parking = false;
  }
}
