// What the update banner and the updates card share: the updater's state and the restart rules.
import type { UpdateState } from '@shared/routes/sys';
import { api } from '../../lib/api';
import { type Load, useLoad } from '../../state';
import { useCart } from '../cart/cart';

export const STATUS_POLL_MS = 1000;

export const isWindows = (): boolean => window.api.platform === 'win32';

/** Follows the main process's updater, which only exists on Windows. */
export const useUpdateState = (): Load<UpdateState> =>
  useLoad(() => api.sys.updateStatus(), [], { enabled: isWindows(), pollMs: STATUS_POLL_MS });

/** A restart would lose a ticket that has not been saved. */
export const hasCartLines = (): boolean => useCart.getState().lines.length > 0;

let autoRestart = false;

/** While set, the banner installs a finished download without asking. */
export function setAutoRestart(value: boolean): void {
  autoRestart = value;
}

export function consumeAutoRestart(): boolean {
  const wasSet = autoRestart;
  autoRestart = false;
  return wasSet;
}
