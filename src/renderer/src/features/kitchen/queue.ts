// The kitchen queue's poll. The board and the notices share each response, so a new card and its
// chime arrive together.
import type { KitchenTicket } from '@shared/routes/kitchen';
import { create } from 'zustand';
import { api } from '../../lib/api';
import { type Load, useLoad } from '../../state';

const POLL_MS = 5000;

const latest = create<{ tickets: readonly KitchenTicket[] }>(() => ({ tickets: [] }));

/** Calls the listener with every response from now on. Returns the unsubscribe function. */
export const onKitchenQueue = (listener: (tickets: readonly KitchenTicket[]) => void) =>
  latest.subscribe(({ tickets }) => listener(tickets));

async function loadQueue(): Promise<KitchenTicket[]> {
  const tickets = await api.kitchen.list();
  latest.setState({ tickets });
  return tickets;
}

export const useKitchenQueue = (enabled = true): Load<KitchenTicket[]> =>
  useLoad(loadQueue, [], { enabled, pollMs: POLL_MS });
