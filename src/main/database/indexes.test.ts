/*
 * Drops an index, closes the database and expects the next `getDb` to reopen it with the same list
 * of indexes, though the schema version hasn't changed.
 */
import { expect, it } from 'vitest';
import { startTill } from '../../../test/till';
import { closeDb, getDb } from './store';

it('adds a missing index when an up-to-date database is opened', async () => {
  const till = await startTill();
  try {
    const names = () =>
      getDb().prepare(`SELECT name FROM sqlite_master WHERE type = 'index' ORDER BY name`).all();
    const before = names();
    getDb().exec('DROP INDEX idx_orders_status_created');
    closeDb();
    expect(names()).toEqual(before);
  } finally {
    await till.stop();
  }
});
