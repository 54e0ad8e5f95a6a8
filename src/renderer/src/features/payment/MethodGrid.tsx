// The tiles from which the cashier picks a payment method.
import { type ReactNode, useEffect, useRef } from 'react';
import { cx, Icon, PayPalMark, UpiLogo, VisaLogo } from '../../ui';
import type { Method } from './methods';
import { useUpiReadiness } from './upi/link';
import { useAutomaticUpi } from './upi/UpiStage';

const BRANDED: Partial<Record<Method['id'], ReactNode>> = {
  card: <VisaLogo height={16} />,
  upi: <UpiLogo height={19} />,
  paypal: <PayPalMark size={24} />,
};

export interface MethodGridProps {
  methods: readonly Method[];
  picked: Method['id'];
  open: boolean;
  onPick: (id: Method['id']) => void;
}

/** Undefined when UPI is confirmed by hand, which the tile's own hint describes. */
function useUpiHint(): string | undefined {
  const readiness = useUpiReadiness();
  if (useAutomaticUpi()) return 'Confirmed automatically';
  if (readiness.ok) return undefined;
  return readiness.reason === 'currency' ? 'Indian rupees only' : 'Set up in Settings';
}

export function MethodGrid({ methods, picked, open, onPick }: MethodGridProps) {
  const upiHint = useUpiHint();
  const chosen = useRef<HTMLButtonElement>(null);
  // Focus the current method once the bill has loaded, so that Enter picks it.
  useEffect(() => {
    if (open) chosen.current?.focus({ preventScroll: true });
  }, [open]);

  return (
    <div className="grid grid-cols-3 gap-2.5">
      {methods.map(({ id, label, hint, icon }) => (
        <button
          key={id}
          ref={id === picked ? chosen : undefined}
          type="button"
          aria-pressed={id === picked}
          disabled={!open}
          onClick={() => onPick(id)}
          className={cx(
            'control press flex min-w-0 flex-col items-start gap-2 rounded-card border p-3 text-left flat:gap-1 flat:py-2 disabled:opacity-100',
            id === picked
              ? 'border-brand bg-brand-soft'
              : 'border-line bg-surface hover:border-brand/50 hover:bg-raised',
          )}
        >
          <span
            aria-hidden="true"
            className={cx(
              'grid h-9 min-w-9 place-items-center rounded-field flat:h-7',
              !icon
                ? 'border border-line bg-paper px-2'
                : id === 'later'
                  ? 'bg-warn-soft text-warn'
                  : id === picked
                    ? 'bg-brand text-on-brand'
                    : 'bg-raised text-ink',
            )}
          >
            {icon ? <Icon name={icon} size={20} /> : BRANDED[id]}
          </span>
          <span>
            <span className="block text-base leading-tight font-bold text-ink">{label}</span>
            <span className="mt-0.5 block text-xs text-muted">
              {(id === 'upi' && upiHint) || hint}
            </span>
          </span>
        </button>
      ))}
    </div>
  );
}
