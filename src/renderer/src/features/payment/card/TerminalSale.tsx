// Follows a sale on the card terminal, which starts as soon as this is shown.
import type { TerminalProgress } from '@shared/routes/terminal';
import { useEffect, useEffectEvent, useState } from 'react';
import { money } from '../../../lib/format';
import { usePush } from '../../../state';
import { AmountRow, Button, cx, Dot, Icon, Notice, Spinner } from '../../../ui';
import { AttemptNotice } from '../AttemptNotice';
import { Amount, BackButton, type StageProps } from '../parts';
import { needsCashier, useAttempt } from '../recorder/attempts';
import { isOnScreen } from '../recorder/recorder';
import { cancelSale, type SaleOutcome, startSale, useSaleOutcomes } from './card-sale';
import { isLive, useTerminalStatus } from './use-terminal-status';

type Progress = Pick<TerminalProgress, 'phase' | 'message'>;

const PHASES: readonly [Progress['phase'], string][] = [
  ['sending', 'Amount sent to the terminal'],
  ['present_card', 'Waiting for the card'],
  ['authorising', 'Authorising with the bank'],
  ['approved', 'Approved'],
];

const LOOKS = {
  running: { icon: 'card', style: 'bg-brand-soft text-brand-ink', title: null },
  approved: { icon: 'check', style: 'bg-brand-soft text-brand-ink', title: 'Approved' },
  // Must not look like a decline, or the cashier charges the card a second time.
  unconfirmed: { icon: 'warning', style: 'bg-warn-soft text-warn', title: 'Payment not confirmed' },
  failed: { icon: 'x', style: 'bg-danger-soft text-danger', title: 'Payment not completed' },
} as const;

export interface TerminalSaleProps extends StageProps {
  /** The simulator approves the payment, as in a shop that has only switched the card machine on. */
  isPractice: boolean;
  /** Called when the cashier chooses to enter the card by hand. */
  onManual: () => void;
}

export function TerminalSale({ ticket, isPractice, onBack, onManual }: TerminalSaleProps) {
  const attempt = useAttempt(ticket.orderId);
  const [progress, setProgress] = useState<Progress | null>(null);
  const [isVisited, setVisited] = useState(false);
  const last = useSaleOutcomes((outcomes) => outcomes[ticket.orderId]);
  // Until this visit's sale has started, the last outcome belongs to an earlier one.
  const outcome = isVisited ? last : undefined;
  usePush('terminal:progress', setProgress);

  function start() {
    setProgress({ phase: 'sending', message: 'Reaching the terminal…' });
    void startSale(ticket);
  }
  const arrive = useEffectEvent(() => {
    setVisited(true);
    // A dialog stays mounted while it fades out, and must not start a sale then.
    if (!attempt && isOnScreen(ticket.orderId)) start();
  });
  useEffect(() => arrive(), []);

  // An earlier UPI code can be paid meanwhile, which must not hide how this card ended.
  const sale = attempt?.method === 'card' ? attempt : undefined;
  const isRunning = sale?.state === 'charging';
  const isStuck = sale !== undefined && needsCashier(sale);
  const isApproved = outcome?.approved === true || sale?.payment !== undefined;
  const hasFailed = !isApproved && (outcome !== undefined || isStuck);
  const failure = sale?.state === 'unconfirmed' ? LOOKS.unconfirmed : LOOKS.failed;
  const isRehearsing = isPractice && !hasFailed;
  const look = isApproved ? LOOKS.approved : hasFailed ? failure : LOOKS.running;
  const running =
    progress?.phase === 'present_card' ? 'Tap, insert or swipe' : 'Sending to the terminal…';
  const line = isApproved ? 'The receipt is printing now.' : (outcome ?? progress)?.message;

  return (
    <div className="grid grid-cols-[minmax(0,1fr)_18.5rem] gap-7 narrow:grid-cols-1">
      <div className="flex min-h-88 min-w-0 flex-col items-center gap-4 text-center">
        <span
          className={cx(
            'grid size-16 shrink-0 place-items-center rounded-full',
            look.style,
            isRunning && 'motion-safe:animate-pulse',
          )}
        >
          <Icon name={look.icon} size={32} />
        </span>
        <div aria-live="polite">
          <h3 className="text-2xl font-bold text-ink">{look.title ?? running}</h3>
          {!isStuck && !isRehearsing && (
            <p className="mt-1 text-base text-balance wrap-anywhere text-muted">
              {line ?? 'Talking to the card machine…'}
            </p>
          )}
        </div>
        {isRehearsing && (
          <Notice tone="danger" title="Practice only: nobody is charged" className="text-left">
            To take cards, choose your machine in Settings → Card machine.
          </Notice>
        )}
        <Amount value={ticket.payable} size={56} />
        {attempt && <AttemptNotice attempt={attempt} onDropped={isApproved ? onBack : undefined} />}
        {hasFailed && !attempt && <Uncharged onManual={outcome?.unreachable && onManual} />}
        <div className="mt-auto flex flex-wrap justify-center gap-2.5 empty:hidden">
          {isRunning && (
            <Button variant="danger" size="lg" icon="x" onClick={cancelSale}>
              Cancel on terminal
            </Button>
          )}
          {hasFailed && !attempt && (
            <>
              <BackButton onClick={onBack}>Another method</BackButton>
              <Button variant="primary" size="lg" icon="refresh" onClick={start}>
                Retry the card
              </Button>
            </>
          )}
        </div>
      </div>
      <Steps
        phase={outcome?.unreachable ? undefined : progress?.phase}
        isRunning={isRunning}
        outcome={outcome}
      />
    </div>
  );
}

/** `onManual` is given when nothing was sent to the terminal. */
function Uncharged({ onManual }: { onManual: (() => void) | undefined }) {
  return (
    <Notice
      tone="muted"
      title="No receipt has been printed"
      className="text-left"
      action={
        onManual && (
          <Button size="sm" onClick={onManual}>
            Take it by hand
          </Button>
        )
      }
    >
      {onManual
        ? 'Nothing was sent to the terminal. Retry, or type the amount into it yourself.'
        : 'Nothing was charged and the ticket is still open. Retry on the terminal, or go back and take another payment method.'}
    </Notice>
  );
}

interface StepsProps {
  phase: Progress['phase'] | undefined;
  isRunning: boolean;
  outcome: SaleOutcome | undefined;
}

function Steps({ phase, isRunning, outcome }: StepsProps) {
  const status = useTerminalStatus();
  const active = outcome?.approved ? PHASES.length : PHASES.findIndex(([name]) => name === phase);
  return (
    <section className="flex min-w-0 flex-col gap-4 rounded-tile border border-line bg-raised p-5">
      <div>
        <h3 className="flex items-center gap-2 text-sm font-semibold text-ink">
          <Dot tone={isLive(status) ? 'brand' : 'danger'} pulse={isRunning} />
          Card terminal
        </h3>
        <p className="mt-0.5 truncate text-xs text-muted">
          {status?.target || 'Connecting to this till’s terminal'}
        </p>
      </div>
      <ol className="flex flex-col gap-3">
        {PHASES.map(([name, label], index) => (
          <li
            key={name}
            className={cx(
              'flex items-center gap-3 text-sm',
              index <= active ? 'font-semibold text-ink' : 'text-muted',
            )}
          >
            <span
              className={cx(
                'grid size-7 shrink-0 place-items-center rounded-full text-xs',
                index < active ? 'bg-brand text-on-brand' : 'border border-line bg-surface',
              )}
            >
              {index < active ? (
                <Icon name="check" size={14} strokeWidth={2.6} />
              ) : index === active && isRunning ? (
                <Spinner size={14} />
              ) : (
                index + 1
              )}
            </span>
            {label}
          </li>
        ))}
      </ol>
      {outcome?.approved && (
        <dl className="flex flex-col gap-2 border-t border-line pt-3 text-sm">
          {outcome.cardScheme && <AmountRow label="Card" value={outcome.cardScheme} />}
          {outcome.maskedPan && <AmountRow label="Number" value={outcome.maskedPan} />}
          {outcome.authCode && <AmountRow label="Auth" value={outcome.authCode} />}
          {Number(outcome.tip) > 0 && (
            <AmountRow label="Tip on pinpad" value={money(outcome.tip)} />
          )}
        </dl>
      )}
      <p className="mt-auto text-xs leading-relaxed text-muted">
        The amount is sent to the machine automatically. Pelluvo never sees the card number — only
        the approval.
      </p>
    </section>
  );
}
