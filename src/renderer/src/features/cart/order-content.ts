// Detects whether another screen changed an order. The revision alone can't tell: every step in the
// kitchen raises it too.
import type { Order } from '@shared/routes/orders';

/** Everything that saving a ticket overwrites, as a comparable string. */
export const contentOf = (order: Order): string =>
  JSON.stringify([
    order.id,
    order.mode,
    order.tableSessionId,
    order.customerId,
    order.customerName,
    order.discount,
    order.note,
    order.items,
  ]);
