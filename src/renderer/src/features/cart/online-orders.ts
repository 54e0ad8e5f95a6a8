// Orders from the shop's website. One till at a time holds such an order: it claims it and lets it go.

import { api } from '../../lib/api';
import { send } from '../../lib/client';

export const isOnlineOrder = (id: string | null | undefined): id is string =>
  id?.startsWith('api-') ?? false;

/** Must succeed before this till takes money for the order. */
export async function claimOnline(id: string): Promise<void> {
  await send('orders:claimOnline', { id }, false);
}

/** Nobody waits for it: an order that stays claimed can be taken back at this till. */
export function releaseOnline(id: string): void {
  send('orders:releaseOnline', { id }, false).catch(() => {});
}

/** Puts the order back on the parked list, for any till to take up. */
export async function shelveOnline(id: string): Promise<void> {
  await api.orders.hold(id).catch(() => null);
  releaseOnline(id);
}
