// Divides a bill into shares. They are proposals: the order's balance decides what is still due.
import { r2 } from '@shared/money';
import { sum } from '@shared/numbers';
import { capturedOf } from '@shared/orders';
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

export const paidOf = (payments: readonly Payment[]): number =>
  sum(capturedOf(payments).map(({ amount }) => amount));

/** Each seat pays its own lines and an equal part of the shared ones, at the shop's tax rate. */
export function seatShares(
  lines: readonly CartLine[],
  shop: Pick<Settings, 'taxRate' | 'taxInclusive'> | null,
): Share[] {
  const withTax = (line: CartLine) =>
    lineAmount(line) *
    ((line.taxInclusive ?? shop?.taxInclusive) ? 1 : 1 + (shop?.taxRate ?? 0) / 100);
  const on = (seat: number | null) => lines.filter((line) => line.seat === seat);
  const seats = [...new Set(lines.flatMap(({ seat }) => seat ?? []))].sort((a, b) => a - b);
  const shared = sum(on(null).map(withTax)) / seats.length;
  return seats.map((seat) => ({
    label: `Seat ${seat}`,
    amount: r2(sum(on(seat).map(withTax)) + shared),
    seat,
    lines: on(seat).length,
  }));
}

/** A paid tip is part of the total, but the other guests don't share it. */
export function evenShares(total: number, payments: readonly Payment[], ways: number): Share[] {
  const amount = r2((total - sum(capturedOf(payments).map(({ tip }) => tip))) / ways);
  return Array.from({ length: ways }, (_, i) => ({ label: `Guest ${i + 1}`, amount }));
}
