// Titled cards for settings tabs and dashboards, the grid that holds them, and a row with a switch.
import { Children, type ReactNode, useId } from 'react';
import { Switch, type SwitchProps } from './choices';
import { cx } from './cx';
import { ErrorBoundary } from './ErrorBoundary';
import { Icon } from './Icon';
import type { IconName } from './icons';

export interface SettingsCardProps {
  title: ReactNode;
  description?: ReactNode;
  icon?: IconName;
  /** A badge or a small button at the right of the title. */
  aside?: ReactNode;
  /** The card's buttons, right-aligned at its bottom edge. */
  footer?: ReactNode;
  /** Keeps the footer in view, for a form that is taller than the window. */
  stickyFooter?: boolean;
  tone?: 'danger';
  /** Spans both columns of a `CardGrid`. */
  wide?: boolean;
  /** Less padding, for a working screen with many cards. */
  dense?: boolean;
  className?: string;
  /** Stacked in a column with even gaps. */
  children?: ReactNode;
}

export function SettingsCard(props: SettingsCardProps) {
  const { title, description, icon, aside, footer, tone, wide, dense, className, children } = props;
  const titleId = useId();
  const isDanger = tone === 'danger';
  return (
    <section
      aria-labelledby={titleId}
      className={cx(
        'flex min-w-0 flex-col rounded-card border bg-surface shadow-card',
        isDanger ? 'border-danger/35' : 'border-line',
        wide && 'col-span-full',
        // A field that takes the focus, or a result that is revealed, must clear the footer.
        props.stickyFooter && '[&>div_*]:scroll-mb-24',
        className,
      )}
    >
      <div className={cx('flex flex-1 flex-col', dense ? 'gap-3 p-4' : 'gap-4 p-5 narrow:p-4')}>
        <header className="flex flex-wrap items-center gap-x-3.5 gap-y-2">
          {icon && (
            <span
              className={cx(
                'grid size-10 shrink-0 place-items-center self-start rounded-field',
                isDanger ? 'bg-danger-soft text-danger' : 'bg-brand-soft text-brand-ink',
              )}
            >
              <Icon name={icon} size={19} />
            </span>
          )}
          <div className="min-w-0 flex-[1_1_11rem] wrap-anywhere">
            <h2
              id={titleId}
              className={cx('text-base leading-snug font-bold', isDanger && 'text-danger')}
            >
              {title}
            </h2>
            {description && <p className="text-sm leading-snug text-muted">{description}</p>}
          </div>
          {aside && <div className="flex flex-wrap items-center gap-2">{aside}</div>}
        </header>
        <ErrorBoundary>{children}</ErrorBoundary>
      </div>
      {footer && (
        <footer
          data-avoid-toasts
          className={cx(
            'flex flex-wrap items-center justify-end gap-2.5 rounded-b-[inherit] border-t border-line bg-raised px-5 py-3 narrow:px-4',
            // Three buttons shed their padding, then their icons, to stay on one line.
            '@container has-[>:nth-child(3)]:*:@max-xl:px-3 has-[>:nth-child(3)]:[&_.lucide]:@max-md:hidden',
            props.stickyFooter && 'sticky -bottom-6 low:-bottom-4 narrow:static',
          )}
        >
          {footer}
        </footer>
      )}
    </section>
  );
}

/** A part of a card, under a small heading. */
export function Subsection(props: { title: ReactNode; className?: string; children: ReactNode }) {
  return (
    <div className={cx('flex min-w-0 flex-col gap-2.5', props.className)}>
      <h3 className="flex items-center gap-2 caption text-muted">{props.title}</h3>
      {props.children}
    </div>
  );
}

/** Two columns on a wide window, one otherwise. A child that throws doesn't affect the others. */
export function CardGrid({ className, children }: { className?: string; children: ReactNode }) {
  return (
    <div className={cx('grid grid-cols-1 gap-4 lg:grid-cols-2', className)}>
      {Children.map(children, (card) => card && <ErrorBoundary>{card}</ErrorBoundary>)}
    </div>
  );
}

/** A labelled switch in a box of its own; the whole row toggles it. */
export function SwitchRow({ className, ...rest }: SwitchProps & { label: ReactNode }) {
  return (
    <Switch
      {...rest}
      className={cx('border border-line bg-raised px-3.5 py-3 hover:border-brand/40', className)}
    />
  );
}
