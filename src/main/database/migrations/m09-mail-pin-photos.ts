// Migration 9: the invoice mail queue, PIN resets by e-mail and photo credits.
export const mailPinPhotos = `
CREATE TABLE invoice_outbox (
  order_id TEXT PRIMARY KEY REFERENCES orders(id) ON DELETE CASCADE,
  recipient TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'queued',
  attempts INTEGER NOT NULL DEFAULT 0,
  last_error TEXT,
  created_at INTEGER NOT NULL,
  last_attempt_at INTEGER,
  sent_at INTEGER
);
CREATE INDEX idx_invoice_outbox_status ON invoice_outbox(status);

CREATE TABLE email_recipients (
  email TEXT PRIMARY KEY,
  last_used_at INTEGER NOT NULL
);

CREATE TABLE pin_recovery (
  user_id TEXT PRIMARY KEY,
  email TEXT NOT NULL,
  code_hash TEXT NOT NULL,
  code_salt TEXT NOT NULL,
  created_at INTEGER NOT NULL,
  expires_at INTEGER NOT NULL,
  attempts INTEGER NOT NULL DEFAULT 0,
  grant_hash TEXT,
  used_at INTEGER
);

CREATE TABLE product_photo_credits (
  path TEXT PRIMARY KEY,
  credit TEXT NOT NULL,
  created_at INTEGER NOT NULL
);
`;
