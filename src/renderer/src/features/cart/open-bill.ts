// Puts a bill on the register. Every way from the floor, the kitchen or the clinic goes through here.
import { isUnsettled } from '@shared/order-steps';
import type { Order } from '@shared/routes/orders';
import type { Table, TableSession } from '@shared/routes/tables';
import { api, quiet } from '../../lib/api';
import { confirm, toastFailure } from '../../state';
import { clearIfSettled, hasUnsavedChanges, isBasedOn, useCart } from './cart';
import { parkTicket } from './park';
import { saveTicket } from './save-ticket';
import { setAside } from './set-aside';

/** A cover, or one order (a kitchen ticket's), which may or may not belong to a cover. */
export type BillTarget = { sessionId: string } | { orderId: string };

export interface ReplaceQuestion {
  title: string;
  confirmLabel: string;
}

const OPEN_BILL: ReplaceQuestion = { title: 'Open this table bill?', confirmLabel: 'Open bill' };

type SeatedSpace = Table & { session: TableSession };

interface Bill {
  space?: SeatedSpace;
  order: Order | null;
}

/** The heading of a ticket that is bound to this space: "Window · T1", but just "Table T1". */
export function ticketLabel({ name, code }: Pick<Table, 'name' | 'code'>): string {
  const words = ` ${name.toUpperCase().replace(/[(),#]/g, ' ')} `;
  return words.includes(` ${code} `) ? name : `${name} · ${code}`;
}

const cart = () => useCart.getState();

export async function findSpace(sessionId: string): Promise<SeatedSpace | undefined> {
  for (const space of await api.tables.list()) {
    const covers = [space.session, ...(space.otherSessions ?? [])];
    const session = covers.find((cover) => cover?.id === sessionId);
    if (session) return { ...space, session };
  }
  return undefined;
}

async function findBill(target: BillTarget): Promise<Bill> {
  const named = 'orderId' in target ? await api.orders.get(target.orderId) : null;
  const sessionId = 'sessionId' in target ? target.sessionId : named?.tableSessionId;
  const space = sessionId ? await findSpace(sessionId) : undefined;
  if (named && isUnsettled(named.status)) return { space, order: named };
  if (!space) throw new Error('It was settled or closed on another screen.');
  const { unsettledOrderId } = space.session;
  return { space, order: unsettledOrderId ? await api.orders.get(unsettledOrderId) : null };
}

/** Whether the register shows this bill in its latest version. */
function isOnRegister({ space, order }: Bill): boolean {
  const { orderId, tableSessionId } = cart();
  if (order) return isBasedOn(order);
  return orderId === null && tableSessionId === space?.session.id;
}

/** Parks the current ticket or asks before it is dropped. Returns whether it may be replaced. */
export async function releaseTicket({ order }: Bill, question: ReplaceQuestion): Promise<boolean> {
  const { orderId, tableSessionId, lines } = cart();
  // A saved ticket is found again through its cover, or else among the parked tickets.
  if (orderId && orderId !== order?.id && !tableSessionId) {
    if (lines.length === 0) return setAside();
    await parkTicket();
    return cart().orderId === null;
  }
  if (!hasUnsavedChanges()) return true;
  return confirm({
    ...question,
    message:
      'This replaces the ticket currently on screen. Save your current ticket before continuing.',
  });
}

/** Returns the id of the stay's bill, which the update may have created. */
export async function updateRoomCharges(sessionId: string, reopen = false): Promise<string | null> {
  try {
    return (await api.stay.sync(sessionId, reopen)).orderId;
  } catch (error) {
    toastFailure(error, 'The room charges could not be brought up to date.');
    return null;
  }
}

export async function loadBill({ space, order }: Bill): Promise<void> {
  const stayBillId = space?.session.stay ? await updateRoomCharges(space.session.id) : null;
  const orderId = order?.id ?? stayBillId;
  if (!orderId) {
    cart().clear();
    cart().setMode('dine_in');
    return;
  }
  if (order?.status === 'held') await api.orders.resume(orderId);
  await cart().hydrateFrom(orderId);
  if (cart().orderId !== orderId) throw new Error('It no longer exists.');
  cart().setActiveSeat(null);
}

/** Shows the space's name and guests on the ticket. */
function bindTo(space: SeatedSpace | undefined): void {
  const { lines, tableSessionId, setTable } = cart();
  // Seats can be added on the register, beyond the number of guests that were seated.
  const guests = Math.max(space?.session.guests ?? 1, ...lines.map(({ seat }) => seat ?? 0));
  if (space) setTable(space.session.id, ticketLabel(space), guests);
  else setTable(tableSessionId, null, guests);
}

/**
 * Brings the ticket's heading up to date: a resumed order knows only its cover's id, and another
 * screen may have moved or closed the cover. A sale saved on a closed one would be on no table.
 */
export async function followCover(sessionId: string): Promise<void> {
  const space = await findSpace(sessionId);
  if (cart().tableSessionId !== sessionId) return;
  if (space) bindTo(space);
  else cart().setTable(null, null, 1);
}

let isOpening = false;

/**
 * Loads the cover's newest unsettled bill, or binds an empty ticket to it if there is none. Returns
 * true when the caller should go to the register; false when the user declined or a failure was
 * shown. Never rejects.
 */
export async function openBill(target: BillTarget, question = OPEN_BILL): Promise<boolean> {
  if (isOpening) return false;
  isOpening = true;
  try {
    await clearIfSettled();
    const bill = await findBill(target);
    // Coming back to the same table keeps what was rung up but not sent yet.
    if (!(isOnRegister(bill) && hasUnsavedChanges())) {
      if (!(await releaseTicket(bill, question))) return false;
      await loadBill(bill);
    }
    bindTo(bill.space);
    return true;
  } catch (error) {
    toastFailure(error, 'Could not open this bill.');
    return false;
  } finally {
    isOpening = false;
  }
}

/**
 * Runs a request that may rewrite a stay's bill. If that bill is on the register, lines rung up but
 * not sent are saved first, and the new charges are loaded afterwards; otherwise the ticket would
 * be left on an old revision that can't be saved.
 */
export async function changeStayBill<Result>(
  sessionId: string,
  request: () => Promise<Result>,
): Promise<Result> {
  const isShown = () => !isOpening && cart().tableSessionId === sessionId;
  if (isShown() && hasUnsavedChanges()) await saveTicket();
  const result = await request();
  const { orderId } = cart();
  if (!orderId || !isShown()) return result;
  try {
    const order = await quiet('orders:get', { id: orderId });
    const isOutdated = order?.revision !== cart().orderRevision;
    if (isOutdated && isShown() && !hasUnsavedChanges()) await cart().hydrateFrom(orderId);
  } catch (error) {
    // The request itself succeeded.
    toastFailure(error);
  }
  return result;
}
