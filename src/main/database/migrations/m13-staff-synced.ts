// Migration 13: staff, branch and menu rows as last agreed with the vendor server.
export const staffSynced = `
CREATE TABLE staff_synced (
  entity TEXT NOT NULL,
  id TEXT NOT NULL,
  hash TEXT NOT NULL,
  PRIMARY KEY (entity, id)
);
`;
