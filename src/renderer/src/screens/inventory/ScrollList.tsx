// A framed list that scrolls within a maximum height.
import type { ReactNode } from 'react';
import { cx } from '../../ui';

interface ScrollListProps {
  label: string;
  /** Sets the maximum height. */
  className: string;
  children: ReactNode;
}

export function ScrollList({ label, className, children }: ScrollListProps) {
  return (
    <ul
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll it.
      tabIndex={0}
      className={cx(
        'divide-y divide-line overflow-y-auto rounded-field border border-line bg-surface outline-brand focus-visible:outline-2',
        className,
      )}
    >
      {children}
    </ul>
  );
}
