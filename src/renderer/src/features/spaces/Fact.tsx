// A labelled value in the floor plan's detail pane.
import type { ReactNode } from 'react';
import { cx } from '../../ui';

export function Fact(props: { label: string; value: ReactNode; isHighlighted?: boolean }) {
  return (
    <div className="min-w-0">
      <dt className="caption tracking-wide whitespace-nowrap text-muted">{props.label}</dt>
      <dd
        className={cx(
          'leading-6 wrap-anywhere',
          props.isHighlighted ? 'text-lg font-bold text-brand-ink' : 'font-semibold text-ink',
        )}
      >
        {props.value}
      </dd>
    </div>
  );
}
