// Parks the ticket, so that the next customer can be served.
import { profileFor } from '@shared/business';
import { isOnlineOrder } from '@shared/orders';
import { messageOf } from '@shared/values';
import { create } from 'zustand';
import { quiet } from '../../lib/api';
import { toast, useApp } from '../../state';
import { swapTicket, useCart } from './cart';
import { releaseOnline } from './online-orders';
import { saveTicket } from './save-ticket';

/** Rises when this window parks an order or closes a parked one, so that the parked bar reloads. */
export const useParkCount = create<number>(() => 0);

export const reloadParked = () => useParkCount.setState((count) => count + 1);

/** Parks a saved order. A website order is also released, so that any till can resume it. */
export async function holdOrder(id: string): Promise<void> {
  await quiet('orders:hold', { id });
  if (isOnlineOrder(id)) releaseOnline(id);
  reloadParked();
}

export function showParkError(error: unknown): void {
  toast.error('Could not park this ticket.', messageOf(error));
}

let parking = false;

export async function parkTicket(): Promise<void> {
  const cart = useCart.getState();
  // Without this guard a double tap would create two orders.
  if (parking || cart.lines.length === 0) return;
  parking = true;
  await swapTicket(async () => {
    const saved = await saveTicket();
    await holdOrder(saved.id);
    cart.clear();
    toast.success(
      `Ticket ${saved.orderNo} parked.`,
      profileFor(useApp.getState().settings?.businessType).register === 'floor'
        ? 'Pick it back up from the Parked list above the items.'
        : 'Pick it back up from the held tickets bar.',
    );
  }).catch(showParkError);
  parking = false;
}
