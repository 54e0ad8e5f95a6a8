// Migration 15: when the kitchen started an order.
export const cookingStart = `
ALTER TABLE kitchen_tickets ADD COLUMN started_at INTEGER;
`;
