// What the kitchen has done of an order over all its rounds. A dish that has sold out since must not
// keep the next round from being sent.
import { isInKitchen } from '@shared/kitchen';
import { round3, sumOf } from '@shared/numbers';
import type { KitchenItem, KitchenTicketState, ReturnNote } from '@shared/routes/kitchen';
import type { OrderLine } from '@shared/routes/orders';
import { isSwitchedOff } from './menu';
import { parseWithItems, type Snapshot, shortName } from './snapshot';

/** The columns of a stored kitchen ticket that this reads. */
export interface Round {
  state: KitchenTicketState;
  payload: string | null;
  returnNote: string | null;
}

/** The dishes last sent, with how many of each have been served by now. */
export function cookedDishes(round: Round | undefined): KitchenItem[] {
  const items = parseWithItems<Snapshot>(round?.payload)?.items ?? [];
  // Nothing of a round that is still in the kitchen, or was sent back, counts as cooked.
  if (!round || isInKitchen(round.state) || round.state === 'returned') return items;
  return items.map((item) => ({ ...item, served: item.qty, isChanged: false }));
}

const countOf = (
  productId: string,
  items: readonly { productId?: string | null; qty: number }[],
): number => sumOf(items, (item) => (item.productId === productId ? item.qty : 0));

/** Throws if the order has more of a switched-off dish than the kitchen has taken on. */
export function assertAvailable(dishes: readonly OrderLine[], last: Round | undefined): void {
  const returned = parseWithItems<ReturnNote>(last?.returnNote)?.items ?? [];
  const taken = cookedDishes(last).map(({ productId, lineId, name, qty, served = 0 }) => {
    const underWay = returned.includes(shortName(name)) ? 0 : qty - served;
    // What was served and then taken off doesn't count: rung up again, it has to be cooked again.
    const kept = dishes.some(({ id }) => id === lineId) ? served : 0;
    return { productId, qty: underWay + kept };
  });
  const missing = new Set<string>();
  for (const { productId, name } of dishes) {
    if (!productId || !isSwitchedOff(productId)) continue;
    const known = countOf(productId, taken);
    const extra = round3(countOf(productId, dishes) - known);
    if (extra > 0) missing.add(known > 0 ? `${extra} more ${name}` : name);
  }
  if (missing.size === 0) return;
  const pronoun = missing.size === 1 ? 'it' : 'them';
  throw new Error(
    `Not available now: ${[...missing].join(', ')}. Remove ${pronoun} before sending.`,
  );
}
