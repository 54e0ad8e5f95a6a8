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
  /** What the kitchen had cooked before this round. Absent in tickets of older tills. */
  finished?: Quantities;
}

/** By the id of a product or an order line. */
export type Quantities = Record<string, number>;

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

export const takeSnapshot = (order: Order, finished: Quantities, served: Quantities): Snapshot => ({
  note: order.note,
  sentAt: Date.now(),
  finished,
  items: dishesOf(order).map((line) => ({
    ...toItem(line),
    prepMinutes: getPrepMinutes(line.productId),
    lineId: line.id,
    served: Math.min(line.qty, served[line.id] ?? 0),
  })),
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
