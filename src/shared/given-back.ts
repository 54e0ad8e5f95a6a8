// What a closed bill gave back of its payments. This is derived from them and never stored: every
// reader of a negative payment would take it for a refund.
import { r2 } from './money';
import { sumOf } from './numbers';
import type { Order, Payment } from './routes/orders';

export interface GivenBack {
  method: string;
  amount: number;
}

type PaymentFigures = Pick<Payment, 'method' | 'amount' | 'status'>;

export type BillFigures = Pick<Order, 'status' | 'total' | 'creditedAt'> & {
  /** In the order in which they were taken. */
  payments: readonly PaymentFigures[];
};

/**
 * Splits what the payments exceed `kept` by: in cash as far as cash was taken, then by the other
 * methods, latest first. On a collected debt, a part of a card payment is left out: that is a tip
 * added on the pinpad. A whole one was taken twice, by two tills that were offline.
 */
function split(payments: readonly PaymentFigures[], kept: number, isDebt = false): GivenBack[] {
  const captured = payments.filter(({ status }) => status === 'captured');
  let left = r2(sumOf(captured, ({ amount }) => amount) - kept);
  if (left <= 0) return [];
  const isCash = ({ method }: PaymentFigures) => method === 'cash';
  const latestFirst = captured.toReversed();
  const rows = new Map<string, number>();
  for (const { method, amount } of [
    ...latestFirst.filter(isCash),
    ...latestFirst.filter((payment) => !isCash(payment)),
  ]) {
    const part = Math.min(left, amount);
    if (part <= 0) continue;
    left = r2(left - part);
    if (isDebt && method !== 'cash' && part < amount) continue;
    rows.set(method, r2((rows.get(method) ?? 0) + part));
  }
  return [...rows].map(([method, amount]) => ({ method, amount }));
}

/** What the bill would give back if it were closed now at its present total. */
export const overpaidBy = ({ payments, total, creditedAt }: BillFigures): GivenBack[] =>
  split(payments, total, creditedAt !== null);

/** What voiding the bill gives back: all that it took. */
export const returnedByVoid = ({ payments }: Pick<BillFigures, 'payments'>): GivenBack[] =>
  split(payments, 0);

/** What a closed bill gave back, change included. Empty for a bill that isn't closed. */
export function givenBackOf(bill: BillFigures): GivenBack[] {
  if (bill.status === 'void') return returnedByVoid(bill);
  return bill.status === 'paid' || bill.status === 'refunded' ? overpaidBy(bill) : [];
}

/** What the bill kept of its payments, by method. */
export function keptOf(bill: BillFigures): GivenBack[] {
  const kept = new Map<string, number>();
  const add = (method: string, amount: number) =>
    kept.set(method, r2((kept.get(method) ?? 0) + amount));
  for (const { status, method, amount } of bill.payments) {
    if (status === 'captured') add(method, amount);
  }
  for (const { method, amount } of givenBackOf(bill)) add(method, -amount);
  return [...kept].map(([method, amount]) => ({ method, amount })).filter((row) => row.amount > 0);
}

const METHOD_WORDS: Record<string, string> = {
  gift: 'gift card',
  member: 'member tab',
  upi: 'UPI',
  paypal: 'PayPal',
};

/** As in "by gift card". */
export const methodWord = (method: string): string => METHOD_WORDS[method] ?? method;

/** "195.50 by card", "40.00 by cash and 100.00 by card". */
export const describeGivenBack = (
  rows: readonly GivenBack[],
  money: (amount: number) => string,
): string =>
  rows.map(({ method, amount }) => `${money(amount)} by ${methodWord(method)}`).join(' and ');
