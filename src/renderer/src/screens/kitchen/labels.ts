// The words for a kitchen ticket's state and cooking time.
import { twoDigits } from '@shared/numbers';
import type { KitchenTicketState } from '@shared/routes/kitchen';

export const STATE_LABELS: Record<KitchenTicketState, string> = {
  queued: 'Queued',
  preparing: 'Preparing',
  ready: 'Ready to collect',
  served: 'Served',
  bill_requested: 'Waiting for counter',
  returned: 'Sent back by the kitchen',
};

/** Formats a duration as "1:35" or "1:02:05". */
export function clock(ms: number): string {
  const total = Math.max(0, Math.round(ms / 1000));
  const hours = Math.floor(total / 3600);
  const minutes = Math.floor(total / 60) % 60;
  const seconds = twoDigits(total % 60);
  return hours > 0 ? `${hours}:${twoDigits(minutes)}:${seconds}` : `${minutes}:${seconds}`;
}
