// Finds the bills of a stay, and what each of them charges for it.
import { sumOf } from '@shared/numbers';
import { isUnsettled } from '@shared/order-steps';
import type { Order } from '@shared/routes/orders';
import { COVER_ORDER_IDS } from '../floor/listing';
import { selectOrders } from '../sales/orders';
import type { ChargeKey } from './charges';
import { productIdOf, stayLinesOf } from './stay-lines';

export interface StayOrders {
  /** The bill that takes the charges, if there is one yet. */
  bill: Order | null;
  /** How much of a charge the stay's other bills carry. */
  billedQty: (key: ChargeKey) => number;
}

/**
 * Returns null while the stay's bill is being paid: until then its charges stand still. With
 * `ifReopened`, returns what they would be on after that.
 */
export function findStayOrders(sessionId: string, ifReopened = false): StayOrders | null {
  const isBeingPaid = ({ status }: Order) => status === 'tendering' && !ifReopened;
  const isEditable = (order: Order) => isUnsettled(order.status) && !isBeingPaid(order);
  const orders = selectOrders(
    `WHERE o.id IN (${COVER_ORDER_IDS}) ORDER BY o.created_at DESC, o.rowid DESC`,
    { sessionId },
  );
  const charged = orders.filter((order) => stayLinesOf(order).length > 0);
  const uncharged = charged.some(isBeingPaid) ? undefined : orders.find(isEditable);
  const bill = charged.find(isEditable) ?? uncharged ?? null;
  if (!bill && orders.some(isBeingPaid)) return null;

  // What was refunded isn't due again: the guests have left early, or had reason to complain.
  const others = charged.filter((order) => order !== bill && order.status !== 'void');
  const billed = others.flatMap(stayLinesOf);
  const billedQty = (key: ChargeKey) =>
    sumOf(billed, ({ productId, qty }) => (productId === productIdOf(key) ? qty : 0));
  return { bill, billedQty };
}
