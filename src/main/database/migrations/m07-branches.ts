// Migration 7: branches. The main branch, 'primary', has no row here.
export const branches = `
CREATE TABLE branches (
  id TEXT PRIMARY KEY,
  name TEXT NOT NULL COLLATE NOCASE UNIQUE,
  created_at INTEGER NOT NULL
);
`;
