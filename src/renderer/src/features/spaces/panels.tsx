// The boxes and facts of the floor plan's detail pane.
import type { ReactNode } from 'react';
import { cx } from '../../ui';

export const CAPTION = 'text-2xs font-bold tracking-[0.08em] uppercase';

export function Panel(props: {
  title: string;
  aside?: ReactNode;
  className?: string;
  children: ReactNode;
}) {
  return (
    <section
      className={cx(
        'flex flex-col gap-3 rounded-card border border-line bg-raised p-3',
        props.className,
      )}
    >
      <header className="flex h-5 items-center justify-between gap-3">
        <h3 className="font-semibold text-ink">{props.title}</h3>
        {props.aside}
      </header>
      {props.children}
    </section>
  );
}

export function Fact(props: { label: string; value: ReactNode; isHighlighted?: boolean }) {
  return (
    <div className="min-w-0">
      <dt className={cx(CAPTION, 'tracking-wide! whitespace-nowrap text-muted')}>{props.label}</dt>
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
