// The ticket's totals and the "Place Order" button.
import { shownTotals } from '@shared/orders';
import { useCart } from '../../../features/cart/cart';
import { money } from '../../../lib/format';
import { useApp } from '../../../state';
import { Button, cx, Icon } from '../../../ui';

interface TotalRowProps {
  label: string;
  value: string;
  highlight?: boolean;
}

function TotalRow({ label, value, highlight }: TotalRowProps) {
  return (
    <div
      className={cx(
        'flex justify-between gap-4 leading-6.5 low:leading-5.5',
        highlight ? 'font-semibold text-brand-ink' : 'text-muted flat:hidden',
      )}
    >
      <span>{label}</span>
      <span>{value}</span>
    </div>
  );
}

export interface TotalsProps {
  /** Shows only the total. */
  short: boolean;
  /** Where height is scarce, runs the breakdown on in small type. */
  dense?: boolean;
  /** Elsewhere "Place Order" is right below, and shows the total where height is scarce. */
  billing: boolean;
}

export function Totals({ short, dense, billing }: TotalsProps) {
  const totals = shownTotals(useCart((cart) => cart.totals));
  const paid = useCart((cart) => cart.paid);
  const taxLabel = useApp((app) => app.settings?.taxLabel) || 'Tax';
  return (
    <div>
      {!short && (
        <div className={cx(dense && 'totals-dense')}>
          <TotalRow label="Subtotal" value={money(totals.subtotal)} />
          {totals.discount > 0 && (
            <TotalRow label="Discount" value={money(-totals.discount)} highlight />
          )}
          <TotalRow label={taxLabel} value={money(totals.tax)} />
          {totals.serviceCharge > 0 && (
            <TotalRow label="Service charge" value={money(totals.serviceCharge)} />
          )}
          {totals.tip > 0 && <TotalRow label="Gratuity" value={money(totals.tip)} />}
        </div>
      )}
      <div
        className={cx(
          'flex items-baseline justify-between gap-4 pt-0.5 text-xl leading-8 font-bold text-ink low:leading-7',
          !billing && 'flat:hidden',
        )}
      >
        <span>Total</span>
        <span className="text-2xl">{money(totals.total)}</span>
      </div>
      {paid > 0 && <TotalRow label="Already paid" value={money(-paid)} highlight />}
    </div>
  );
}

export interface PlaceOrderProps {
  onClick: () => void;
  /** The compact variant, for the billing panel's top row. */
  small?: boolean;
}

export function PlaceOrder({ onClick, small }: PlaceOrderProps) {
  const empty = useCart(({ lines }) => lines.length === 0);
  const total = money(useCart(({ totals, paid }) => Math.max(0, totals.total - paid)));
  if (small) {
    return (
      <Button variant="primary" icon="cart" disabled={empty} onClick={onClick}>
        Place Order
      </Button>
    );
  }
  return (
    <button
      type="button"
      disabled={empty}
      aria-keyshortcuts="Control+Enter"
      title="Ctrl + Enter"
      onClick={onClick}
      className="control press flex h-15 w-full low:h-12 items-center gap-2.5 rounded-full bg-brand pr-2.5 pl-6 text-base font-bold text-on-brand shadow-brand hover:brightness-[1.06] disabled:shadow-none"
    >
      <Icon name="cart" size={20} />
      <span className="flex-1 text-left leading-tight">Place Order</span>
      <span
        className={cx(
          'flex h-10 items-center gap-2 rounded-full bg-on-brand low:h-8 px-4 text-brand',
          // Millions in large type would run out of the button.
          total.length < 15 ? 'flat:text-2xl' : 'flat:text-xl',
        )}
      >
        {total}
        <Icon name="arrowRight" size={18} className="flat:hidden" />
      </span>
    </button>
  );
}
