// Migration 13: hashes of the staff, branch and menu rows at their last sync.
export const staffSynced = `
CREATE TABLE staff_synced (
  entity TEXT NOT NULL,
  id TEXT NOT NULL,
  hash TEXT NOT NULL,
  PRIMARY KEY (entity, id)
);
`;
