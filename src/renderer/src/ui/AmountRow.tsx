// One line of a breakdown of money, inside the caller's `dl`.
import type { ReactNode } from 'react';
import { cx } from './cx';

export interface AmountRowProps {
  label: ReactNode;
  value: ReactNode;
  /** A `credit` lowers what is owed; a `total` sums the rows above it. */
  kind?: 'credit' | 'total';
}

/** A long label wraps. The amount is never cut, because it would read as a different amount. */
export function AmountRow({ label, value, kind }: AmountRowProps) {
  return (
    <div
      className={cx(
        'flex items-baseline justify-between gap-4',
        kind === 'credit' && 'font-semibold text-brand-ink',
        kind === 'total' && 'mt-1 border-t border-line pt-2 font-bold',
      )}
    >
      <dt className={cx('min-w-0 wrap-anywhere', !kind && 'text-muted')}>{label}</dt>
      <dd className={cx('shrink-0', kind === 'total' ? 'text-lg' : 'font-semibold')}>{value}</dd>
    </div>
  );
}
