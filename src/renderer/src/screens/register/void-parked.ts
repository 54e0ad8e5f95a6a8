// "Clear all" on the parked bar. It keeps what must not be lost: money taken, a table's or room's
// bill, and website bookings.
import { profileFor } from '@shared/business';
import { isOnlineOrder } from '@shared/orders';
import type { Order } from '@shared/routes/orders';
import { plural } from '@shared/words';
import { inTurn } from '../../features/cart/turns';
import { attemptOn } from '../../features/payment';
import { api } from '../../lib/api';
import { confirm, toast, useApp } from '../../state';

export const isPartPaid = ({ paid }: Order): boolean => paid > 0;

/** What kind of ticket it is, if "Clear all" keeps it. */
function keptAs(order: Order): string | null {
  // A card that is still being charged could not be recorded on a voided ticket.
  if (isPartPaid(order) || attemptOn(order.id)) return 'part-paid ticket';
  if (isOnlineOrder(order.id)) return 'website booking';
  if (!order.tableSessionId) return null;
  const { space } = profileFor(useApp.getState().settings?.businessType);
  return `${space.one.toLowerCase()} bill`;
}

/** "2 part-paid tickets and 1 room bill stay parked." */
function keptNote(kinds: readonly string[]): string {
  const counts = [...new Set(kinds)].map((kind) =>
    plural(kinds.filter((other) => other === kind).length, kind),
  );
  return `${counts.join(' and ')} ${kinds.length === 1 ? 'stays' : 'stay'} parked.`;
}

export async function voidParked(tickets: readonly Order[]): Promise<void> {
  const kept = tickets.map(keptAs).filter((kind) => kind !== null);
  const unwanted = tickets.filter((ticket) => keptAs(ticket) === null);
  if (unwanted.length === 0) {
    toast.info('Nothing to void.', `${keptNote(kept)} Resume a ticket to settle it.`);
    return;
  }
  const voided = `${plural(unwanted.length, 'parked ticket')} will be voided. This is recorded in the audit log.`;
  const confirmed = await confirm({
    title: 'Void every parked ticket?',
    message: kept.length > 0 ? `${voided} ${keptNote(kept)}` : voided,
    confirmLabel: 'Void them all',
    tone: 'danger',
  });
  if (!confirmed) return;
  for (const { id } of unwanted) {
    // In turn, because it may be on its way to the register. One by one, or a sale would wait for all.
    await inTurn(async () => {
      // Another till may have resumed the ticket or taken money for it since the list was loaded.
      const order = await api.orders.get(id);
      if (order?.status !== 'held') return;
      const kind = keptAs(order);
      if (kind) kept.push(kind);
      else await api.orders.void(id, 'Bulk void of parked tickets');
    });
  }
  toast.info('Parked tickets voided.', kept.length > 0 ? keptNote(kept) : undefined);
}
