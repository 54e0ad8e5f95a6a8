// A kitchen ticket's life: sent, moved from stage to stage, or sent back.
import { isInKitchen, NEXT_STATE } from '@shared/kitchen';
import { isUnsettled } from '@shared/order-steps';
import type {
  KitchenItem,
  KitchenTicketState,
  ReturnNote,
  SendBackInput,
} from '@shared/routes/kitchen';
import type { Order, OrderLine } from '@shared/routes/orders';
import type { User } from '@shared/routes/staff';
import { isSameJson, listOf, trimmed } from '@shared/values';
import { sql, transaction } from '../../database/sql';
import { audit } from '../core/audit';
import { emitSignal } from '../core/signals';
import { getCover, staysOn } from '../floor/listing';
import { writeStatus } from '../floor/tables';
import { getOrder, requireHead } from '../sales/orders';
import { assertInTeam, hospitality } from './access';
import { switchOff } from './menu';
import { assertAvailable, cookedDishes, type Round } from './rounds';
import {
  contentHash,
  dishesOf,
  parseWithItems,
  type Snapshot,
  shortName,
  takeSnapshot,
} from './snapshot';

const MAX_RETURNED_NAMES = 100;
const MAX_REASON_LENGTH = 300;

const getTicket = (orderId: string) =>
  sql<Round & { hash: string }>(
    `SELECT state, content_hash AS hash, payload, return_note AS returnNote
     FROM kitchen_tickets WHERE order_id = ?`,
  ).get(orderId);

function requireSendable(orderId: string, last: Round | undefined): Order {
  const order = getOrder(orderId);
  if (!order) throw new Error('This order no longer exists. Start a new ticket.');
  if (order.status === 'paid') {
    throw new Error('This order is already paid. Start a new ticket for more items.');
  }
  if (!isUnsettled(order.status)) throw new Error('This order is closed. Start a new ticket.');
  const dishes = dishesOf(order);
  if (dishes.length === 0) throw new Error('Add an item before sending this order.');
  assertAvailable(dishes, last);
  return order;
}

/** Queues the order. A changed or returned order starts again, whatever stage it had reached. */
export function sendKitchen(orderId: string, user: User): { unchanged: boolean; revision: number } {
  assertInTeam(user, 'senders', 'Only service or counter staff can send orders.');
  return transaction(() => {
    const ticket = getTicket(orderId);
    const order = requireSendable(orderId, ticket);
    const hash = contentHash(order);
    const resent = ticket?.state === 'returned';
    const cooked = cookedDishes(ticket);
    const snapshot = takeSnapshot(order, cooked);
    const payload = JSON.stringify(snapshot);
    const isKnown = ({ lineId }: KitchenItem) => cooked.some((dish) => dish.lineId === lineId);
    if (ticket?.hash === hash && !resent) {
      if (snapshot.items.every(isKnown)) return { unchanged: true, revision: order.revision };
      // Dishes were taken off and rung up again. Only those that had been served are cooked again.
      if (isInKitchen(ticket.state)) {
        sql('UPDATE kitchen_tickets SET payload = ? WHERE order_id = ?').run(payload, orderId);
        return { unchanged: true, revision: requireHead(orderId).revision };
      }
    }

    sql(
      `INSERT INTO kitchen_tickets (order_id, state, content_hash, updated_at, payload)
       VALUES (?, 'queued', ?, ?, ?)
       ON CONFLICT (order_id) DO UPDATE SET state = 'queued', content_hash = excluded.content_hash,
         updated_at = excluded.updated_at, payload = excluded.payload,
         return_note = NULL, started_at = NULL`,
    ).run(orderId, hash, snapshot.sentAt, payload);
    audit(user.id, 'kitchen.sent', 'order', orderId, { amended: ticket !== undefined, resent });
    return { unchanged: false, revision: requireHead(orderId).revision };
  });
}

/** Whether the kitchen has all dishes of an open order as they are now, apart from their seats. */
export function isSent(orderId: string): boolean {
  const order = getOrder(orderId);
  const dishes = order && isUnsettled(order.status) ? dishesOf(order) : [];
  if (dishes.length === 0) return true;
  const ticket = getTicket(orderId);
  if (!ticket || ticket.state === 'returned') return false;
  const items = parseWithItems<Snapshot>(ticket.payload)?.items;
  // Older tills store no dishes, or not the ids of their lines.
  if (!items) return true;
  const isKnown = ({ id, name, qty, notes, modifiers }: OrderLine) =>
    items.some(({ lineId = id, ...item }) =>
      isSameJson(
        [lineId, item.name, item.qty, item.notes, item.modifiers],
        [id, name, qty, notes, modifiers],
      ),
    );
  return items.length === dishes.length && dishes.every(isKnown);
}

function requireOpenOrder(orderId: string): Order {
  const order = getOrder(orderId);
  if (!order || !isUnsettled(order.status)) throw new Error('This order is already closed.');
  return order;
}

function markBillRequested(order: Order): void {
  const cover = order.tableSessionId ? getCover(order.tableSessionId) : undefined;
  // A closed cover's table may already have other guests.
  if (cover?.status !== 'open') return;
  // A dinner in a hotel room goes on the room's bill: the guests aren't checking out.
  if (staysOn(cover, order)) return;
  writeStatus(cover.table_id, 'bill_requested');
}

export function kitchenState(orderId: string, to: KitchenTicketState, user: User): void {
  hospitality();
  if (to === 'returned') throw new Error('Use "Send back" to return an order to service.');
  const team = to === 'preparing' || to === 'ready' ? 'kitchen' : 'service';
  assertInTeam(user, team, 'This action belongs to kitchen or service staff.');
  transaction(() => {
    const order = requireOpenOrder(orderId);
    const from = getTicket(orderId)?.state;
    if (!from) throw new Error('Send the order to the kitchen first.');
    // Two screens asked for the same step.
    if (from === to) return;
    if (!to || NEXT_STATE[from] !== to) {
      throw new Error('The order has moved to a different stage. Refresh the queue.');
    }
    sql(
      `UPDATE kitchen_tickets SET state = @to, updated_at = @now,
         started_at = CASE @to WHEN 'preparing' THEN @now ELSE started_at END
       WHERE order_id = @orderId`,
    ).run({ to, now: Date.now(), orderId });
    if (to === 'bill_requested') markBillRequested(order);
    audit(user.id, 'kitchen.status', 'order', orderId, { from, to });
  });
}

export function returnKitchen(input: SendBackInput, user: User): void {
  assertInTeam(user, 'kitchen', 'Only kitchen staff can send an order back.');
  const { orderId } = input;
  const names = listOf(input.items).map(shortName).filter(Boolean);
  const items = [...new Set(names)].slice(0, MAX_RETURNED_NAMES);
  if (items.length === 0) throw new Error('Choose the items the kitchen cannot make.');
  const reason = trimmed(input.reason).slice(0, MAX_REASON_LENGTH) || 'Out of stock in the kitchen';
  const markUnavailable = Boolean(input.markUnavailable);

  transaction(() => {
    const order = requireOpenOrder(orderId);
    const ticket = getTicket(orderId);
    if (!ticket) throw new Error('This order has not been sent to the kitchen.');
    if (!isInKitchen(ticket.state)) {
      throw new Error('Only an order still in the kitchen can be sent back.');
    }
    const note: ReturnNote = { items, reason, by: user.name, at: Date.now() };
    sql(
      `UPDATE kitchen_tickets SET state = 'returned', return_note = ?, updated_at = ?
       WHERE order_id = ?`,
    ).run(JSON.stringify(note), note.at, orderId);
    for (const { productId, name } of markUnavailable ? dishesOf(order) : []) {
      if (productId && items.includes(shortName(name))) switchOff(productId, user.id);
    }
    audit(user.id, 'kitchen.returned', 'order', orderId, { items, reason, markUnavailable });
    emitSignal('menu:changed', null);
  });
}
