// Website orders. A till claims one before working on it and releases it afterwards.

import { send } from '../../lib/client';

export const isOnlineOrder = (id: string | null | undefined): id is string =>
  id?.startsWith('api-') ?? false;

/** Must succeed before this till takes payment for the order. */
export async function claimOnline(id: string): Promise<void> {
  await send('orders:claimOnline', { id }, false);
}

/** Not awaited: if the release fails, the order can still be resumed at this till. */
export function releaseOnline(id: string): void {
  send('orders:releaseOnline', { id }, false).catch(() => {});
}
