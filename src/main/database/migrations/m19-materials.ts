// Migration 19: materials the shop uses up, and how much of them a service takes.
export const materials = `
ALTER TABLE products ADD COLUMN material INTEGER NOT NULL DEFAULT 0;
ALTER TABLE products ADD COLUMN recipe TEXT;
`;
