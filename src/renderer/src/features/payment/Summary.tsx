// The breakdown of the amount due.

import { BALANCE_TOLERANCE } from '@shared/money';
import { shownTotals } from '@shared/orders';
import { money } from '../../lib/format';
import { useApp } from '../../state';
import { AmountRow } from '../../ui';
import { dueOf, payableOf } from './bill';
import { Amount, Heading } from './parts';
import type { PaymentState } from './state';

export function Summary({ state }: { state: PaymentState }) {
  const taxLabel = useApp((app) => app.settings?.taxLabel) || 'Tax';
  const { gratuity } = state;
  const bill = shownTotals(state.bill);
  const payable = payableOf(state);
  const tips = bill.tip + gratuity;
  /** Negative if the customer has paid more than the bill. */
  const otherShares = bill.total - bill.paid - dueOf(state);
  return (
    <section className="flex flex-col rounded-tile border border-line bg-raised p-5">
      <Heading>Amount due</Heading>
      <dl className="my-4 flex flex-col gap-2">
        <AmountRow label="Subtotal" value={money(bill.subtotal)} />
        {bill.discount > 0 && (
          <AmountRow label="Discount" value={money(-bill.discount)} kind="credit" />
        )}
        <AmountRow label={taxLabel} value={money(bill.tax)} />
        {bill.serviceCharge > 0 && (
          <AmountRow label="Service charge" value={money(bill.serviceCharge)} />
        )}
        {tips > 0 && <AmountRow label="Gratuity" value={money(tips)} />}
        {bill.paid > 0 && (
          <AmountRow label="Already paid" value={money(-bill.paid)} kind="credit" />
        )}
        {otherShares > BALANCE_TOLERANCE && (
          <AmountRow label="Other shares" value={money(-otherShares)} />
        )}
        {otherShares < -BALANCE_TOLERANCE && (
          <AmountRow label="Give back" value={money(-otherShares)} />
        )}
      </dl>
      <div className="mt-auto border-t border-line pt-4">
        <p className="text-base font-semibold text-ink">Total</p>
        <Amount value={payable} size={48} />
        <p className="mt-1 h-4 text-xs text-muted">
          {payable - dueOf(state) > 0.005 && `includes ${money(gratuity)} gratuity`}
        </p>
      </div>
    </section>
  );
}
