// What the cards of the shop's online account share.
import type { ReactNode } from 'react';
import { api } from '../../../lib/api';
import { toastFailure } from '../../../state';
import { Icon, Notice } from '../../../ui';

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
