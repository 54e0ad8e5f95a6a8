// Groups inside a dialog, a card or a side pane: a titled box, and controls under one label.
import type { ReactNode } from 'react';
import { cx } from './cx';
import { Icon } from './Icon';
import type { IconName } from './icons';

export interface PanelProps {
  title?: ReactNode;
  icon?: IconName;
  /** A small line under the title. */
  note?: ReactNode;
  /** A badge or a small button at the right of the title. */
  aside?: ReactNode;
  /** Less padding, for a narrow pane. */
  dense?: boolean;
  className?: string;
  children: ReactNode;
}

export function Panel({ title, icon, note, aside, dense, className, children }: PanelProps) {
  return (
    <section
      className={cx(
        'flex flex-col rounded-card border border-line bg-raised',
        dense ? 'gap-3 p-3' : 'gap-3.5 p-4',
        className,
      )}
    >
      {title && (
        <header>
          <div className="flex min-h-5 items-center justify-between gap-3">
            <h3 className="flex items-center gap-2 font-semibold text-ink">
              {icon && <Icon name={icon} size={16} className="text-brand-ink" />}
              {title}
            </h3>
            {aside && <div className="flex h-5 items-center">{aside}</div>}
          </div>
          {note && <p className="mt-0.5 text-xs leading-snug text-muted">{note}</p>}
        </header>
      )}
      {children}
    </section>
  );
}

export interface ControlGroupProps {
  label: ReactNode;
  /** Lays the controls out; a wrapping row by default. */
  className?: string;
  children: ReactNode;
}

export function ControlGroup(props: ControlGroupProps) {
  const { label, className = 'flex flex-wrap gap-2', children } = props;
  return (
    <fieldset className="min-w-0">
      <legend className="mb-1.5 text-xs font-semibold text-muted">{label}</legend>
      <div className={className}>{children}</div>
    </fieldset>
  );
}
