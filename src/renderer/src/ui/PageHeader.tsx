// A page's header and its scrolling body. `Page` combines the two.
import type { ReactNode } from 'react';
import { Breadcrumbs } from './Breadcrumbs';
import { cx } from './cx';
import { Dot } from './display';

export interface PageHeaderProps {
  title: ReactNode;
  /** Null keeps its line free, for a count that hasn't been loaded. */
  subtitle?: ReactNode;
  /** A small line above the title. */
  eyebrow?: ReactNode;
  actions?: ReactNode;
  /** Shown below the title, e.g. tabs or filters. */
  children?: ReactNode;
  crumbs?: boolean;
}

/** In a low window it folds into two lines beside Back: trail and eyebrow, then title and subtitle. */
export function PageHeader(props: PageHeaderProps) {
  const { title, subtitle, eyebrow, actions, children, crumbs = true } = props;
  return (
    <header className="shrink-0 px-6 pt-5 pb-4 low:py-3 narrow:px-4 narrow:pt-4">
      <div className="flex flex-wrap items-end justify-between gap-x-6 gap-y-3 low:items-start">
        <div
          className={cx(
            'min-w-0 grid-cols-[auto_auto_1fr] items-center md:grow md:low:grid',
            crumbs ? 'md:low:basis-104' : 'md:low:basis-60',
          )}
        >
          {crumbs && <Breadcrumbs className="mb-4 low:mb-2 md:low:contents cramped:hidden" />}
          {eyebrow && (
            <p className="caption col-start-3 mb-1.5 flex items-center gap-2 text-brand-ink low:mb-0 cramped:hidden">
              <Dot pulse />
              {eyebrow}
            </p>
          )}
          <div className="col-span-2 col-start-2 flex-wrap items-baseline gap-x-3 md:low:flex">
            <h1 className="text-2xl leading-tight font-bold tracking-tight text-balance text-ink low:text-xl">
              {title}
            </h1>
            {(subtitle || subtitle === null) && (
              // A long subtitle wraps instead of pushing the actions onto a row of their own.
              <p className="mt-1 text-pretty text-muted not-low:min-h-lh low:mt-0 md:not-low:min-w-72 md:not-low:contain-inline-size cramped:hidden">
                {subtitle}
              </p>
            )}
          </div>
        </div>
        {actions && (
          <div className="flex flex-wrap items-center gap-2.5 md:ml-auto narrow:w-full">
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
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll a page without controls.
      tabIndex={0}
      className={cx(
        // Positioned, or labels for screen readers far down would make the window itself scroll.
        'relative min-h-0 flex-1 overflow-y-auto overscroll-contain px-6 pb-6 -outline-offset-2 outline-brand focus-visible:outline-2 low:pb-4 narrow:px-4',
        className,
      )}
    >
      {children}
    </div>
  );
}
