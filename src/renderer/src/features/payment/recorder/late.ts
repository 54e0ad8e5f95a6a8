// Finishes a payment that was recorded after its screen had closed.
import type { Order } from '@shared/routes/orders';
import { money } from '../../../lib/format';
import { emitCreditChanged, toast } from '../../../state';
import { useCart } from '../../cart/cart';
import { holdOrder, showParkError } from '../../cart/park';
import { attach, isOnRegister } from '../bill';
import { METHOD_NAMES } from '../methods';
import { printAfterPayment } from '../receipt';
import type { Recorded } from './recorder';

/** Clears a paid order off the register. Whatever was rung up since stays, as a new ticket. */
export function keepUnpaidLines(order: Order): void {
  const cart = useCart.getState();
  const unpaid = cart.lines
    .map((line) => {
      const paidQty = order.items.find(({ id }) => id === line.lineId)?.qty ?? 0;
      return { ...line, qty: Number((line.qty - paidQty).toFixed(3)) };
    })
    .filter(({ qty }) => qty > 0);
  cart.clear();
  if (unpaid.length === 0) return;
  cart.addOffer(unpaid);
  toast.info('The items added since then are still to be paid.');
}

export async function finishLate(recorded: Recorded): Promise<void> {
  const { order, ticket, payment, fullyPaid, balanceDue } = recorded;
  const isOnCredit = order.creditedAt !== null;

  toast.success(
    `${METHOD_NAMES[payment.method]} payment of ${money(payment.amount)} recorded on ${order.orderNo}.`,
    fullyPaid ? 'The bill is paid in full.' : `${money(balanceDue)} is still to collect.`,
  );
  if (fullyPaid || isOnCredit) void printAfterPayment(order, ticket.seat, payment.method);
  if (isOnCredit) emitCreditChanged();

  if (isOnRegister(order) && fullyPaid) {
    ticket.onPaid?.(order);
    keepUnpaidLines(order);
  } else if (isOnRegister(order)) {
    attach(order);
  } else if (order.status === 'tendering' && !order.tableSessionId) {
    // A part-paid order that is on no register and no table would be hard to find.
    await holdOrder(order.id).catch(showParkError);
  }
}
