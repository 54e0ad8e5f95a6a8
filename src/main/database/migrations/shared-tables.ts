// The tables and columns that sync between a business's tills, and the record each row belongs to.

// FROZEN: migration 17 generates its triggers from this file, so it must not change. To sync
// another column or table, append a migration that replaces the triggers from its own list.

/** The synced tables and columns, in the order in which they are sent. */
export const LIVE_TABLES = {
  customers: ['id', 'name', 'phone', 'email', 'points', 'tier', 'total_spend', 'created_at'],
  tables: [
    'id',
    'code',
    'name',
    'zone',
    'seats',
    'status',
    'merged_into',
    'sort',
    'booking_name',
    'booking_phone',
    'booking_from',
    'booking_until',
    'booking_note',
    'rate',
    'extra_person_rate',
    'hourly_rate',
    'features',
    'cleaning_cycle',
  ],
  table_sessions: [
    'id',
    'table_id',
    'opened_at',
    'closed_at',
    'guests',
    'server_id',
    'status',
    'check_out_at',
    'rate',
    'extra_person_rate',
    'hourly_rate',
    'base_guests',
    'auto_late',
    'guest_name',
    'guest_phone',
    'id_type',
    'id_number',
  ],
  orders: [
    'id',
    'order_no',
    'business_type',
    'mode',
    'table_session_id',
    'customer_id',
    'customer_name',
    'user_id',
    'status',
    'subtotal',
    'discount',
    'tax',
    'tip',
    'service_charge',
    'total',
    'paid',
    'note',
    'created_at',
    'closed_at',
    'credit_phone',
    'credit_due_at',
    'credited_at',
    'emailed_to',
    'emailed_at',
    'branch_id',
  ],
  order_items: [
    'id',
    'order_id',
    'product_id',
    'name',
    'qty',
    'unit_price',
    'tax_rate',
    'modifiers',
    'notes',
    'seat',
    'discount',
    'line_total',
    'voided',
  ],
  payments: [
    'id',
    'order_id',
    'method',
    'amount',
    'tip',
    'reference',
    'provider_order_id',
    'status',
    'seat',
    'created_at',
    'meta',
  ],
  kitchen_tickets: [
    'order_id',
    'state',
    'content_hash',
    'updated_at',
    'payload',
    'return_note',
    'started_at',
  ],
  housekeeping_tasks: [
    'id',
    'table_id',
    'session_id',
    'branch_id',
    'kind',
    'status',
    'assigned_to',
    'priority',
    'note',
    'checklist',
    'version',
    'created_by',
    'created_at',
    'updated_at',
    'completed_at',
  ],
  housekeeping_events: ['id', 'task_id', 'actor_id', 'actor_name', 'action', 'note', 'created_at'],
  found_property: [
    'id',
    'table_id',
    'session_id',
    'task_id',
    'photo_data',
    'branch_id',
    'description',
    'location',
    'status',
    'found_by',
    'found_at',
    'claimant',
    'returned_by',
    'returned_at',
    'version',
  ],
} as const satisfies Record<string, readonly string[]>;

export type LiveTable = keyof typeof LIVE_TABLES;

/** The root table of each synced record. Referenced records come first. */
export const LIVE_ENTITIES = [
  'customers',
  'tables',
  'table_sessions',
  'orders',
  'housekeeping_tasks',
  'found_property',
] as const satisfies readonly LiveTable[];

export type LiveEntity = (typeof LIVE_ENTITIES)[number];

const liveTables = Object.keys(LIVE_TABLES) as LiveTable[];

/** The shared record that a table's rows belong to, and the column that holds the record's id. */
export function rootFor(table: LiveTable): { entity: LiveEntity; key: string } {
  switch (table) {
    case 'order_items':
    case 'payments':
    case 'kitchen_tickets':
      return { entity: 'orders', key: 'order_id' };
    case 'housekeeping_events':
      return { entity: 'housekeeping_tasks', key: 'task_id' };
    default:
      return { entity: table, key: 'id' };
  }
}

/** The tables that make up a shared record, its root first. */
export function groupTables(entity: LiveEntity): LiveTable[] {
  return liveTables.filter((table) => rootFor(table).entity === entity);
}
