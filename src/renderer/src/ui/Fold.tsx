// A bordered section that opens and closes.
import type { ReactNode } from 'react';
import { cx } from './cx';
import { Icon } from './Icon';

/**
 * Builds on the browser's own `details` element, which does the toggling, so no state is kept
 * here. Without children it draws the same frame and heading as a plain box.
 */
interface FoldProps {
  summary: ReactNode;
  /** Whether it starts open. */
  open?: boolean;
  /** Without children there is nothing to open. */
  children?: ReactNode;
}

export function Fold({ summary, open, children }: FoldProps) {
  const frame = 'min-w-0 rounded-field border border-line';
  const head = 'flex min-h-12 items-center justify-between gap-3 px-3.5 py-2 text-sm wrap-anywhere';
  // Null, false and an empty string count as no children. An empty array doesn't, and gives a
  // section that opens onto nothing.
  if (!children) return <div className={cx(frame, head)}>{summary}</div>;
  return (
    <details open={open} className={cx(frame, 'group')}>
      <summary className={cx(head, 'control cursor-pointer rounded-field hover:bg-raised')}>
        {summary}
        <Icon name="chevronDown" size={16} className="text-muted group-open:rotate-180" />
      </summary>
      <div className="flex flex-col gap-3 border-t border-line p-3.5 text-sm">{children}</div>
    </details>
  );
}
