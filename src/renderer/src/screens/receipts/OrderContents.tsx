// An order's lines, totals, payments and note, as the drawer shows them.
import { methodWord, splitPayments } from '@shared/given-back';
import { shownTotals } from '@shared/orders';
import type { Order, OrderLine, Payment } from '@shared/routes/orders';
import type { ReactNode } from 'react';
import { money, num, relative } from '../../lib/format';
import { useApp } from '../../state';
import { AmountRow, Badge, cx, Icon, type IconName, PayPalMark, TitleCell } from '../../ui';
import { StatusBadge } from './status';

/**
 * Lays out one order from top to bottom: status and sync badges, lines with totals, payments, then
 * the note. Money taken and money given back share one list, since PaymentRow and the given-back
 * rows both end in MoneyRow, where the sign of the amount sets the colour. The figures under the
 * lines come from shownTotals and are not added up here.
 */
const METHOD_ICON: Record<string, IconName> = { cash: 'cash', upi: 'qr' };

const LIST = 'divide-y divide-line rounded-field border border-line *:px-3.5 *:py-2.5';

function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section aria-label={title}>
      <h3 className="mb-2 caption text-muted">{title}</h3>
      {children}
    </section>
  );
}

export function OrderContents({ order }: { order: Order }) {
  // Any sync state other than synced or failed is shown as queued. Given-back rows appear only
  // when there are payments, and they use the method as their key, so splitPayments must return at
  // most one entry per method. Their amounts are negated: 50 returned is passed on as -50 and
  // shown in red.
  const { syncState, items, payments, note } = order;
  return (
    <>
      <div className="flex gap-2">
        <StatusBadge status={order.status} />
        {syncState === 'synced' ? (
          <Badge icon="cloud">Synced to cloud</Badge>
        ) : (
          <Badge tone="warn" icon="cloudOff">
            {syncState === 'failed' ? 'Sync failed' : 'Queued for sync'}
          </Badge>
        )}
      </div>
      <Section title="Items">
        <ul className={cx(LIST, 'mb-2.5 empty:hidden')}>
          {items.map((line) => (
            <LineRow key={line.id} line={line} />
          ))}
        </ul>
        <Totals order={order} />
      </Section>
      <Section title="Tenders">
        {payments.length === 0 ? (
          <p className="text-muted">No payment has been taken against this ticket yet.</p>
        ) : (
          <ul className={LIST}>
            {payments.map((payment) => (
              <PaymentRow key={payment.id} payment={payment} />
            ))}
            {splitPayments(order).givenBack.map(({ method, amount }) => (
              <MoneyRow
                key={method}
                method={method}
                title="Given back"
                detail={`by ${methodWord(method)}`}
                amount={-amount}
              />
            ))}
          </ul>
        )}
      </Section>
      {note && (
        <Section title="Note">
          <p className="whitespace-pre-line wrap-anywhere">{note}</p>
        </Section>
      )}
    </>
  );
}

/**
 * A voided line stays in the list, struck through, so the drawer still shows that it was ordered.
 */
function LineRow({ line }: { line: OrderLine }) {
  // `voided` is a number, hence the comparison with 1. `seat` is compared with null, so a seat
  // numbered 0 would still be shown.
  const { qty, name, modifiers, notes, seat, lineTotal, voided } = line;
  return (
    <li className={cx('flex gap-2.5', voided === 1 && 'text-muted line-through')}>
      <span className="min-w-6 font-bold">{num(qty)}×</span>
      <div className="min-w-0 flex-1 wrap-anywhere *:not-first:text-xs *:not-first:text-muted">
        <p className="font-medium">{name}</p>
        {modifiers.length > 0 && <p>{modifiers.map(({ name }) => name).join(', ')}</p>}
        {notes && <p className="italic">“{notes}”</p>}
        {seat !== null && <p>Seat {seat}</p>}
      </div>
      <span className="font-semibold">{money(lineTotal)}</span>
    </li>
  );
}

function Totals({ order }: { order: Order }) {
  // Discount, service charge and tip are left out when zero, while subtotal, tax and total always
  // show. The discount arrives as a positive figure and is negated for display, so 20 reads as
  // minus 20.
  const { subtotal, discount, tax, serviceCharge, tip, total } = shownTotals(order);
  // An empty label falls back to “Tax” just as a missing one does, which `??` would not do.
  const taxLabel = useApp((app) => app.settings?.taxLabel) || 'Tax';
  return (
    <dl className="flex flex-col gap-1 rounded-field bg-raised px-3.5 py-3">
      <AmountRow label="Subtotal" value={money(subtotal)} />
      {discount > 0 && <AmountRow kind="credit" label="Discount" value={money(-discount)} />}
      <AmountRow label={taxLabel} value={money(tax)} />
      {serviceCharge > 0 && <AmountRow label="Service charge" value={money(serviceCharge)} />}
      {tip > 0 && <AmountRow label="Gratuity" value={money(tip)} />}
      <AmountRow kind="total" label="Total" value={money(total)} />
    </dl>
  );
}

function PaymentRow({ payment }: { payment: Payment }) {
  // The detail is the first of these that is not empty: the reference, the provider's order id,
  // then the time of payment. An empty reference is therefore skipped and leaves no blank line.
  const { method, amount, reference, providerOrderId, createdAt } = payment;
  return (
    <MoneyRow
      method={method}
      title={method.charAt(0).toUpperCase() + method.slice(1)}
      detail={reference || providerOrderId || relative(createdAt)}
      amount={amount}
    />
  );
}

interface MoneyRowProps {
  method: string;
  title: string;
  detail: string;
  /** Negative if the customer got it. */
  amount: number;
}

/**
 * PayPal has its own mark. A method without an entry in METHOD_ICON gets the card icon, so a new
 * method still renders before it is given one.
 */
function MoneyRow({ method, title, detail, amount }: MoneyRowProps) {
  return (
    <li className="flex items-center gap-3">
      {method === 'paypal' ? (
        <PayPalMark size={19} />
      ) : (
        <Icon name={METHOD_ICON[method] ?? 'card'} size={19} className="text-muted" />
      )}
      <div className="min-w-0 flex-1">
        <TitleCell title={title} detail={detail} />
      </div>
      <span className={cx('font-semibold', amount < 0 && 'text-danger')}>{money(amount)}</span>
    </li>
  );
}
