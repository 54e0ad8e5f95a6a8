// The cash stage: enter the amount received and see the change.

import { r2 } from '@shared/money';
import { useEffect, useRef } from 'react';
import { money } from '../../lib/format';
import { toast, useAction } from '../../state';
import { Button, cx, NumberPad, useScan } from '../../ui';
import { looksLikeBarcode, quickAmounts } from './cash';
import { Amount, BackButton, ChangePanel, Heading, Unrecorded } from './parts';

export interface CashStageProps {
  /** The amount due, including the tip. */
  payable: number;
  /** The amount received, as typed. */
  value: string;
  onChange: (value: string) => void;
  busy: boolean;
  /** `payable` may still change. Cash can be typed and tendered already: `onSettle` waits. */
  isLoading: boolean;
  /** Recording the cash failed. It can only be retried or given back. */
  unrecorded: boolean;
  onBack: () => void;
  onSettle: (received: number) => Promise<void>;
}

const warnScan = () =>
  toast.warn('That was a barcode, not an amount.', 'Scan the item once this is paid.');

export function CashStage(props: CashStageProps) {
  const { payable, value, onChange, isLoading, unrecorded, onBack } = props;
  const received = r2(Number(value));
  const settling = useAction(() => props.onSettle(received));
  const busy = settling.busy || (props.busy && !isLoading);
  const tender = useRef<HTMLButtonElement>(null);
  const change = isLoading ? 0 : r2(received - payable);
  const locked = busy || unrecorded;

  // The pad is disabled then, so Enter needs a focused button.
  const waiting = unrecorded && !busy;
  useEffect(() => {
    if (waiting) tender.current?.focus();
  }, [waiting]);

  useScan(warnScan, tender);

  function settle(text: string) {
    if (looksLikeBarcode(text, payable)) {
      onChange('');
      warnScan();
    } else if (received > 0 && !busy) void settling.run();
  }

  return (
    <div className="grid grid-cols-[minmax(0,1fr)_18.5rem] gap-7 max-sm:gap-3 narrow:grid-cols-1">
      <div className="flex min-w-0 flex-col">
        <Heading>Cash received</Heading>
        <output
          aria-label="Cash received"
          className={cx('mt-1', received > 0 ? 'text-ink' : 'text-muted')}
        >
          <Amount value={received} size={60} />
        </output>
        <p className="mt-1 text-base text-muted">
          Total due <span className="font-semibold text-ink">{money(payable)}</span>
        </p>
        <div className="mt-5 grid grid-cols-4 gap-2.5 max-sm:mt-3 max-sm:grid-cols-2 max-sm:gap-2">
          {quickAmounts(payable).map((amount) => (
            <Button
              key={amount}
              variant={amount === received ? 'soft' : 'ghost'}
              size="lg"
              disabled={locked}
              className="min-w-0 px-2! max-sm:h-11"
              onClick={() => onChange(amount.toFixed(2))}
            >
              <Amount value={amount} size={16} />
            </Button>
          ))}
        </div>
        <div className="mt-5 flex min-h-34 flex-1 flex-col justify-end max-sm:mt-3 max-sm:min-h-30 max-sm:*:py-1.5">
          {unrecorded ? (
            <Unrecorded amount={received} />
          ) : change > 0 ? (
            <ChangePanel label="Change to give" amount={change} />
          ) : (
            received > 0 &&
            change < 0 && (
              <p className="rounded-card bg-warn-soft px-5 py-4 text-base font-semibold text-balance text-warn">
                Short by {money(-change)} — this will be recorded as a partial payment.
              </p>
            )
          )}
        </div>
      </div>
      <div className="flex flex-col gap-4 max-sm:gap-3">
        <NumberPad
          className="flex-1 *:h-auto *:min-h-14 max-sm:gap-2 max-sm:*:min-h-11"
          value={value}
          disabled={locked}
          onChange={onChange}
          onSubmit={settle}
        />
        <div className="grid grid-cols-[auto_1fr] gap-2.5">
          <BackButton disabled={busy} onClick={onBack} />
          <Button
            ref={tender}
            variant="primary"
            size="lg"
            loading={busy}
            disabled={received <= 0}
            className="px-4!"
            onClick={() => settling.run()}
          >
            {unrecorded ? 'Record again' : 'Tender'}
          </Button>
        </div>
      </div>
    </div>
  );
}
