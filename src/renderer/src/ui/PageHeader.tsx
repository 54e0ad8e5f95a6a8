// A page's header and its scrolling body. `Page` combines the two.
import type { ReactNode } from 'react';
import { Breadcrumbs } from './Breadcrumbs';
import { cx } from './cx';
import { Dot } from './display';

export interface PageHeaderProps {
  title: ReactNode;
  subtitle?: ReactNode;
  /** A small line above the title. */
  eyebrow?: ReactNode;
  actions?: ReactNode;
  /** Shown below the title, e.g. tabs or filters. */
  children?: ReactNode;
  crumbs?: boolean;
  /** In a low, wide window, puts the title, the subtitle and the breadcrumbs on one line. */
  compact?: boolean;
}

export function PageHeader(props: PageHeaderProps) {
  const { title, subtitle, eyebrow, actions, children, crumbs = true, compact } = props;
  return (
    <header
      className={cx(
        'shrink-0 px-6 pt-5 pb-4 low:pt-3 low:pb-3 narrow:px-4 narrow:pt-4',
        compact && 'flex-row-reverse flex-wrap items-center justify-between lg:low:flex',
      )}
    >
      {crumbs && (
        <div className={cx('mb-4 low:mb-2 empty:hidden cramped:hidden', compact && 'lg:low:mb-0')}>
          <Breadcrumbs />
        </div>
      )}
      <div
        className={cx(
          'flex flex-wrap items-end justify-between gap-x-6 gap-y-3',
          compact && 'lg:low:contents',
        )}
      >
        <div
          className={cx(
            'min-w-0',
            compact && 'items-baseline gap-3 lg:low:flex lg:low:flex-1 lg:low:pr-4',
          )}
        >
          {eyebrow && (
            <p
              className={cx(
                'mb-1.5 low:mb-0.5 flex items-center gap-2 text-2xs font-bold tracking-[0.12em] text-brand-ink uppercase cramped:hidden',
                compact && 'lg:low:hidden',
              )}
            >
              <Dot pulse />
              {eyebrow}
            </p>
          )}
          <h1 className="shrink-0 text-2xl leading-tight font-bold tracking-tight text-balance text-ink">
            {title}
          </h1>
          {subtitle && (
            <p className="mt-1 min-w-0 low:mt-0 text-muted cramped:hidden">{subtitle}</p>
          )}
        </div>
        {actions && (
          <div
            className={cx(
              'flex flex-wrap items-center gap-2.5 narrow:w-full',
              compact && 'lg:low:mt-2 lg:low:w-full',
            )}
          >
            {actions}
          </div>
        )}
      </div>
      {children && <div className="mt-4 w-full low:mt-3">{children}</div>}
    </header>
  );
}

export function ScrollArea({ className, children }: { className?: string; children: ReactNode }) {
  return (
    <div
      className={cx(
        'min-h-0 flex-1 overflow-y-auto overscroll-contain px-6 pb-6 low:pb-4 narrow:px-4',
        className,
      )}
    >
      {children}
    </div>
  );
}
