// "Clear all" on the parked bar. Part-paid tickets are kept, because voiding would lose the money.
import type { Order } from '@shared/routes/orders';
import { plural } from '@shared/words';
import { attemptOn } from '../../features/payment';
import { api } from '../../lib/api';
import { confirm, toast } from '../../state';

export const isPartPaid = ({ paid }: Order): boolean => paid > 0;

/** A card that is still being charged could not be recorded on a voided ticket. */
const mayHoldMoney = (order: Order): boolean => isPartPaid(order) || Boolean(attemptOn(order.id));

const keptNote = (count: number): string =>
  count === 1 ? '1 part-paid ticket stays parked.' : `${count} part-paid tickets stay parked.`;

export async function voidParked(tickets: readonly Order[]): Promise<void> {
  const unpaid = tickets.filter((ticket) => !mayHoldMoney(ticket));
  let kept = tickets.length - unpaid.length;
  if (unpaid.length === 0) {
    toast.info('Nothing to void.', `${keptNote(kept)} Resume a ticket to settle it.`);
    return;
  }
  const voided = `${plural(unpaid.length, 'parked ticket')} will be voided. This is recorded in the audit log.`;
  const confirmed = await confirm({
    title: 'Void every parked ticket?',
    message: kept > 0 ? `${voided} ${keptNote(kept)}` : voided,
    confirmLabel: 'Void them all',
    tone: 'danger',
  });
  if (!confirmed) return;
  for (const { id } of unpaid) {
    // Another till may have resumed the ticket or taken money for it since the list was loaded.
    const order = await api.orders.get(id);
    if (order?.status !== 'held') continue;
    if (mayHoldMoney(order)) kept++;
    else await api.orders.void(id, 'Bulk void of parked tickets');
  }
  toast.info('Parked tickets voided.', kept > 0 ? keptNote(kept) : undefined);
}
