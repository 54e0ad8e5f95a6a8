// One look for data that is loading, empty or failed.
import { createContext, type ReactNode } from 'react';
import { Button, Spinner } from './Button';
import { cx } from './cx';
import { EmptyState, Skeleton } from './display';
import { Notice } from './Notice';

/** The part of `useLoad`'s result that is needed to display it. */
export interface LoadState<Data> {
  /** Undefined until the first successful load. */
  data: Data | undefined;
  /** The message of the last load, if it failed. */
  error: string | null;
  /** True during the first load, after the deps change and during `reload`; not while polling. */
  loading: boolean;
  /** Whether `data` was loaded for the current deps. */
  isCurrent: boolean;
  reload: () => unknown;
}

export interface LoadedProps<Data> {
  load: LoadState<Data>;
  /** Shown instead of the children when the data is empty; usually an `EmptyState`. */
  empty?: ReactNode;
  /** By default an empty array, or a record whose `items` is one. */
  isEmpty?: (data: Data) => boolean;
  /** Shown until the first response. */
  placeholder?: ReactNode;
  children: (data: Data) => ReactNode;
}

/** Tells a table inside `Loaded` whether its rows belong to the current search and filters. */
export const IsCurrentContext = createContext(true);

function hasNoItems(data: unknown): boolean {
  const list = data instanceof Object && 'items' in data ? data.items : data;
  return Array.isArray(list) && list.length === 0;
}

/** Adds no box of its own: the children are laid out by the parent's flex or grid. */
export function Loaded<Data>(props: LoadedProps<Data>) {
  const { load, empty, isEmpty = hasNoItems, placeholder = <SkeletonRows />, children } = props;
  const { data, error, loading, isCurrent, reload } = load;
  const retry = { loading, onRetry: reload };

  if (data === undefined) {
    if (error === null) return loading ? placeholder : null;
    return <LoadFailed error={error} {...retry} />;
  }
  return (
    <>
      {error !== null && (
        <Notice tone="danger" action={<RetryButton {...retry} />} className="col-span-full">
          {error}
        </Notice>
      )}
      <div aria-busy={loading} className={cx('contents', !isCurrent && 'stale')}>
        <IsCurrentContext value={isCurrent}>
          {empty && isEmpty(data) ? empty : children(data)}
        </IsCurrentContext>
      </div>
    </>
  );
}

interface RetryProps {
  loading?: boolean;
  onRetry: () => unknown;
}

function RetryButton({ loading, onRetry }: RetryProps) {
  return (
    <Button size="sm" icon="refresh" loading={loading} onClick={() => onRetry()}>
      Try again
    </Button>
  );
}

/** Stands in for data whose first load failed. */
export function LoadFailed(props: RetryProps & { error: string; title?: string }) {
  const { error, title = 'This could not be loaded.', ...retry } = props;
  return (
    <div role="alert" className="col-span-full">
      <EmptyState
        icon="warning"
        tone="danger"
        title={title}
        detail={error}
        action={<RetryButton {...retry} />}
      />
    </div>
  );
}

/** Appears after a short delay, so a fast response never flashes a placeholder. */
export function SkeletonRows({ count = 8, rowClassName = 'h-14' }) {
  return (
    <div role="status" aria-label="Loading" className="fade-in-late col-span-full grid gap-2">
      {[...Array(count).keys()].map((row) => (
        <Skeleton key={row} className={rowClassName} />
      ))}
    </div>
  );
}

/** A placeholder that says in words what is loading. */
export function LoadingNote({ children }: { children: ReactNode }) {
  return (
    <p
      aria-busy="true"
      className="fade-in-late flex items-center justify-center gap-2 py-8 text-muted"
    >
      <Spinner />
      {children}
    </p>
  );
}
