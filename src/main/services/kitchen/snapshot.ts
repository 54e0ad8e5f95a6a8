// What is sent to the kitchen: the order's dishes at that moment, and a hash to detect changes.
import { createHash } from 'node:crypto';
import { isStayCharge } from '@shared/kitchen';
import type { KitchenItem } from '@shared/routes/kitchen';
import type { Order, OrderLine } from '@shared/routes/orders';
import { isRecord, parseJson, trimmed } from '@shared/values';
import { getPrepMinutes } from './menu';

/** Stored as JSON in `kitchen_tickets.payload`. */
export interface Snapshot {
  note: string | null;
  sentAt: number;
  items: KitchenItem[];
}

/** Returns null for a missing or unreadable value. */
export function parseWithItems<Stored>(text: string | null | undefined): Stored | null {
  const value = parseJson(text ?? null);
  return isRecord(value) && Array.isArray(value.items) ? (value as Stored) : null;
}

const MAX_NAME_LENGTH = 160;

/** A dish's name as a returned ticket lists it. */
export const shortName = (name: unknown): string => trimmed(name).slice(0, MAX_NAME_LENGTH);

export const dishesOf = ({ items }: Order): OrderLine[] =>
  items.filter((line) => !line.voided && !isStayCharge(line));

export const toItem = ({ productId, name, qty, notes, modifiers }: OrderLine): KitchenItem => ({
  ...(productId && { productId }),
  name,
  qty,
  notes,
  modifiers,
});

const hasNewWish = (item: KitchenItem, before: KitchenItem): boolean =>
  Boolean(item.notes && item.notes !== before.notes) ||
  item.modifiers.some(({ name }) => !before.modifiers.some((known) => known.name === name));

/** Notes on a dish how many were served before, and whether there is something new to do for them. */
export function withServed(item: KitchenItem, cooked: readonly KitchenItem[]): KitchenItem {
  const known = item.served ?? 0;
  const before = cooked.find(({ lineId }) => lineId === item.lineId);
  const served = Math.min(item.qty, Math.max(known, before?.served ?? 0));
  if (!before || served <= known) return { ...item, served };
  return { ...item, served, isChanged: before.isChanged || hasNewWish(item, before) };
}

/** `cooked` has the dishes of the last round, with how many of each have been served. */
export const takeSnapshot = (order: Order, cooked: readonly KitchenItem[]): Snapshot => ({
  note: order.note,
  sentAt: Date.now(),
  items: dishesOf(order).map((line) => {
    const prepMinutes = getPrepMinutes(line.productId);
    return withServed({ ...toItem(line), prepMinutes, lineId: line.id }, cooked);
  }),
});

/** Other tills compare against this hash, so the keys and their order are fixed. */
export function contentHash(order: Order): string {
  const items = dishesOf(order).map(({ productId, name, qty, notes, modifiers, seat }) => ({
    product: productId,
    name,
    qty,
    notes,
    modifiers,
    seat,
  }));
  return createHash('sha256')
    .update(JSON.stringify({ items, note: order.note }))
    .digest('hex');
}
