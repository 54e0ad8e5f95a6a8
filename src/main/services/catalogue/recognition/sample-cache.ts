// Keeps the samples in memory: the scanner compares against all of them several times a second.
import type { VisionCandidate } from '@shared/routes/vision';
import type Database from 'better-sqlite3';
import { sql } from '../../../database/sql';
import { getDb } from '../../../database/store';
import { currentBranch } from '../../core/active-branch';
import { SELLABLE_HERE } from '../branch-view';
import { fromBlob } from './vectors';

export interface Sample extends Omit<VisionCandidate, 'score'> {
  vector: Float32Array;
}

/** The samples of each product, by branch. */
type Cache = Map<string, Sample[][]>;

const caches = new WeakMap<Database.Database, Cache>();

const WATCHED_CHANGES = [
  'INSERT ON product_vectors',
  'UPDATE ON product_vectors',
  'DELETE ON product_vectors',
  `UPDATE OF name, active, material, branch_id ON products
     WHEN (old.name, old.active, old.material, old.branch_id)
       IS NOT (new.name, new.active, new.material, new.branch_id)`,
];

/**
 * Triggers empty the cache, so it follows every writer (editor, import, sync) without their help.
 * They are temporary: they belong to this connection and never reach the file or a backup.
 */
function createCache(db: Database.Database): Cache {
  const cache: Cache = new Map();
  db.function('clear_sample_cache', () => cache.clear());
  for (const [i, change] of WATCHED_CHANGES.entries()) {
    db.exec(
      `CREATE TEMP TRIGGER sample_cache_${i} AFTER ${change} BEGIN SELECT clear_sample_cache(); END`,
    );
  }
  caches.set(db, cache);
  return cache;
}

function readSamples(branch: string): Sample[][] {
  const rows = sql<Omit<Sample, 'vector'> & { vector: Buffer }>(
    `SELECT p.id AS productId, p.name AS productName, v.id AS vectorId,
       nullif(v.source_image, '') AS sourceImage, v.vector
     FROM product_vectors v CROSS JOIN products p ON p.id = v.product_id
     WHERE ${SELLABLE_HERE} ORDER BY v.rowid`,
  ).iterate({ branch });
  const byProduct = new Map<string, Sample[]>();
  for (const row of rows) {
    const samples = byProduct.get(row.productId) ?? [];
    samples.push({ ...row, vector: fromBlob(row.vector) });
    byProduct.set(row.productId, samples);
  }
  return [...byProduct.values()];
}

/** One list of samples for each taught product that the active branch sells. */
export function samplesByProduct(): Sample[][] {
  const db = getDb();
  const branch = currentBranch();
  const cache = caches.get(db) ?? createCache(db);
  const samples = cache.get(branch) ?? readSamples(branch);
  cache.set(branch, samples);
  return samples;
}
