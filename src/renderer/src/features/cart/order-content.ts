// Detects whether another screen changed an order, and whether the kitchen has to hear of a change. The
// revision alone can't tell: every step in the kitchen raises it too.
import { isStayCharge } from '@shared/kitchen';
import type { CartLine, Order } from '@shared/routes/orders';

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

/** Everything that the kitchen reads of these lines, as a comparable string. */
export const dishesOf = (lines: readonly CartLine[] | null): string =>
  JSON.stringify(
    lines
      ?.filter((line) => !isStayCharge(line))
      .map(({ lineId, name, qty, notes, modifiers }) => [lineId, name, qty, notes, modifiers]) ??
      [],
  );
