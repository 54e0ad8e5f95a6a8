// Indexes added for speed. They are not migrations, because other tills share the schema version.
import type Database from 'better-sqlite3';

/** Definitions by name. To change one, give it a new name: an existing index is never rebuilt. */
const INDEXES = {
  // Covers everything but the photo, which SQLite would otherwise read through to reach the rest.
  idx_found_register: `found_property (branch_id, found_at, id, version, table_id, session_id, task_id,
    description, location, status, found_by, claimant, returned_by, returned_at)`,
  idx_housekeeping_room: 'housekeeping_tasks (table_id, status)',
  idx_housekeeping_status_updated: 'housekeeping_tasks (branch_id, status, updated_at)',
  idx_kitchen_updated: 'kitchen_tickets (updated_at)',
  idx_moves_product_branch_created: 'inventory_moves (product_id, branch_id, created_at)',
  idx_orders_closed: 'orders (closed_at)',
  idx_orders_online_settled: `orders (coalesce(closed_at, created_at)) WHERE id GLOB 'api-*'`,
  idx_orders_session_created:
    'orders (table_session_id, created_at) WHERE table_session_id IS NOT NULL',
  idx_orders_status_created: 'orders (status, created_at)',
  idx_orders_unpushed: 'orders (created_at) WHERE vendor_dirty > 0',
  idx_outbox_failed: 'sync_outbox (attempts) WHERE attempts >= 12',
  idx_products_image: 'products (image_path) WHERE image_path IS NOT NULL',
  idx_products_name_nocase: 'products (name COLLATE NOCASE)',
  idx_payments_member_tab: `payments (order_id) WHERE method = 'member'`,
  idx_payments_created: 'payments (created_at)',
  idx_payments_paypal_capture: `payments (reference) WHERE method = 'paypal'`,
  idx_payments_refunds: 'payments (order_id, amount) WHERE amount < 0',
};

/** Replaced by others; each would only slow the writes down. */
const RETIRED = [
  'idx_orders_hotel_closed',
  'idx_payments_in_store_created',
  'idx_payments_online_created',
];

export function updateIndexes(db: Database.Database): void {
  const statements = [
    ...Object.entries(INDEXES).map(
      ([name, definition]) => `CREATE INDEX IF NOT EXISTS ${name} ON ${definition}`,
    ),
    ...RETIRED.map((name) => `DROP INDEX IF EXISTS ${name}`),
  ];
  for (const statement of statements) {
    try {
      db.exec(statement);
    } catch (error) {
      // The till still works without it (on a nearly full disk, say); the next start retries.
      console.error(`Failed: ${statement}:`, error);
    }
  }
}
