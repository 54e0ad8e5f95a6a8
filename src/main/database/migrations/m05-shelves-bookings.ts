// Migration 5: shelf places, bookings and e-mailed invoices.
export const shelvesAndBookings = `
ALTER TABLE products ADD COLUMN shelf_rack TEXT;
ALTER TABLE products ADD COLUMN shelf_row TEXT;
ALTER TABLE products ADD COLUMN shelf_col TEXT;

ALTER TABLE tables ADD COLUMN booking_name TEXT;
ALTER TABLE tables ADD COLUMN booking_phone TEXT;
ALTER TABLE tables ADD COLUMN booking_from INTEGER;
ALTER TABLE tables ADD COLUMN booking_until INTEGER;
ALTER TABLE tables ADD COLUMN booking_note TEXT;

ALTER TABLE orders ADD COLUMN emailed_to TEXT;
ALTER TABLE orders ADD COLUMN emailed_at INTEGER;
`;
