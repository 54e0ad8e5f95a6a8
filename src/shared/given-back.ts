// What a bill kept and gave back of its payments. This is derived from them and never stored: every
// reader of a negative payment would take it for a refund.
import { r2 } from './money';
import { clamp, sumOf } from './numbers';
import type { ApprovedAction } from './routes/auth';
import type { Order, Payment } from './routes/orders';

export interface MethodAmount {
  method: string;
  amount: number;
}

export type BillFigures = Pick<Order, 'status' | 'total'> & {
  /** In the order in which they were taken. */
  payments: readonly Pick<Payment, 'method' | 'amount' | 'status'>[];
};

/** Adds up the amounts of each method, and leaves out what comes to nothing. */
export function sumByMethod(rows: readonly MethodAmount[]): MethodAmount[] {
  const sums = new Map<string, number>();
  for (const { method, amount } of rows) sums.set(method, r2((sums.get(method) ?? 0) + amount));
  return [...sums].flatMap(([method, amount]) => (amount > 0 ? { method, amount } : []));
}

/**
 * Splits a bill's payments by method into what it kept and what it gave back, change included. Cash
 * goes back first, then the latest payment. An open bill gives nothing back; pass the status that it
 * would get to learn what closing or voiding it gives back.
 */
export function splitPayments({ status, total, payments }: BillFigures) {
  const captured = payments.filter((payment) => payment.status === 'captured').toReversed();
  const isCash = ({ method }: { method: string }) => method === 'cash';
  const cashFirst = [...captured.filter(isCash), ...captured.filter((row) => !isCash(row))];
  const isClosed = status === 'paid' || status === 'refunded' || status === 'void';
  const taken = sumOf(captured, ({ amount }) => amount);
  let left = isClosed ? r2(taken - (status === 'void' ? 0 : total)) : 0;
  const kept: MethodAmount[] = [];
  const givenBack: MethodAmount[] = [];
  for (const { method, amount } of cashFirst) {
    const part = clamp(left, 0, amount);
    left = r2(left - part);
    givenBack.push({ method, amount: part });
    kept.push({ method, amount: amount - part });
  }
  return { kept: sumByMethod(kept), givenBack: sumByMethod(givenBack) };
}

/** What the bill would give back if it were closed now at its present total. */
export const overpaidBy = (bill: Omit<BillFigures, 'status'>): MethodAmount[] =>
  splitPayments({ ...bill, status: 'paid' }).givenBack;

/**
 * The cash that the bill would give back if it were closed now. It could end up in the cashier's
 * pocket, so a manager approves it like a refund.
 */
export function cashToApprove(
  bill: Omit<BillFigures, 'status'> & { id: string },
): ApprovedAction | null {
  const cash = overpaidBy(bill).find(({ method }) => method === 'cash');
  return cash ? { orderId: bill.id, ...cash } : null;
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
  rows: readonly MethodAmount[],
  money: (amount: number) => string,
): string =>
  rows.map(({ method, amount }) => `${money(amount)} by ${methodWord(method)}`).join(' and ');
