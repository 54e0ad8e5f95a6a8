// Divides a bill into shares. They are proposals: the order's balance decides what is still due.
import { r2 } from '@shared/money';
import type { CartLine, Payment } from '@shared/routes/orders';
import type { Settings } from '@shared/routes/settings';
import { lineAmount } from '../../../features/cart/lines';

export interface Share {
  /** Stored with the payment, which is how a share is recognised as paid. */
  label: string;
  amount: number;
  seat?: number;
  /** How many lines the seat has. */
  lines?: number;
}

const sum = (amounts: readonly number[]): number => amounts.reduce((a, b) => a + b, 0);

export const capturedOf = (payments: readonly Payment[]): Payment[] =>
  payments.filter(({ status }) => status === 'captured');

export const paidOf = (payments: readonly Payment[]): number =>
  sum(capturedOf(payments).map(({ amount }) => amount));

/**
 * Each seat pays its own lines and an equal part of the shared ones, at the shop's tax rate, and
 * the part of the service charge that falls on them.
 */
export function seatShares(
  lines: readonly CartLine[],
  shop: Pick<Settings, 'taxRate' | 'taxInclusive'> | null,
  serviceCharge = 0,
): Share[] {
  const gross = sum(lines.map(lineAmount));
  const serviceRate = gross > 0 ? serviceCharge / gross : 0;
  const taxRate = (line: CartLine) =>
    (line.taxInclusive ?? shop?.taxInclusive) ? 0 : (shop?.taxRate ?? 0) / 100;
  const dueOn = (line: CartLine) => lineAmount(line) * (1 + taxRate(line) + serviceRate);
  const on = (seat: number | null) => lines.filter((line) => line.seat === seat);
  const seats = [...new Set(lines.flatMap(({ seat }) => seat ?? []))].sort((a, b) => a - b);
  const shared = sum(on(null).map(dueOn)) / seats.length;
  return seats.map((seat) => ({
    label: `Seat ${seat}`,
    amount: r2(sum(on(seat).map(dueOn)) + shared),
    seat,
    lines: on(seat).length,
  }));
}

/** A paid tip is part of the total, but the other guests don't share it. */
export function evenShares(total: number, payments: readonly Payment[], ways: number): Share[] {
  const amount = r2((total - sum(capturedOf(payments).map(({ tip }) => tip))) / ways);
  return Array.from({ length: ways }, (_, i) => ({ label: `Guest ${i + 1}`, amount }));
}
