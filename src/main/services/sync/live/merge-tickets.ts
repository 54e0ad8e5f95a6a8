// Merges the kitchen tickets of an unsettled bill: the chef finishes a round on one till while a
// waiter sends the next one on another, or two waiters each send one.
import type { KitchenItem, KitchenTicketState } from '@shared/routes/kitchen';
import type { LiveRow } from '@shared/routes/live';
import { isSameJson } from '@shared/values';
import { cookedDishes, type Round } from '../../kitchen/rounds';
import { parseWithItems, type Snapshot, withServed } from '../../kitchen/snapshot';
import type { Change } from './wire';

type Rows = Change['rows'];

/** A returned ticket outranks a ready one, because it names dishes that the guests won't get. */
const STAGES: readonly unknown[] = [
  'queued',
  'preparing',
  'ready',
  'returned',
  'served',
  'bill_requested',
] satisfies KitchenTicketState[];

const ticketOf = (rows: Rows | null) => rows?.kitchen_tickets?.[0];

const snapshotOf = (ticket?: LiveRow) => parseWithItems<Snapshot>(ticket?.payload as string);

const dishesOf = (ticket?: LiveRow): KitchenItem[] => cookedDishes(ticket as Round | undefined);

/** Notes on the dishes of a round what another till has served since the tills last agreed. */
function addServed(round: LiveRow, other: LiveRow, agreed?: LiveRow): LiveRow {
  const snapshot = snapshotOf(round);
  if (!snapshot) return round;
  const before = dishesOf(agreed);
  const servedSince = dishesOf(other).filter(
    ({ lineId, served }) => served !== before.find((dish) => dish.lineId === lineId)?.served,
  );
  const items = snapshot.items.map((item) => withServed(item, servedSince));
  return { ...round, payload: JSON.stringify({ ...snapshot, items }) };
}

/** One round with the dishes of two. A dish in both is taken from the till that has the bill's line. */
function uniteRounds(local: Rows, shared: Rows, lines: LiveRow[] = []): LiveRow {
  const [own, other] = [dishesOf(ticketOf(local)), dishesOf(ticketOf(shared))];
  const items = lines.flatMap((line) => {
    const isOnLine = ({ lineId }: KitchenItem) => lineId === line.id;
    const isOwn = local.order_items?.some((ownLine) => isSameJson(ownLine, line));
    const dish = (isOwn && own.find(isOnLine)) || other.find(isOnLine);
    return dish ? { ...dish, qty: Number(line.qty) } : [];
  });
  return {
    ...ticketOf(shared),
    state: 'queued',
    started_at: null,
    return_note: null,
    // Differs from any order's, so that whatever is sent next counts as changed.
    content_hash: '',
    payload: JSON.stringify({ ...snapshotOf(ticketOf(shared)), sentAt: Date.now(), items }),
  };
}

/** `bill` is one of the copies, or unites them. */
export function mergeTickets(agreed: Rows | null, local: Rows, shared: Rows, bill: Rows) {
  const [before, ours, theirs] = [ticketOf(agreed), ticketOf(local), ticketOf(shared)];
  if (!ours || !theirs) return (ours ? local : shared).kitchen_tickets;
  // Each sending notes its time.
  const isNew = (ticket: LiveRow) => snapshotOf(ticket)?.sentAt !== snapshotOf(before)?.sentAt;
  const [isOursNew, isTheirsNew] = [isNew(ours), isNew(theirs)];
  if (!isOursNew && !isTheirsNew) {
    const later = STAGES.indexOf(ours.state) > STAGES.indexOf(theirs.state) ? ours : theirs;
    // Without a new round, only a merge changes the dishes: it notes more of them as served.
    const noted = ours.payload === before?.payload ? theirs : ours;
    return [{ ...later, payload: noted.payload ?? null }];
  }
  if (isOursNew && isTheirsNew && bill !== local && bill !== shared) {
    const round = uniteRounds(local, shared, bill.order_items);
    return [addServed(addServed(round, ours, before), theirs, before)];
  }
  const isOurs = isOursNew && (!isTheirsNew || bill === local);
  return [isOurs ? addServed(ours, theirs, before) : addServed(theirs, ours, before)];
}
