// What happens to the ticket when the till is locked, and when somebody signs in again.
import { quiet } from '../../lib/api';
import { toast, useApp } from '../../state';
import { clearIfSettled, swapTicket, useCart } from './cart';
import { holdOrder, showParkError } from './park';
import { forgetTicket, isAsRemembered, readRemembered } from './remembered';
import { saveTicket } from './save-ticket';
import { setAside } from './set-aside';

/** Saves the ticket as it stands, parks it and clears the register. A table's order stays open. */
async function putTicketAway(): Promise<void> {
  await clearIfSettled();
  const { lines, tableSessionId, tip, clear } = useCart.getState();
  if (lines.length > 0) {
    const saved = await saveTicket({ tip });
    if (!tableSessionId) await holdOrder(saved.id);
  } else if (!(await setAside())) return;
  clear();
}

let locking = false;

/**
 * Locks the till without asking, and parks the ticket. It locks even if parking fails: the ticket
 * then stays in memory, and `recoverTickets` deals with it at the next sign-in.
 */
export async function lockTill(): Promise<void> {
  if (locking) return;
  locking = true;
  await swapTicket(putTicketAway).catch(showParkError);
  locking = false;
  await useApp.getState().signOut();
}

/** Parks the ticket that a colleague's session left on the register. */
async function parkLeftoverTicket(): Promise<void> {
  try {
    await putTicketAway();
  } catch (error) {
    const { orderId, orderRevision, tableSessionId, clear } = useCart.getState();
    const stored = orderId && (await quiet('orders:get', { id: orderId }));
    if (!stored || stored.revision === orderRevision) throw error;
    // Another screen changed the order, so the stored version is the one to keep.
    if (!tableSessionId) await holdOrder(stored.id);
    clear();
  }
}

/** Far more than the unsettled orders that can be newer than one stranded by the last session. */
const MAX_ORDERS_CHECKED = 200;

/** Parks part-paid orders that a reload or a crash left on no register and no table. */
async function parkStrandedOrders(): Promise<void> {
  for (const status of ['tendering', 'open'] as const) {
    const { items } = await quiet('orders:list', {
      status,
      partPaidHere: true,
      limit: MAX_ORDERS_CHECKED,
    });
    for (const { id, orderNo, tableSessionId } of items) {
      if (tableSessionId || id === useCart.getState().orderId) continue;
      await holdOrder(id);
      toast.info(`Ticket ${orderNo} parked.`, 'It is part paid and was left unfinished.');
    }
  }
}

/** Parks the ticket that was on the register when the window was closed or reloaded. */
async function parkRememberedTicket(): Promise<void> {
  const remembered = readRemembered();
  if (!remembered) return;
  const order = await quiet('orders:get', { id: remembered.id });
  // The business may be another one now.
  if (!order || order.status === 'held' || order.id === useCart.getState().orderId) return;
  if (!isAsRemembered(order, remembered)) return;
  await holdOrder(order.id);
  forgetTicket(order.id);
  toast.info(`Ticket ${order.orderNo} parked.`, 'It was on the register when the till was closed.');
}

let lastUserId: string | null = null;

/** Call when a business is opened: drops the old ticket, and the next sign-in counts as the first. */
export function resetRegister(): void {
  useCart.getState().clear();
  lastUserId = null;
}

/**
 * Call at each sign-in. The first one after a start parks stranded orders. Later, a ticket left on
 * the register stays there only for the person who rang it up.
 */
export async function recoverTickets(userId: string): Promise<void> {
  const previous = lastUserId;
  lastUserId = userId;
  if (previous === null) {
    await parkRememberedTicket().catch(showParkError);
    await parkStrandedOrders().catch(showParkError);
  } else if (previous !== userId) await swapTicket(parkLeftoverTicket).catch(showParkError);
}
