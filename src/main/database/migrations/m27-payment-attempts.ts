// Migration 27: payments that have been started and are neither recorded nor ruled out. Not synced:
// only the till that started one can end it.
export const paymentAttempts = `
CREATE TABLE payment_attempts (
  id TEXT PRIMARY KEY,
  revision INTEGER NOT NULL,
  -- The window's record as JSON; NULL once the attempt has ended.
  attempt TEXT,
  saved_at INTEGER NOT NULL
);
`;
