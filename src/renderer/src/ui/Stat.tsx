// Figures with their labels: as tiles, or as label-and-value lines.
import type { ReactNode } from 'react';
import { cx } from './cx';
import { Skeleton } from './display';
import { Icon } from './Icon';
import type { IconName } from './icons';

const TONES = {
  plain: { value: 'text-ink', tile: 'bg-brand-soft text-brand-ink' },
  brand: { value: 'text-brand-ink', tile: 'bg-brand-soft text-brand-ink' },
  warn: { value: 'text-warn', tile: 'bg-warn-soft text-warn' },
  danger: { value: 'text-danger', tile: 'bg-danger-soft text-danger' },
  info: { value: 'text-info', tile: 'bg-info-soft text-info' },
};

const MAX_FONT_REM = { sm: 1.125, md: 1.5, lg: 2 };
/** The width of one bold digit, with a little to spare. */
const CHARACTER_EM = 0.62;

export type StatTone = keyof typeof TONES;

export interface StatProps {
  label: ReactNode;
  /** Already formatted, or null while loading. A long amount shrinks to fit instead of wrapping. */
  value: string | number | null;
  /** A small line under the value. */
  sub?: ReactNode;
  /** Spans the bottom of the tile, e.g. a progress bar. */
  footer?: ReactNode;
  tone?: StatTone;
  icon?: IconName;
  size?: keyof typeof MAX_FONT_REM;
  /** A flat tile, for use inside a card or dialog. */
  inset?: boolean;
  className?: string;
}

export function Stat(props: StatProps) {
  const { label, value, sub, footer, tone = 'plain', icon, inset, className } = props;
  const { size = inset ? 'sm' : 'md' } = props;
  const fittingSize = `${100 / (Math.max(1, String(value).length) * CHARACTER_EM)}cqw`;
  const maxSize = `${MAX_FONT_REM[size]}rem`;
  return (
    <div
      className={cx(
        'flex min-w-0 items-start gap-3 border border-line',
        footer !== undefined && 'flex-wrap content-between',
        inset ? 'rounded-field bg-raised px-3.5 py-3' : 'rounded-card bg-surface p-4 shadow-card',
        className,
      )}
    >
      <dl className="@container min-w-0 flex-1">
        <dt className="caption text-muted">{label}</dt>
        <dd
          style={{
            fontSize: `clamp(0.875rem, ${fittingSize}, ${maxSize})`,
            lineHeight: `calc(${maxSize} * 1.25)`,
          }}
          className={cx('mt-1 font-bold tracking-tight wrap-anywhere', TONES[tone].value)}
        >
          {value ?? <Skeleton className="h-[1lh] w-2/3" />}
        </dd>
        {sub && <dd className="mt-0.5 text-xs leading-snug text-balance text-muted">{sub}</dd>}
      </dl>
      {icon && (
        <span
          className={cx(
            'grid size-9 shrink-0 place-items-center rounded-field narrow:hidden',
            TONES[tone].tile,
          )}
        >
          <Icon name={icon} size={18} />
        </span>
      )}
      {footer && <div className="w-full">{footer}</div>}
    </div>
  );
}

/** Lays tiles out in equal columns, as many as fit. */
export function StatGrid({ className, children }: { className?: string; children: ReactNode }) {
  return (
    <div className={cx('grid grid-cols-[repeat(auto-fit,minmax(9.5rem,1fr))] gap-3', className)}>
      {children}
    </div>
  );
}

/** The box around a card's `StatRow`s. */
export function StatRows({ children }: { children: ReactNode }) {
  return <div className="rounded-field border border-line bg-raised px-3.5">{children}</div>;
}

/** A label at the left and its value at the right. Adjacent rows get a line between them. */
export function StatRow(props: { label: ReactNode; value: ReactNode; tone?: StatTone }) {
  const { label, value, tone = 'plain' } = props;
  return (
    <dl className="flex items-center justify-between gap-4 border-line py-2.5 [dl+&]:border-t">
      <dt className="shrink-0 text-muted">{label}</dt>
      <dd className={cx('min-w-0 text-right font-semibold wrap-anywhere', TONES[tone].value)}>
        {value}
      </dd>
    </dl>
  );
}

/** A small label above its value, without a box. Goes inside a `dl`. */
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
