// The first stage of a payment: the amount due, the tip and the method.

import { r2 } from '@shared/money';
import { useEffect, useRef } from 'react';
import { money } from '../../lib/format';
import { useApp } from '../../state';
import { Button, cx, Icon, Spinner } from '../../ui';
import { dueOf, isShare, overpaidOf } from './bill';
import { extractEstimate } from './estimate';
import { METHODS, type Method } from './methods';
import { ChangePanel, Heading } from './parts';
import type { PaymentState, PaymentStore } from './payment';
import { Summary } from './Summary';
import { useNextScan } from './use-next-scan';

export interface ChooseStageProps {
  payment: PaymentStore;
  state: PaymentState;
  onClose: () => void;
}

export function ChooseStage({ payment, state, onClose }: ChooseStageProps) {
  const { busy, billReady, billError, options, picked } = state;
  const overpaid = overpaidOf(state);
  const stage = useRef<HTMLDivElement>(null);
  // A late scan adds to this ticket.
  useNextScan(stage, onClose);

  function pick(id: Method['id']) {
    payment.store.setState({ picked: id });
    if (id === 'estimate') void extractEstimate(payment);
    else payment.store.setState({ stage: id === 'later' ? 'credit' : 'cash' });
  }

  return (
    <div ref={stage} className="grid grid-cols-[minmax(0,1fr)_18.5rem] gap-7 narrow:grid-cols-1">
      <div className="flex min-w-0 flex-col gap-6">
        <section>
          <div className="mb-3 flex h-5 items-center gap-2.5">
            <Heading>{overpaid === null ? 'Tender method' : 'Nothing is left to pay'}</Heading>
            {!billReady && !billError && (
              // Only visible on a slow computer.
              <Spinner size={14} className="text-muted [animation:spin_1s_linear_infinite]" />
            )}
          </div>
          {billError ? (
            <BillError reason={billError} onRetry={payment.retry} />
          ) : overpaid !== null ? (
            <NothingOwed
              overpaid={overpaid}
              waiting={!billReady || busy}
              onFinish={payment.closePaid}
            />
          ) : (
            <MethodGrid
              methods={METHODS.filter(({ wholeOnly }) => !wholeOnly || !isShare(options))}
              picked={picked}
              open={billReady && !busy}
              onPick={pick}
            />
          )}
        </section>
        {overpaid === null && (
          <section>
            <div className="mb-3">
              <Heading note=" · shared with the team">Gratuity</Heading>
            </div>
            <Gratuity
              due={dueOf(state)}
              value={state.gratuity}
              disabled={busy}
              onChange={(gratuity) => payment.store.setState({ gratuity })}
            />
          </section>
        )}
      </div>
      <Summary state={state} />
    </div>
  );
}

interface MethodGridProps {
  methods: readonly Method[];
  picked: Method['id'];
  open: boolean;
  onPick: (id: Method['id']) => void;
}

function MethodGrid({ methods, picked, open, onPick }: MethodGridProps) {
  const chosen = useRef<HTMLButtonElement>(null);
  // Focus the current method once the bill has loaded, so that Enter picks it.
  useEffect(() => {
    if (open) chosen.current?.focus({ preventScroll: true });
  }, [open]);

  return (
    <div className="grid grid-cols-3 gap-3">
      {methods.map(({ id, label, hint, icon }) => (
        <button
          key={id}
          ref={id === picked ? chosen : undefined}
          type="button"
          aria-pressed={id === picked}
          disabled={!open}
          onClick={() => onPick(id)}
          className={cx(
            'control press flex flex-col items-start gap-5 rounded-tile border p-4 text-left disabled:opacity-100',
            id === picked
              ? 'border-brand bg-brand-soft'
              : 'border-line bg-surface hover:border-brand/50 hover:bg-raised',
          )}
        >
          <span
            className={cx(
              'grid size-12 place-items-center rounded-field',
              id === 'later'
                ? 'bg-warn-soft text-warn'
                : id === picked
                  ? 'bg-brand text-on-brand'
                  : 'bg-raised text-ink',
            )}
          >
            <Icon name={icon} size={24} />
          </span>
          <span>
            <span className="block text-base font-bold text-ink">{label}</span>
            <span className="mt-0.5 block min-h-8 text-xs text-muted">{hint}</span>
          </span>
        </button>
      ))}
    </div>
  );
}

function BillError({ reason, onRetry }: { reason: string; onRetry: () => void }) {
  return (
    <div className="flex min-h-36 flex-col items-start justify-center gap-3 rounded-tile bg-danger-soft px-5 py-4">
      <p className="text-base font-semibold text-balance text-danger">{reason}</p>
      <Button icon="refresh" onClick={onRetry}>
        Try again
      </Button>
    </div>
  );
}

interface NothingOwedProps {
  overpaid: number;
  waiting: boolean;
  onFinish: () => void;
}

/** Shown when removing items left a part-paid ticket with nothing to pay. */
function NothingOwed({ overpaid, waiting, onFinish }: NothingOwedProps) {
  const finish = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (!waiting) finish.current?.focus({ preventScroll: true });
  }, [waiting]);
  return (
    <div className="flex flex-col gap-4">
      {overpaid > 0 && <ChangePanel label="Give back to the customer" amount={overpaid} />}
      <Button ref={finish} block variant="primary" size="lg" disabled={waiting} onClick={onFinish}>
        Finish the sale
      </Button>
    </div>
  );
}

interface GratuityProps {
  due: number;
  value: number;
  disabled: boolean;
  onChange: (amount: number) => void;
}

const DEFAULT_TIP_PERCENTS = [15, 18, 20];

function Gratuity({ due, value, disabled, onChange }: GratuityProps) {
  const presets = useApp((app) => app.settings?.tipPresets) ?? DEFAULT_TIP_PERCENTS;
  return (
    <div className="grid grid-cols-4 gap-2.5">
      {[0, ...presets].map((percent) => {
        const amount = r2((due * percent) / 100);
        const active = Math.abs(value - amount) < 0.005;
        return (
          <button
            key={percent}
            type="button"
            aria-pressed={active}
            disabled={disabled}
            onClick={() => onChange(amount)}
            className={cx(
              'control press flex h-16 flex-col items-center justify-center rounded-card border',
              active
                ? 'border-brand bg-brand-soft text-brand-ink'
                : 'border-line bg-surface text-ink hover:bg-raised',
            )}
          >
            <span className="text-sm font-bold">{percent === 0 ? 'No tip' : `${percent}%`}</span>
            <span className={cx('text-xs', !active && 'text-muted')}>{money(amount)}</span>
          </button>
        );
      })}
    </div>
  );
}
