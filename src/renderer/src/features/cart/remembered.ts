// Remembers which saved order is on the register. After a reload or a restart it would otherwise be
// on no screen: it isn't parked, and only a table's order can be found through its table.
import { isUnsettled } from '@shared/order-steps';
import type { Order } from '@shared/routes/orders';
import { isRecord, parseJson } from '@shared/values';
import { readLocal, writeLocal } from '../../lib/storage';
import { useCart } from './cart';
import { contentOf } from './order-content';

const KEY = 'pelluvo.register';

interface Remembered {
  id: string;
  revision: number;
  paid: number;
  content: string | null;
}

useCart.subscribe((cart, before) => {
  const { orderId, orderRevision, paid, tableSessionId, storedContent } = cart;
  if (
    orderId === before.orderId &&
    orderRevision === before.orderRevision &&
    paid === before.paid &&
    tableSessionId === before.tableSessionId &&
    storedContent === before.storedContent
  ) {
    return;
  }
  const remembered = { id: orderId, revision: orderRevision, paid, content: storedContent };
  writeLocal(KEY, orderId && !tableSessionId ? JSON.stringify(remembered) : null);
});

/** Read it before the register's next ticket replaces it. */
export function readRemembered(): Remembered | null {
  const stored = parseJson(readLocal(KEY));
  return isRecord(stored) && typeof stored.id === 'string' ? (stored as never) : null;
}

/** Once parked it is any till's to resume, and the next start here must not take it from there. */
export function forgetTicket(id: string): void {
  if (readRemembered()?.id === id) writeLocal(KEY, null);
}

/** Whether nobody has worked on the order since. A step in the kitchen raises only its revision. */
export const isAsRemembered = (order: Order, { revision, paid, content }: Remembered): boolean =>
  isUnsettled(order.status) &&
  (order.revision === revision || (order.paid === paid && contentOf(order) === content));
