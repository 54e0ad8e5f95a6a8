// Takes all or part of a pay-later bill's balance, in cash, by card or by UPI.
import { BALANCE_TOLERANCE, r2 } from '@shared/money';
import { balanceOf } from '@shared/orders';
import type { Order } from '@shared/routes/orders';
import { useId } from 'react';
import {
  AttemptNotice,
  askToGiveBack,
  assertPayable,
  CardStage,
  looksLikeBarcode,
  orderTicket,
  type Recorded,
  takePayment,
  UpiQr,
  useAttempt,
  useRecorded,
  useUpiReadiness,
} from '../../features/payment';
import { api } from '../../lib/api';
import { money } from '../../lib/format';
import {
  toast,
  toastFailure,
  useAction,
  useDraft,
  useHoldAutoLock,
  useLastValue,
} from '../../state';
import {
  Button,
  Form,
  FormButtons,
  Input,
  Modal,
  Notice,
  Segmented,
  type SegmentedOption,
  Stat,
} from '../../ui';
import { PaidSoFar } from './PaidSoFar';

/**
 * Collects money against one bill. Cash and UPI go from submit straight to takePayment, while a
 * card first passes assertPayable and then turns the modal over to CardStage. The result does not
 * come back through submit: useRecorded delivers it, and its callback announces the payment,
 * prints the receipt and calls onDone. An attempt that useAttempt reports for the same bill
 * disables the form, so two payments cannot be started side by side from here.
 */
type Method = 'cash' | 'card' | 'upi';

const METHODS: SegmentedOption<Method>[] = [
  { value: 'cash', label: 'Cash', icon: 'cash' },
  { value: 'card', label: 'Card', icon: 'card' },
  { value: 'upi', label: 'UPI', icon: 'qr' },
];

interface CollectModalProps {
  /** Null closes the modal. */
  bill: Order | null;
  onClose: () => void;
  /** Called once a payment is recorded. */
  onDone: () => void;
}

/**
 * The bill last shown is kept after the prop turns null, so the modal still has content while
 * `open` is already false. The key remounts the form for a different bill, so an amount or method
 * drafted for one customer does not carry over to the next.
 */
export function CollectModal({ bill, ...callbacks }: CollectModalProps) {
  const shown = useLastValue(bill);
  return shown && <CollectForm key={shown.id} bill={shown} open={bill !== null} {...callbacks} />;
}

/**
 * Picks the message for a recorded payment. Cash above the balance is ordinary change, but for
 * card and UPI askToGiveBack gets the first say, and no toast follows when it returns true.
 */
function announce(recorded: Recorded): void {
  const { order, payment, fullyPaid, balanceDue, change } = recorded;
  // Another till has collected in the meantime, and this customer paid too much.
  if (payment.method !== 'cash' && askToGiveBack(recorded)) return;
  if (fullyPaid) {
    const hasChange = payment.method === 'cash' && change > 0;
    toast.success(
      `${order.customerName}'s bill is paid in full.`,
      hasChange ? `Give ${money(change)} change.` : undefined,
    );
  } else {
    // The recorded amount includes the tip, which pays nothing off the bill. With an amount of 110
    // and a tip of 10, the toast says 100 was collected.
    toast.success(
      `Collected ${money(payment.amount - (payment.tip ?? 0))}.`,
      `${money(balanceDue)} still owed on ${order.orderNo}.`,
    );
  }
}

/**
 * The barcode check comes first because it covers cash too, which has no upper limit here that
 * would stop a scanned number. Card and UPI may exceed the balance only by the rounding tolerance,
 * as change is given for cash alone. Empty text yields no error; isValid turns it down instead.
 */
function amountError(typed: string, method: Method, balance: number): string | null {
  if (looksLikeBarcode(typed, balance)) return 'That was a barcode, not an amount.';
  if (method === 'cash' || Number(typed) <= balance + BALANCE_TOLERANCE) return null;
  return `A ${method === 'upi' ? 'UPI' : 'card'} payment cannot be more than what is owed.`;
}

function CollectForm(props: CollectModalProps & { bill: Order; open: boolean }) {
  const { bill, open, onClose, onDone } = props;
  const balance = balanceOf(bill);
  // The amount starts as the whole balance, so settling in full needs no typing. `charged` stays
  // null until a card charge is confirmed, and going back from the card stage sets it to null
  // again.
  const { values, set, field } = useDraft(
    {
      amount: balance.toFixed(2),
      method: 'cash' as Method,
      reference: '',
      /** What is being charged to a card. */
      charged: null as ReturnType<typeof orderTicket> | null,
    },
    { open },
  );
  const { method } = values;
  const hasUpi = useUpiReadiness().ok;
  const formId = useId();
  useHoldAutoLock(open);

  // Empty or non-numeric text becomes 0, which isValid rejects.
  const value = r2(Number(values.amount) || 0);
  // Positive is change to give, negative is what stays owed. On a balance of 500, typing 600 gives
  // 100 and typing 200 gives -300, which the notice below shows as 300.
  const excess = r2(value - balance);
  const error = amountError(values.amount, method, balance);
  const isValid = value > 0 && error === null;
  // A shortfall within the tolerance still counts as paying the bill off, so a rounding remainder
  // does not bring up the warning that the bill stays open.
  const clears = excess >= -BALANCE_TOLERANCE;

  // Until an earlier attempt is recorded or ruled out, no more money is taken for this bill.
  const attempt = useAttempt(bill.id);
  const isRecording = attempt?.state === 'recording';
  // The order matters: the ticket of a running attempt wins, then the one confirmed for the card,
  // and only then one built from the field. Otherwise a later edit of the amount could change the
  // ticket that CardStage is working on.
  const ticket =
    attempt?.ticket ?? values.charged ?? orderTicket(bill, value, { collectedLater: true });
  // Either source shows the card stage, so a bill with a card attempt already charging opens there
  // and not on the form. The modal cannot be dismissed meanwhile.
  const isCharging = values.charged !== null || attempt?.state === 'charging';

  // The id is withheld while the modal is closed. Printing is not awaited and its failure only
  // raises a toast, because the payment is already recorded and onDone must run either way.
  useRecorded(open ? bill.id : undefined, (recorded) => {
    announce(recorded);
    api.print.receipt(bill.id).catch(toastFailure);
    onDone();
  });

  // A connected card machine charges the amount as soon as it is shown. So it is the one that was
  // confirmed, even if the field was edited during the check.
  const charge = useAction(assertPayable, {
    failure: 'Could not charge the card.',
    opens: true,
    onDone: (_, charged) => set({ charged }),
  });

  function submit() {
    // The conditions are tested here as well as on the button, so a submit that arrives during an
    // attempt or while the modal is closing takes no money.
    if (!isValid || attempt || !open) return;
    // A reference typed before switching from UPI to another method stays in the draft but is not
    // sent.
    const reference = method === 'upi' ? values.reference.trim() : null;
    // A card takes nothing yet; this only starts the check that leads to the card stage. Cash is
    // passed on as typed, including any excess, and the change to announce comes back with the
    // recorded payment.
    if (method === 'card') void charge.run(ticket);
    else void takePayment(ticket, { method, amount: value, reference });
  }

  const collectLabel = clears ? 'Collect and close the bill' : `Collect ${money(value)}`;
  return (
    <Modal
      open={open}
      onClose={onClose}
      dismissible={!isRecording && !isCharging}
      size={isCharging ? 'lg' : 'md'}
      icon={isCharging ? 'card' : 'cash'}
      title={isCharging ? 'Take payment' : `Collect from ${bill.customerName}`}
      subtitle={`Bill ${bill.orderNo} · ${money(balance)} owed`}
      footer={
        !isCharging && (
          <FormButtons
            onCancel={onClose}
            form={formId}
            disabled={!isValid || attempt !== undefined}
            loading={isRecording}
          >
            {method === 'card' ? `Charge ${money(value)} on the card machine` : collectLabel}
          </FormButtons>
        )
      }
    >
      {isCharging ? (
        <CardStage method="card" ticket={ticket} onBack={() => set({ charged: null })} />
      ) : (
        <Form
          id={formId}
          noValidate
          className="grid gap-x-5 gap-y-3 sm:grid-cols-[minmax(0,1fr)_15rem]"
          onSubmit={() => submit()}
        >
          <div className="col-span-full empty:hidden">
            {attempt && <AttemptNotice attempt={attempt} />}
          </div>
          <div className="col-span-full grid grid-cols-3 gap-2">
            <Stat inset label="Bill" value={money(bill.total)} />
            <Stat inset label="Paid" value={money(bill.paid)} tone="brand" />
            <Stat inset label="Owes" value={money(balance)} tone="warn" />
          </div>
          <fieldset disabled={attempt !== undefined} className="flex min-w-0 flex-col gap-3">
            <Input
              label="Amount paying now"
              type="number"
              min={0}
              step={0.01}
              data-autofocus
              className="[&_input]:h-12 [&_input]:text-xl [&_input]:font-bold"
              error={error}
              onFocus={({ target }) => target.select()}
              {...field('amount')}
            />
            <div className="flex gap-2 *:flex-1">
              <Button size="sm" onClick={() => set({ amount: balance.toFixed(2) })}>
                All of it
              </Button>
              <Button size="sm" onClick={() => set({ amount: r2(balance / 2).toFixed(2) })}>
                Half
              </Button>
            </div>
            <Segmented
              block
              aria-label="Payment method"
              options={METHODS.filter(({ value }) => hasUpi || value !== 'upi')}
              value={method}
              onChange={(method) => set({ method })}
            />
            {/* The reserved height keeps the buttons in place as these notes come and go. */}
            <div className="flex min-h-26 flex-col gap-2">
              {method === 'upi' && (
                <Input
                  label="UTR / reference (optional)"
                  maxLength={30}
                  autoComplete="off"
                  data-scan="refuse"
                  {...field('reference')}
                />
              )}
              {method === 'card' && (
                <p className="text-xs leading-snug text-muted">
                  The amount goes to the card machine next. It is recorded, and the bill printed,
                  only once it is approved.
                </p>
              )}
              {isValid && excess > 0 && (
                <Stat inset size="lg" tone="brand" label="Change to give" value={money(excess)} />
              )}
              {value > 0 && !clears && (
                <Notice tone="warn">
                  {money(-excess)} will still be owed after this. The bill stays open.
                </Notice>
              )}
            </div>
          </fieldset>
          {method === 'upi' && isValid && !attempt ? (
            <UpiQr amount={value} note={`Bill ${bill.orderNo}`} size={210} />
          ) : (
            <PaidSoFar bill={bill} />
          )}
        </Form>
      )}
    </Modal>
  );
}
