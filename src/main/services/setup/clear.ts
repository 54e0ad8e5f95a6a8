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
] as const;

/** Deletes all sales, covers and stock moves. Keeps the catalogue, stock levels, people and settings. */
export function resetTransactions(): void {
  transaction(() => {
    for (const table of TRANSACTION_TABLES) sql(`DELETE FROM ${table}`).run();
    // A move that the vendor server has yet to count stays, or the next sync would undo it. The stock
    // of a product that the server doesn't have yet includes its moves.
    sql(
      `DELETE FROM inventory_moves WHERE synced_at IS NOT NULL
         OR product_id IN (SELECT id FROM products EXCEPT SELECT entity_id FROM catalog_known)`,
    ).run();
    // Bookings and cleaning tasks are kept, so their spaces must not look free.
    sql(
      `UPDATE tables SET merged_into = NULL, status = iif(
         id IN (SELECT table_id FROM housekeeping_tasks WHERE status <> 'completed'),
         'needs_bussing', iif(booking_name <> '', 'reserved', 'available'))`,
    ).run();
  });
}
