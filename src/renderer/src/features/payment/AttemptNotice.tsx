// Asks the cashier about a payment that can't be finished without an answer.
import type { ReactNode } from 'react';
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

const subjectOf = ({ method, payment, ticket: { payable, orderNo } }: Attempt): string =>
  `${METHOD_NAMES[method]} payment of ${money(payment?.amount ?? payable)}${orderNo ? ` on ${orderNo}` : ''}`;

/** Renders nothing unless the attempt is waiting for the cashier. */
export function AttemptNotice(props: AttemptNoticeProps) {
  const { state, isMaybeRecorded } = props.attempt;
  if (state === 'unconfirmed') return <Unconfirmed {...props} />;
  if (state === 'overpaid') return <Overpaid {...props} />;
  if (state !== 'unrecorded') return null;
  return isMaybeRecorded ? <MaybeRecorded {...props} /> : <Unrecorded {...props} />;
}

function Unconfirmed({ attempt, onDropped }: AttemptNoticeProps) {
  const { id, method, ticket, gatewayId, captureId, problem } = attempt;
  // PayPal takes approved money only when the till captures it.
  const mayBePaid = method !== 'paypal' || captureId !== undefined;
  function confirmPaid() {
    const paypal = method === 'paypal' && { providerOrderId: gatewayId, reference: captureId };
    const meta = { confirmedByHand: true };
    void recordAttempt(id, { method, amount: ticket.payable, meta, ...paypal });
  }
  return (
    <Notice
      tone="warn"
      title={`${subjectOf(attempt)}: it may have gone through`}
      className="text-left"
    >
      <p>
        {problem}{' '}
        {mayBePaid
          ? `Look at ${gatewayId ? 'the customer’s phone' : 'the terminal’s screen or slip'} before charging again.`
          : 'If the customer approved it, “Check again” takes the money.'}
      </p>
      <Buttons>
        {gatewayId && (
          <Button variant="primary" icon="refresh" onClick={() => checkAttempt(attempt, true)}>
            Check again
          </Button>
        )}
        {mayBePaid && (
          <Button icon="check" onClick={confirmPaid}>
            It was paid
          </Button>
        )}
        <Button icon="x" onClick={() => ruleOut(id, onDropped)}>
          Nothing was charged
        </Button>
      </Buttons>
    </Notice>
  );
}

function Unrecorded({ attempt, onDropped }: AttemptNoticeProps) {
  const { id, problem } = attempt;
  return (
    <Notice
      tone="danger"
      title={`${subjectOf(attempt)}: taken, but not recorded yet`}
      className="text-left"
    >
      <p>{problem}</p>
      <p className="font-semibold">Do not charge the customer again.</p>
      <Buttons>
        <Button variant="primary" icon="refresh" onClick={() => recordAttempt(id)}>
          Record again
        </Button>
        <Button onClick={async () => (await giveBack(id)) && onDropped?.()}>Discard…</Button>
      </Buttons>
    </Notice>
  );
}

function MaybeRecorded({ attempt, onDropped }: AttemptNoticeProps) {
  const { id, problem } = attempt;
  return (
    <Notice
      tone="warn"
      title={`${subjectOf(attempt)}: is it already on the bill?`}
      className="text-left"
    >
      <p>{problem} Compare it with the customer’s phone.</p>
      <Buttons>
        <Button icon="check" onClick={() => ruleOut(id, onDropped)}>
          The same payment
        </Button>
        <Button onClick={() => recordAttempt(id)}>Another payment</Button>
      </Buttons>
    </Notice>
  );
}

function Overpaid({ attempt }: AttemptNoticeProps) {
  return (
    <Notice
      tone="warn"
      title={`Give back ${attempt.problem}`}
      className="text-left"
      action={<Button onClick={() => dropAttempt(attempt.id)}>It was given back</Button>}
    >
      {subjectOf(attempt)} was recorded, and the bill came to less.
    </Notice>
  );
}

const Buttons = ({ children }: { children: ReactNode }) => (
  <div className="mt-3 flex flex-wrap gap-2">{children}</div>
);

function ruleOut(id: string, onDropped?: () => void): void {
  dropAttempt(id);
  onDropped?.();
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
