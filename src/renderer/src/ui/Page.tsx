// The frame of a page: its header, a row of filters, and the scrolling body.
import type { ReactNode } from 'react';
import { cx } from './cx';
import { ErrorBoundary, pageFallback } from './ErrorBoundary';
import { PageHeader, type PageHeaderProps, ScrollArea } from './PageHeader';

export interface PageProps extends Omit<PageHeaderProps, 'children'> {
  /** Search, filters or tabs. They wrap, and stay in view while the body scrolls. */
  toolbar?: ReactNode;
  /** When it changes, as between tabs, the body is mounted afresh and scrolled to the top. */
  bodyKey?: string;
  className?: string;
  /** Stacked in a column with even gaps. */
  children: ReactNode;
}

export function Page({ toolbar, bodyKey, className, children, ...header }: PageProps) {
  return (
    // On a phone the header would leave no room for the body, so the whole page scrolls.
    <div className="flex min-h-0 flex-1 flex-col narrow:block narrow:overflow-y-auto">
      <PageHeader {...header}>
        {toolbar && (
          <div data-toolbar className="flex flex-wrap items-center gap-2.5">
            {toolbar}
          </div>
        )}
      </PageHeader>
      <ScrollArea
        key={bodyKey}
        className={cx('fade-in flex flex-col gap-4 narrow:overflow-visible', className)}
      >
        <ErrorBoundary fallback={pageFallback}>{children}</ErrorBoundary>
      </ScrollArea>
    </div>
  );
}
