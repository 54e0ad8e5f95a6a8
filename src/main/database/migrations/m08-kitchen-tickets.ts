// Migration 8: kitchen tickets, one for each order sent to the kitchen.
export const kitchenTickets = `
CREATE TABLE kitchen_tickets (
  order_id TEXT PRIMARY KEY REFERENCES orders(id),
  state TEXT NOT NULL,
  content_hash TEXT NOT NULL,
  updated_at INTEGER NOT NULL,
  payload TEXT
);
`;
