// How much of each dish the kitchen has taken on, over all rounds of an order. A dish that has sold
// out since must not keep the next round from being sent.
import { isInKitchen } from '@shared/kitchen';
import { round3 } from '@shared/numbers';
import type { KitchenTicketState, ReturnNote } from '@shared/routes/kitchen';
import type { OrderLine } from '@shared/routes/orders';
import { isSwitchedOff } from './menu';
import { parseWithItems, type Quantities, type Snapshot, shortName } from './snapshot';

/** The columns of a stored kitchen ticket that this reads. */
export interface Round {
  state: KitchenTicketState;
  payload: string | null;
  returnNote: string | null;
}

type Item = Pick<OrderLine, 'name' | 'qty'> & { productId?: string | null };

function quantitiesOf(items: readonly Item[]): Quantities {
  const quantities: Quantities = {};
  for (const { productId, qty } of items) {
    if (productId) quantities[productId] = round3((quantities[productId] ?? 0) + qty);
  }
  return quantities;
}

/** Nothing of a round that is still in the kitchen, or was sent back, counts as cooked. */
const isFinished = ({ state }: Round): boolean => !isInKitchen(state) && state !== 'returned';

/** What was cooked before the next round. */
export function finishedOf(round: Round | undefined): Quantities {
  const snapshot = parseWithItems<Snapshot>(round?.payload);
  if (!round || !snapshot) return {};
  return isFinished(round) ? quantitiesOf(snapshot.items) : (snapshot.finished ?? {});
}

/**
 * The same by line, for the chef to see. A dish that was taken off and rung up again is a new line,
 * and has to be cooked again.
 */
export function servedLines(round: Round | undefined): Quantities {
  const items = parseWithItems<Snapshot>(round?.payload)?.items ?? [];
  return Object.fromEntries(
    items.map(({ lineId, qty, served = 0 }) => [lineId, round && isFinished(round) ? qty : served]),
  );
}

/** The quantities last sent, less what was sent back of that round. */
function takenOn(round: Round | undefined): Quantities {
  const items = parseWithItems<Snapshot>(round?.payload)?.items ?? [];
  const sent = quantitiesOf(items);
  if (round?.state !== 'returned') return sent;
  const returned = parseWithItems<ReturnNote>(round.returnNote)?.items ?? [];
  const finished = finishedOf(round);
  for (const { productId, name } of items) {
    if (productId && returned.includes(shortName(name))) sent[productId] = finished[productId] ?? 0;
  }
  return sent;
}

/** Throws if the order has more of a switched-off dish than the kitchen has taken on. */
export function assertAvailable(dishes: readonly OrderLine[], last: Round | undefined): void {
  const ordered = quantitiesOf(dishes);
  const taken = takenOn(last);
  const missing = new Set<string>();
  for (const { productId, name } of dishes) {
    if (!productId || !isSwitchedOff(productId)) continue;
    const served = taken[productId] ?? 0;
    const extra = round3((ordered[productId] ?? 0) - served);
    if (extra > 0) missing.add(served > 0 ? `${extra} more ${name}` : name);
  }
  if (missing.size === 0) return;
  const pronoun = missing.size === 1 ? 'it' : 'them';
  throw new Error(
    `Not available now: ${[...missing].join(', ')}. Remove ${pronoun} before sending.`,
  );
}
