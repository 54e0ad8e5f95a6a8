// Asks the cashier about a payment that is unrecorded, or that may or may not have been taken.
import { money } from '../../lib/format';
import { Button, Notice } from '../../ui';
import { cancelSale } from './card/card-sale';
import { METHOD_NAMES } from './methods';
import { type Attempt, dropAttempt, needsCashier } from './recorder/attempts';
import { giveBack, recordAttempt } from './recorder/recorder';
import { checkAttempt } from './resume';

export interface AttemptNoticeProps {
  attempt: Attempt;
  /** Called when the cashier has ruled the payment out. */
  onDropped?: () => void;
}

/** Renders nothing unless the attempt is waiting for the cashier. */
export function AttemptNotice({ attempt, onDropped }: AttemptNoticeProps) {
  const { id, method, ticket, state, gatewayId, captureId, problem, isMaybeRecorded } = attempt;
  const amount = money(attempt.payment?.amount ?? ticket.payable);
  function ruleOut() {
    dropAttempt(id);
    onDropped?.();
  }
  const subject = `${METHOD_NAMES[method]} payment of ${amount}${ticket.orderNo ? ` on ${ticket.orderNo}` : ''}`;

  if (state === 'unrecorded' && isMaybeRecorded) {
    return (
      <Notice tone="warn" title={`${subject}: is it already on the bill?`} className="text-left">
        <p>{problem} Compare it with the customer’s phone.</p>
        <div className="mt-3 flex flex-wrap gap-2">
          <Button icon="check" onClick={ruleOut}>
            The same payment
          </Button>
          <Button onClick={() => recordAttempt(id)}>Another payment</Button>
        </div>
      </Notice>
    );
  }
  if (state === 'unrecorded') {
    return (
      <Notice tone="danger" title={`${subject}: taken, but not recorded yet`} className="text-left">
        <p>{problem}</p>
        <p className="font-semibold">Do not charge the customer again.</p>
        <div className="mt-3 flex flex-wrap gap-2">
          <Button variant="primary" icon="refresh" onClick={() => recordAttempt(id)}>
            Record again
          </Button>
          <Button onClick={async () => (await giveBack(id)) && onDropped?.()}>Discard…</Button>
        </div>
      </Notice>
    );
  }
  if (state === 'overpaid') {
    return (
      <Notice
        tone="warn"
        title={`Give back ${problem}`}
        className="text-left"
        action={<Button onClick={() => dropAttempt(id)}>It was given back</Button>}
      >
        {subject} was recorded, and the bill came to less.
      </Notice>
    );
  }
  if (state !== 'unconfirmed') return null;

  function confirmPaid() {
    const paypal = method === 'paypal' && { providerOrderId: gatewayId, reference: captureId };
    const meta = { confirmedByHand: true };
    void recordAttempt(id, { method, amount: ticket.payable, meta, ...paypal });
  }
  return (
    <Notice tone="warn" title={`${subject}: it may have gone through`} className="text-left">
      <p>
        {problem} Look at {gatewayId ? 'the customer’s phone' : 'the terminal’s screen or slip'}{' '}
        before charging again.
      </p>
      <div className="mt-3 flex flex-wrap gap-2">
        {gatewayId && (
          <Button variant="primary" icon="refresh" onClick={() => checkAttempt(attempt, true)}>
            Check again
          </Button>
        )}
        <Button icon="check" onClick={confirmPaid}>
          It was paid
        </Button>
        <Button icon="x" onClick={ruleOut}>
          Nothing was charged
        </Button>
      </div>
    </Notice>
  );
}

/** `AttemptNotice`, or a line that says the attempt is still running. */
export function AttemptStatus({ attempt }: { attempt: Attempt }) {
  const { method, ticket, state } = attempt;
  if (needsCashier(attempt)) return <AttemptNotice attempt={attempt} />;
  return (
    <Notice
      icon="card"
      title={`${METHOD_NAMES[method]} payment of ${money(ticket.payable)} is still running`}
      action={
        method === 'card' &&
        state === 'charging' && (
          <Button size="sm" onClick={cancelSale}>
            Cancel on terminal
          </Button>
        )
      }
    >
      It is recorded as soon as it is approved.
    </Notice>
  );
}
