// Clears the sales of the days of practice, before the business opens.
import { sql, transaction } from '../../database/sql';

// In an order that the references allow: a kitchen ticket holds on to its bill.
const CLEARED = [
  'payments',
  'order_items',
  'kitchen_tickets',
  'orders',
  'table_sessions',
  'sync_outbox',
  'inventory_moves',
] as const;

/** Deletes every sale, cover and stock move. The catalogue, its stock figures, people and settings stay. */
export function resetTransactions(): void {
  transaction(() => {
    for (const table of CLEARED) sql(`DELETE FROM ${table}`).run();
    sql(`UPDATE tables SET status = 'available', merged_into = NULL`).run();
  });
}
