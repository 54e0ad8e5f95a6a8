// The latest release of the application for each platform.
import type { VendorDb } from '../db';
import { publicRoute, type Service } from '../router';

/**
 * Releases are added as new rows, and the route answers with the one of the highest id for the
 * platform. The last one published therefore wins, whatever its version text says. A platform
 * without releases gets an empty object.
 */
export function publishRelease(db: VendorDb, platform: string, version: string, notes = ''): void {
  db.run(
    'INSERT INTO releases (platform, version, notes) VALUES (?, ?, ?)',
    platform,
    version,
    notes,
  );
}

export const releases: Service = {
  tables: `CREATE TABLE IF NOT EXISTS releases (
    id INTEGER PRIMARY KEY, platform TEXT NOT NULL, version TEXT NOT NULL, notes TEXT NOT NULL)`,
  routes: [
    publicRoute(
      'GET /v1/app/latest',
      ({ db, query }) =>
        db.get(
          `SELECT version, notes, '/download/' || id AS downloadPath FROM releases
           WHERE platform = ? ORDER BY id DESC LIMIT 1`,
          query.get('platform'),
        ) ?? {},
    ),
  ],
};
