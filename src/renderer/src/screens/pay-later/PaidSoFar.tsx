// The payments already made on a pay-later bill, and its note.
import type { Order } from '@shared/routes/orders';
import { dateTime, money } from '../../lib/format';

/**
 * Lists the payments a bill has received so far, with the bill's note below them. paymentsOf keeps
 * only amounts above zero, so rows of 200, 0 and -50 leave one, both in this list and in counts
 * made from it.
 */
export const paymentsOf = ({ payments }: Order) => payments.filter(({ amount }) => amount > 0);

/**
 * The empty message depends on the filtered list, so a bill whose rows are all zero or negative
 * still reads “Nothing yet.”
 */
export function PaidSoFar({ bill }: { bill: Order }) {
  const payments = paymentsOf(bill);
  return (
    <section className="flex max-h-96 flex-col gap-2 rounded-field border border-line bg-raised p-3.5">
      <h3 className="caption text-muted">Paid so far</h3>
      {payments.length === 0 && <p className="text-muted">Nothing yet.</p>}
      <ul className="divide-y divide-line overflow-y-auto empty:hidden">
        {payments.map(({ id, method, amount, createdAt }) => (
          <li key={id} className="py-1.5">
            <p className="flex justify-between gap-2 font-semibold">
              <span>{method.toUpperCase()}</span>
              <span>{money(amount)}</span>
            </p>
            <p className="text-xs text-muted">{dateTime(createdAt)}</p>
          </li>
        ))}
      </ul>
      {bill.note && (
        <p className="text-sm whitespace-pre-line text-muted italic wrap-anywhere">“{bill.note}”</p>
      )}
    </section>
  );
}
