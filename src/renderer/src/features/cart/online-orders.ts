// Website orders. A till claims one before working on it and releases it afterwards.
import { api } from '../../lib/api';

/** Must succeed before this till takes payment for the order. */
export async function claimOnline(id: string): Promise<void> {
  await api.orders.claimOnline(id);
}

/** Not awaited: if the release fails, the order can still be resumed at this till. */
export function releaseOnline(id: string): void {
  api.orders.releaseOnline(id).catch(() => {});
}
