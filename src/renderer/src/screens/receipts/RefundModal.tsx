// The form for giving money back on a paid receipt.
import { describeGivenBack, splitPayments } from '@shared/given-back';
import { r2 } from '@shared/money';
import { isRestocked, refundableOf, refundedOf } from '@shared/refunds';
import type { Order } from '@shared/routes/orders';
import type { ReceiptReturns } from '@shared/routes/returns';
import { useId } from 'react';
import { dateTime, money } from '../../lib/format';
import { toast, useAction, useDraft, useLastValue } from '../../state';
import { Button, Form, FormButtons, Input, Modal, Notice, SwitchRow } from '../../ui';
import { getUnrecordedPayout } from './payouts';
import { getReturningPayment, refundReceipt, UnconfirmedRefund } from './refund';

/**
 * Shares of what is still unreturned, not of the original total: with 50 left, 25% proposes 12.50.
 */
const SHARES = [
  { label: '25%', share: 0.25 },
  { label: '50%', share: 0.5 },
  { label: 'Full amount', share: 1 },
];

/**
 * Both halves are needed, because money given back through returns is not deducted by refundableOf
 * and has to be subtracted separately.
 */
export interface Refundable {
  order: Order;
  returns: ReceiptReturns;
}

interface RefundModalProps {
  /** Null closes the modal. */
  receipt: Refundable | null;
  onClose: () => void;
  /** Called when the receipt turned out to have changed, and after a refund. */
  onDone: () => Promise<void>;
}

/**
 * The form stays mounted with the last receipt after `receipt` becomes null, and only its `open`
 * changes. The key gives another receipt a fresh form, so a typed amount or reason can't carry
 * over.
 */
export function RefundModal({ receipt, ...callbacks }: RefundModalProps) {
  const shown = useLastValue(receipt);
  return (
    shown && (
      <RefundForm key={shown.order.id} opened={shown} open={receipt !== null} {...callbacks} />
    )
  );
}

/** What neither a refund nor a return has given back yet. */
const unreturnedOf = ({ order, returns }: Refundable): number =>
  Math.max(0, r2(refundableOf(order) - returns.refund));

/**
 * Order and amount are set together, both on opening and when the stored receipt turns out to be
 * newer, so that the proposed amount fits the order on show. The reason and the restock choice are
 * left as they are.
 */
const initialValues = (receipt: Refundable) => ({
  order: receipt.order,
  amount: unreturnedOf(receipt).toFixed(2),
});

/**
 * The order of the cases matters: a refund that already restocked everything comes before single
 * items that went back through returns.
 */
function restockHint({ order, returns }: Refundable): string {
  if (isRestocked(order)) return 'An earlier refund already returned them.';
  return returns.restocked
    ? 'Some already went back under Stock › Returned items. This would return every item again.'
    : 'Every item goes back, so leave this off for damaged goods. Record single items under Stock › Returned items.';
}

/**
 * The order lives in the draft, because onOutdated can replace it while the form is open. The
 * returns stay as they were read on opening.
 */
function RefundForm(
  props: Omit<RefundModalProps, 'receipt'> & { opened: Refundable; open: boolean },
) {
  const { opened, open, onClose, onDone } = props;
  // `restock` is null until the user touches the switch. Until then it follows the amount.
  const { values, set, field } = useDraft(
    { ...initialValues(opened), reason: '', restock: null as boolean | null },
    { open },
  );
  const { order, reason } = values;
  const { returns } = opened;
  // An unrecorded payout fixes the amount: it overrides the typed one and disables the amount
  // fields, since a retry has to repeat the same sum.
  const payout = getUnrecordedPayout(order);
  // An empty or unreadable entry becomes 0, which submit turns away.
  const amount = payout?.amount ?? r2(Number(values.amount) || 0);
  const refunded = refundedOf(order);
  // The ceiling from the order alone. `unreturned` also deducts returns and is what the form
  // proposes: with 80 refundable and 20 given back through returns, it proposes 60.
  const remaining = refundableOf(order);
  const unreturned = unreturnedOf({ order, returns });
  // A part of the money rarely means all of the goods.
  const returnsAll = amount === remaining && !returns.restocked;
  // On a receipt of 80 with nothing given back, an amount of 80 turns the switch on and 40 turns
  // it off, until the user decides. An order that is already restocked is never restocked again,
  // whatever the draft says.
  const restock = !isRestocked(order) && (values.restock ?? returnsAll);
  // Worked out again for each amount, so the notice can change from PayPal to cash as the user
  // types a sum larger than any one payment has left.
  const payment = getReturningPayment(order, amount);
  const paidBy = describeGivenBack(splitPayments(order).kept, money);
  const formId = useId();

  const refund = useAction(
    () =>
      refundReceipt({
        order,
        amount,
        reason,
        restock,
        // Runs before refundReceipt throws, so the form already holds the stored order when the
        // failure is reported.
        onOutdated(stored) {
          set(initialValues({ order: stored, returns }));
          void onDone();
        },
      }).catch((error) => {
        // An unknown outcome becomes a warning and false, which keeps the form open for the retry.
        // Other errors go on to the action's failure handling.
        if (!(error instanceof UnconfirmedRefund)) throw error;
        toast.warn('PayPal has not confirmed the refund.', error.message || undefined);
        return false;
      }),
    {
      failure: 'Refund failed.',
      async onDone(isRefunded) {
        // False stands for a declined approval, a refusal by PayPal that the user gave up on, or
        // an unknown outcome. Nothing was recorded, so the form stays.
        if (!isRefunded) return;
        toast.success(`Refunded ${money(amount)} on ${order.orderNo}.`);
        onClose();
        await onDone();
      },
    },
  );

  // The upper limit is not checked here, and `noValidate` keeps the browser from enforcing the
  // input's `max`. refundReceipt checks it before it asks for approval.
  function submit() {
    if (amount <= 0) toast.error('Enter a refund amount.');
    else if (!reason.trim()) toast.error('A reason is required for every refund.');
    else void refund.run();
  }

  // The payout notices wait until the action is idle, because payOut stores an unconfirmed payout
  // before it calls PayPal. Without that condition an ordinary refund could show the warning while
  // it runs.
  return (
    <Modal
      open={open}
      onClose={onClose}
      size="sm"
      icon="refresh"
      tone="danger"
      title="Refund a receipt"
      subtitle={`${order.orderNo} · ${money(order.total)} originally taken`}
      footer={
        <FormButtons onCancel={onClose} form={formId} variant="danger" loading={refund.busy}>
          Refund {money(amount)}
        </FormButtons>
      }
    >
      <Form id={formId} noValidate className="flex flex-col gap-3" onSubmit={() => submit()}>
        {refunded > 0 && (
          <Notice tone="warn">
            {money(refunded)} has already been refunded. At most {money(remaining)} remains.
          </Notice>
        )}
        {returns.refund > 0 && (
          <Notice tone="warn">
            {money(returns.refund)} was already given back under Stock › Returned items. That leaves{' '}
            {money(unreturned)}.
          </Notice>
        )}
        {payout && !payout.isConfirmed && open && !refund.busy && (
          <Notice tone="danger" title={`PayPal may already have returned ${money(amount)}.`}>
            Do not hand the money back another way. Press Refund again to find out and record it. It
            will not be paid twice.
          </Notice>
        )}
        {payout?.isConfirmed && open && !refund.busy && (
          <Notice tone="danger" title={`PayPal has already returned ${money(amount)}.`}>
            Press Refund again to record it on the receipt. It will not be paid twice.
          </Notice>
        )}
        <fieldset disabled={payout !== null} className="flex flex-col gap-2">
          <Input
            label="Amount to refund"
            type="number"
            step={0.01}
            min={0}
            max={remaining}
            data-autofocus
            className="[&_input]:text-lg [&_input]:font-bold"
            onFocus={({ target }) => target.select()}
            {...field('amount')}
            value={payout?.amount.toFixed(2) ?? values.amount}
          />
          <div className="flex gap-2 *:flex-1">
            {SHARES.map(({ label, share }) => (
              <Button
                key={label}
                size="sm"
                onClick={() => set({ amount: r2(unreturned * share).toFixed(2) })}
              >
                {label}
              </Button>
            ))}
          </div>
        </fieldset>
        {!payout && paidBy && (
          <Notice icon={payment ? 'refresh' : 'cash'}>
            The bill was paid {paidBy}.{' '}
            <b>
              {payment
                ? `PayPal returns this refund to the payment of ${money(payment.amount)} from ${dateTime(payment.createdAt)}.`
                : 'Pay this refund in cash.'}
            </b>
          </Notice>
        )}
        <Input
          label="Reason"
          placeholder="Wrong item, quality complaint, duplicate charge…"
          autoComplete="off"
          data-scan="refuse"
          {...field('reason')}
        />
        <SwitchRow
          label="Return the items to stock"
          hint={restockHint({ order, returns })}
          disabled={isRestocked(order)}
          checked={restock}
          onChange={(restock) => set({ restock })}
        />
        <p className="text-xs leading-snug text-muted">
          Refunds require manager approval and are written to the audit log with your name against
          them.
        </p>
      </Form>
    </Modal>
  );
}
