// The on-screen digit keyboard, for amounts, PINs and plain numbers.
import { type ReactNode, useRef } from 'react';
import { cx } from './cx';
import { Icon } from './Icon';
import { type PadOwner, usePadKeys } from './pad-keys';

/**
 * Draws a grid of three columns: these nine digits, then a bottom row of a variable key, 0 and
 * Backspace. It holds no value of its own. Each key but `extraKey` passes its name, such as "7" or
 * "Backspace", to the function from `usePadKeys`, which gets the pad's props and element.
 */
const KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9'];

const TONE = {
  default: 'border border-line bg-raised text-ink hover:border-brand/50',
  danger: 'bg-danger-soft text-danger hover:brightness-[0.97] dark:hover:brightness-125',
  brand: 'bg-brand text-on-brand hover:brightness-[1.06]',
};

interface PadKeyProps {
  /**
   * The accessible name, and also the text on the key unless `children` replaces it, as the
   * chevron does for Backspace.
   */
  label: string;
  onPress: () => void;
  disabled?: boolean;
  tone?: keyof typeof TONE;
  children?: ReactNode;
}

function PadKey({ label, onPress, disabled, tone = 'default', children }: PadKeyProps) {
  return (
    <button
      type="button"
      aria-label={label}
      disabled={disabled}
      onClick={onPress}
      className={cx(
        'control press press-deep grid h-14 min-w-0 place-items-center rounded-card text-xl font-bold',
        TONE[tone],
      )}
    >
      {children ?? label}
    </button>
  );
}

export interface NumberPadProps extends PadOwner {
  className?: string;
  /** Replaces the bottom left key. */
  extraKey?: { label: string; onPress: () => void };
}

/**
 * The bottom left key is the first that applies: `extraKey`, then the decimal point for the
 * `amount` variant, then Clear. An `amount` pad with an `extraKey` therefore shows no decimal
 * point.
 */
export function NumberPad(props: NumberPadProps) {
  const { variant = 'amount', disabled = false, className, extraKey } = props;
  const pad = useRef<HTMLDivElement>(null);
  const press = usePadKeys(props, pad);
  // Gives a key its shared props: `key('7')` yields the pad's `disabled` and a handler that calls
  // `press('7')`. Clear sends "Escape". The `extraKey` calls its own handler instead, so it is
  // given `disabled` separately.
  const key = (name: string) => ({ disabled, onPress: () => press(name) });

  return (
    <div
      ref={pad}
      className={cx(
        // No entrance animation: a quick tap would miss a key that is still moving.
        'grid grid-cols-3 gap-2.5',
        // The delay avoids flicker on a fast PIN check.
        disabled && 'opacity-50 transition-opacity delay-150',
        className,
      )}
    >
      {KEYS.map((digit) => (
        <PadKey key={digit} label={digit} {...key(digit)} />
      ))}
      {extraKey ? (
        <PadKey label={extraKey.label} disabled={disabled} onPress={extraKey.onPress}>
          <span className="truncate px-2 text-sm">{extraKey.label}</span>
        </PadKey>
      ) : variant === 'amount' ? (
        <PadKey label="Decimal point" {...key('.')}>
          .
        </PadKey>
      ) : (
        <PadKey label="Clear" tone="danger" {...key('Escape')}>
          <span className="text-sm">Clear</span>
        </PadKey>
      )}
      <PadKey label="0" {...key('0')} />
      <PadKey label="Backspace" tone="danger" {...key('Backspace')}>
        <Icon name="chevronLeft" size={22} strokeWidth={2.4} />
      </PadKey>
    </div>
  );
}
