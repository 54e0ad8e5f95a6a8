// Deletes practice sales before the business goes live.
import { sql, transaction } from '../../database/sql';

// Children before parents, because of foreign keys (a kitchen ticket references its order).
const TRANSACTION_TABLES = [
  'payments',
  'order_items',
  'kitchen_tickets',
  'orders',
  'table_sessions',
  'sync_outbox',
  'inventory_moves',
] as const;

/** Deletes all sales, covers and stock moves. Keeps the catalogue, stock levels, people and settings. */
export function resetTransactions(): void {
  transaction(() => {
    for (const table of TRANSACTION_TABLES) sql(`DELETE FROM ${table}`).run();
    sql(`UPDATE tables SET status = 'available', merged_into = NULL`).run();
  });
}
