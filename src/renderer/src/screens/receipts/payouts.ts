// PayPal refunds that were or may have been paid out, but are not on their receipt yet. They are
// kept in local storage, so that closing the dialog or a restart doesn't forget the money.
import type { Order } from '@shared/routes/orders';
import { isRecord, parseJson } from '@shared/values';
import { readLocal, writeLocal } from '../../lib/storage';

export interface Payout {
  amount: number;
  /** False until PayPal has answered. */
  isConfirmed: boolean;
}

const keyOf = ({ id }: Order) => `pelluvo.payout.${id}`;

const recordedCount = ({ payments }: Order): number =>
  payments.filter(({ method, amount }) => method === 'paypal' && amount < 0).length;

export function rememberPayout(order: Order, payout: Payout): void {
  writeLocal(keyOf(order), JSON.stringify({ ...payout, recorded: recordedCount(order) }));
}

export const forgetPayout = (order: Order): void => writeLocal(keyOf(order), null);

/** Null also when the receipt has gained a PayPal refund since, as after a lost response. */
export function getUnrecordedPayout(order: Order): Payout | null {
  const stored = parseJson(readLocal(keyOf(order)));
  const isUnrecorded = isRecord(stored) && stored.recorded === recordedCount(order);
  return isUnrecorded
    ? { amount: Number(stored.amount), isConfirmed: stored.isConfirmed !== false }
    : null;
}
