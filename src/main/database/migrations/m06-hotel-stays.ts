// Migration 6: hotel stays, their prices at check-in, and guest documents.

// Documents have no foreign key to the stay: removing a room or a stay never deletes one.
export const hotelStays = `
ALTER TABLE tables ADD COLUMN rate REAL NOT NULL DEFAULT 0;
ALTER TABLE tables ADD COLUMN extra_person_rate REAL NOT NULL DEFAULT 0;
ALTER TABLE tables ADD COLUMN hourly_rate REAL NOT NULL DEFAULT 0;
ALTER TABLE tables ADD COLUMN features TEXT NOT NULL DEFAULT '{}';

ALTER TABLE table_sessions ADD COLUMN check_out_at INTEGER;
ALTER TABLE table_sessions ADD COLUMN rate REAL;
ALTER TABLE table_sessions ADD COLUMN extra_person_rate REAL;
ALTER TABLE table_sessions ADD COLUMN hourly_rate REAL;
ALTER TABLE table_sessions ADD COLUMN base_guests INTEGER;
ALTER TABLE table_sessions ADD COLUMN auto_late INTEGER NOT NULL DEFAULT 1;
ALTER TABLE table_sessions ADD COLUMN guest_name TEXT;
ALTER TABLE table_sessions ADD COLUMN guest_phone TEXT;
ALTER TABLE table_sessions ADD COLUMN id_type TEXT;
ALTER TABLE table_sessions ADD COLUMN id_number TEXT;

CREATE TABLE guest_documents (
  id TEXT PRIMARY KEY,
  session_id TEXT NOT NULL,
  table_code TEXT NOT NULL DEFAULT '',
  kind TEXT NOT NULL DEFAULT 'id_proof',
  label TEXT NOT NULL DEFAULT '',
  guest_name TEXT,
  path TEXT NOT NULL,
  mime TEXT NOT NULL DEFAULT 'image/jpeg',
  created_by TEXT,
  created_at INTEGER NOT NULL
);
CREATE INDEX idx_guest_documents_session ON guest_documents(session_id);
`;
