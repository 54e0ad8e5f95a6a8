// Display-only components: badges, dots, empty states, placeholders.
import type { ReactNode } from 'react';
import { cx } from './cx';
import { Icon } from './Icon';
import type { IconName } from './icons';

const BADGE = {
  brand: 'bg-brand-soft text-brand-ink',
  success: 'bg-brand-soft text-brand-ink',
  warn: 'bg-warn-soft text-warn',
  danger: 'bg-danger-soft text-danger',
  info: 'bg-info-soft text-info',
  muted: 'border border-line bg-raised text-muted',
};

export type BadgeTone = keyof typeof BADGE;

export interface BadgeProps {
  tone?: BadgeTone;
  icon?: IconName;
  className?: string;
  title?: string;
  children: ReactNode;
}

export function Badge({ tone = 'brand', icon, className, title, children }: BadgeProps) {
  return (
    <span
      title={title}
      className={cx(
        'inline-flex h-5.5 w-fit shrink-0 items-center gap-1 rounded-full px-2.5 text-2xs font-semibold whitespace-nowrap',
        BADGE[tone],
        className,
      )}
    >
      {icon && <Icon name={icon} size={12} strokeWidth={2.2} />}
      {children}
    </span>
  );
}

const DOT = {
  brand: 'bg-brand',
  warn: 'bg-warn',
  danger: 'bg-danger',
  muted: 'bg-muted',
  info: 'bg-info',
};

export type DotTone = keyof typeof DOT;

export interface DotProps {
  tone?: DotTone;
  /** Adds a pulsing ring. */
  pulse?: boolean;
  className?: string;
}

export function Dot({ tone = 'brand', pulse, className }: DotProps) {
  return (
    <span aria-hidden="true" className={cx('relative inline-flex size-2 shrink-0', className)}>
      {pulse && (
        <span className={cx('pulse-ring absolute inset-0 rounded-full opacity-50', DOT[tone])} />
      )}
      <span className={cx('relative size-2 rounded-full', DOT[tone])} />
    </span>
  );
}

export interface EmptyStateProps {
  icon?: IconName;
  tone?: 'brand' | 'danger';
  title: ReactNode;
  detail?: ReactNode;
  /** A control below the text. */
  action?: ReactNode;
  className?: string;
}

export function EmptyState(props: EmptyStateProps) {
  const { icon = 'box', tone = 'brand', title, detail, action, className } = props;
  return (
    <div
      className={cx(
        'rise flex flex-col items-center justify-center px-6 py-12 text-center',
        className,
      )}
    >
      <span className={cx('mb-4 grid size-16 place-items-center rounded-full', BADGE[tone])}>
        <Icon name={icon} size={26} />
      </span>
      <p className="text-base font-semibold text-balance text-ink">{title}</p>
      {detail && (
        <p className="mt-1.5 max-w-sm text-sm leading-relaxed text-balance text-muted">{detail}</p>
      )}
      {action && <div className="mt-5">{action}</div>}
    </div>
  );
}

export function Skeleton({ className }: { className?: string }) {
  return <div aria-hidden="true" className={cx('skeleton rounded-field bg-ink/10', className)} />;
}
