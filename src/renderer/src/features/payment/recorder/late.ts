// Finishes a payment that was recorded after its screen had closed.

import { describeGivenBack } from '@shared/given-back';
import { BALANCE_TOLERANCE } from '@shared/money';
import type { Order } from '@shared/routes/orders';
import { money } from '../../../lib/format';
import { emitCreditChanged, toast, toastFailure } from '../../../state';
import { useCart } from '../../cart/cart';
import { keepUnpaidLines } from '../../cart/catch-up';
import { closeCover } from '../../cart/close-cover';
import { holdOrder, reloadParked, showParkError } from '../../cart/park';
import { isOnRegister } from '../../cart/save-ticket';
import { attach, changeOf } from '../bill';
import { METHOD_NAMES } from '../methods';
import { PAY_LATER_FAILED, savePayLater } from '../pay-later';
import { printAfterPayment } from '../receipt';
import { addAttempt, saveAttempt } from './attempts';
import type { Recorded } from './recorder';

/** Returns the order as it stands after any pay-later save that waited for this payment. */
async function completePayLater({ order, ticket, fullyPaid }: Recorded): Promise<Order> {
  if (!ticket.payLater || fullyPaid) return order;
  return savePayLater(order.id, ticket.payLater).catch((error) => {
    toastFailure(error, PAY_LATER_FAILED);
    return order;
  });
}

/** Leaves a notice if a part of the payment is to be given back. Returns whether it is. */
export function askToGiveBack(recorded: Recorded, order = recorded.order): boolean {
  const { ticket, payment, change } = recorded;
  const rows = changeOf({ order, change });
  if (rows.length === 0) return false;
  const problem = describeGivenBack(rows, money);
  const { method } = payment;
  const notice = addAttempt({
    ticket: { ...ticket, orderNo: order.orderNo },
    payment,
    method,
    problem,
    state: 'overpaid',
  });
  saveAttempt(notice).catch(console.error);
  return true;
}

export function announce(recorded: Recorded, order: Order): void {
  const { ticket, payment, fullyPaid, balanceDue } = recorded;
  const share = ticket.meta.share ? ` for ${ticket.meta.share}` : '';
  const isOnCredit = order.creditedAt !== null;
  const rest = isOnCredit ? `is on pay later for ${order.customerName}` : 'is still to collect';
  const open =
    balanceDue > BALANCE_TOLERANCE
      ? `${money(balanceDue)} ${rest}.`
      : 'Finish the sale to give back what was paid too much.';
  toast.success(
    `${METHOD_NAMES[payment.method]} payment of ${money(payment.amount)} recorded on ${order.orderNo}${share}.`,
    fullyPaid ? 'The bill is paid in full.' : open,
  );
}

export async function finishLate(recorded: Recorded): Promise<void> {
  const { ticket, payment, fullyPaid } = recorded;
  const order = await completePayLater(recorded);
  const isOnCredit = order.creditedAt !== null;
  const isSettled = fullyPaid || isOnCredit;

  if (!askToGiveBack(recorded, order)) announce(recorded, order);
  if (isSettled) void printAfterPayment(order, ticket.seat, fullyPaid ? payment.method : undefined);
  if (isOnCredit) emitCreditChanged();

  if (isSettled && isOnRegister(order)) {
    keepUnpaidLines(order);
    void (ticket.onPaid ?? closeCover)(order);
  } else if (isSettled) {
    reloadParked();
    // The cover stays open if it is on the register again, and is long closed for a collected debt.
    const isInUse = useCart.getState().tableSessionId === order.tableSessionId;
    if (!isInUse && !ticket.meta.collectedLater) await closeCover(order);
  } else if (isOnRegister(order)) {
    attach(order);
  } else if (order.status === 'tendering' && !order.tableSessionId) {
    // A part-paid order that is on no register and no table would be hard to find.
    await holdOrder(order.id).catch(showParkError);
  }
}
