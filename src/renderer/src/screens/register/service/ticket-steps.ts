// The service register's requests: sending a ticket and preparing its bill.
import { profileFor } from '@shared/business';
import { hasKitchen } from '@shared/kitchen';
import type { Order } from '@shared/routes/orders';
import { clearIfSettled, swapTicket, useCart } from '../../../features/cart/cart';
import { changeStayBill, updateRoomCharges } from '../../../features/cart/open-bill';
import { saveTicket } from '../../../features/cart/save-ticket';
import { reloadIfChanged } from '../../../features/payment';
import { api, quiet } from '../../../lib/api';
import { toast, toastFailure, useApp } from '../../../state';

/** A ticket that another screen has changed can't be saved, so this offers to load that version. */
export async function saveOrOfferReload(...options: Parameters<typeof saveTicket>): Promise<Order> {
  try {
    return await saveTicket(...options);
  } catch (error) {
    reloadIfChanged().then(() => clearIfSettled(), toastFailure);
    throw error;
  }
}

/** Saves the ticket, queues it if there is a kitchen, and prints the docket or job ticket. */
export async function sendTicket(): Promise<void> {
  const businessType = useApp.getState().settings?.businessType;
  const { id: orderId, orderNo, revision } = await saveOrOfferReload();
  if (hasKitchen(businessType)) {
    const sent = await api.kitchen.send(orderId);
    const cart = useCart.getState();
    // Sending raises the revision by one. Any more is another screen's change, still to be seen.
    if (
      cart.orderId === orderId &&
      cart.orderRevision === revision &&
      sent.revision === revision + 1
    ) {
      useCart.setState({ orderRevision: sent.revision });
    }
  }
  // The order is in the kitchen by now, so a printer fault must not read as a failed send.
  const isPrinted = await quiet('print:receipt', {
    orderId,
    opts: { copy: 'kitchen', widthMm: 80 },
  }).then(
    ({ ok }) => ok,
    () => false,
  );
  const slip = profileFor(businessType).usesKitchen ? 'Kitchen docket' : 'Job ticket';
  const printed = isPrinted
    ? `${slip} sent to the printer.`
    : 'Saved — but the ticket printer did not respond.';
  if (hasKitchen(businessType) && useApp.getState().sync?.paused) {
    toast.warn(`Ticket ${orderNo} is only on this till.`, `${printed} Tell the kitchen.`);
  } else {
    toast.success(`Ticket ${orderNo} sent.`, printed);
  }
}

/** The cover of the ticket on the register, if that is a hotel room's. */
function getStayId(): string | null {
  const { roomFloors } = profileFor(useApp.getState().settings?.businessType);
  return roomFloors ? useCart.getState().tableSessionId : null;
}

/** For a hotel room: loads the bill with its nights up to now. */
export async function addRoomCharges(): Promise<void> {
  const stayId = getStayId();
  if (!stayId) return;
  await swapTicket(async () => {
    // The stored order replaces the ticket, so it must first have the lines rung up last.
    const { id } = await saveOrOfferReload();
    // An earlier payment may have been interrupted: see `leavePayment`.
    const billId = (await updateRoomCharges(stayId, true)) ?? id;
    // A parked ticket may have been resumed meanwhile, and would be left on no screen.
    if (getStayId() === stayId) await useCart.getState().hydrateFrom(billId);
  });
}

/**
 * Call when a payment dialog closes. Room charges stand still while their bill is being paid, so a
 * bill that was only looked at or part paid is reopened; otherwise further nights would be free.
 */
export async function leavePayment(): Promise<void> {
  await clearIfSettled();
  const stayId = getStayId();
  if (!stayId || !useCart.getState().orderId) return;
  await changeStayBill(stayId, () => quiet('stay:sync', { sessionId: stayId, reopen: true }));
}
