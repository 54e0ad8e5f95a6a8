// Migration 30: the ticket on the register, as the window last had it. Not synced.
export const registerDraft = `
CREATE TABLE register_draft (
  id INTEGER PRIMARY KEY CHECK (id = 1),
  draft TEXT NOT NULL
);
`;
