// "Page 2 of 7" with its Previous and Next buttons.
import { num } from '../lib/format';
import { Button } from './Button';
import { cx } from './cx';

export interface PagerProps {
  /** Counted from 0. */
  page: number;
  pageSize: number;
  /** The number of rows on all pages together. */
  total: number;
  onChange: (page: number) => void;
  className?: string;
}

/** Renders nothing when everything fits on the first page. */
export function Pager({ page, pageSize, total, onChange, className }: PagerProps) {
  const pageCount = Math.max(1, Math.ceil(total / pageSize));
  if (pageCount === 1 && page === 0) return null;
  return (
    <nav aria-label="Paging" className={cx('flex shrink-0 items-center gap-2.5', className)}>
      <p aria-live="polite" className="flex-1 text-xs font-semibold text-muted">
        Page {num(page + 1)} of {num(pageCount)}
      </p>
      <Button
        size="sm"
        icon="chevronLeft"
        disabled={page === 0}
        onClick={() => onChange(Math.min(page, pageCount) - 1)}
      >
        Previous
      </Button>
      <Button
        size="sm"
        iconRight="chevronRight"
        disabled={page >= pageCount - 1}
        onClick={() => onChange(page + 1)}
      >
        Next
      </Button>
    </nav>
  );
}
