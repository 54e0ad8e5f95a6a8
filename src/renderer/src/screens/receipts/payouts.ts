// PayPal refunds that were paid out but are not recorded on their receipt yet. They are kept in
// local storage, so that closing the dialog or restarting the till doesn't forget the money.
import type { Order } from '@shared/routes/orders';
import { isRecord, parseJson } from '@shared/values';

const keyOf = ({ id }: Order) => `pelluvo.payout.${id}`;

const recordedCount = ({ payments }: Order): number =>
  payments.filter(({ method, amount }) => method === 'paypal' && amount < 0).length;

export function rememberPayout(order: Order, amount: number): void {
  try {
    localStorage.setItem(keyOf(order), JSON.stringify({ amount, recorded: recordedCount(order) }));
  } catch (error) {
    // A full disk must not stop the refund from being recorded.
    console.error(error);
  }
}

export const forgetPayout = (order: Order): void => localStorage.removeItem(keyOf(order));

/** Null also when the receipt has gained a PayPal refund since, as after a lost response. */
export function getUnrecordedPayout(order: Order): number | null {
  const stored = parseJson(localStorage.getItem(keyOf(order)));
  const isUnrecorded = isRecord(stored) && stored.recorded === recordedCount(order);
  return isUnrecorded ? Number(stored.amount) : null;
}
