// What the cards of the shop's online account share.
import type { ReactNode } from 'react';
import { api } from '../../../lib/api';
import { toastFailure } from '../../../state';
import { cx, Icon, Notice } from '../../../ui';

/** Load options: a card that couldn't reach the server recovers by itself. */
export const RETRY = { retryMs: 10_000 };

export function ErrorLine({ message }: { message: string | null }) {
  return message && <Notice tone="danger">{message}</Notice>;
}

/** Opens in the system's browser. */
export function OutsideLink({ url, children }: { url: string; children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: an anchor would show the address bubble.
    <button
      type="button"
      role="link"
      onClick={() => api.sys.openExternal(url).catch(toastFailure)}
      className="control reach inline-flex w-fit items-center gap-1 rounded font-semibold text-brand-ink hover:underline"
    >
      {children}
      <Icon name="openOutside" size={13} />
    </button>
  );
}

interface FoldProps {
  summary: ReactNode;
  /** Whether it starts open. */
  open?: boolean;
  /** Without children there is nothing to open. */
  children?: ReactNode;
}

export function Fold({ summary, open, children }: FoldProps) {
  const frame = 'rounded-field border border-line';
  const head = 'flex min-h-12 items-center justify-between gap-3 px-3.5 py-2 text-sm wrap-anywhere';
  if (!children) return <div className={cx(frame, head)}>{summary}</div>;
  return (
    <details open={open} className={cx(frame, 'group')}>
      <summary className={cx(head, 'control cursor-pointer rounded-field hover:bg-raised')}>
        {summary}
        <Icon name="chevronDown" size={16} className="text-muted group-open:rotate-180" />
      </summary>
      <div className="flex flex-col gap-3 border-t border-line p-3.5 text-sm">{children}</div>
    </details>
  );
}
