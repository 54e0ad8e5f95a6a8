// The list of pictures and the video for a till's sign-in screens. Empty until one is set.
import type { VendorDb } from '../db';
import { publicRoute, type Service } from '../router';

export function setBranding(db: VendorDb, media: object): void {
  db.run(
    'INSERT INTO branding VALUES (1, ?) ON CONFLICT (id) DO UPDATE SET json = excluded.json',
    JSON.stringify(media),
  );
}

export const branding: Service = {
  tables: 'CREATE TABLE IF NOT EXISTS branding (id INTEGER PRIMARY KEY, json TEXT NOT NULL)',
  routes: [
    publicRoute('GET /v1/branding', ({ db }) =>
      JSON.parse(db.get<{ json: string }>('SELECT json FROM branding')?.json ?? '{}'),
    ),
  ],
};
