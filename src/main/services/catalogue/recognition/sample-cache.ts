// Keeps the samples in memory: the scanner compares against all of them several times a second.
import { setImmediate as nextTurn } from 'node:timers/promises';
import type { VisionCandidate } from '@shared/routes/vision';
import type Database from 'better-sqlite3';
import { sql } from '../../../database/sql';
import { getDb } from '../../../database/store';
import { currentBranch } from '../../core/active-branch';
import { pinBusiness } from '../../core/pin-business';
import { SELLABLE_HERE } from '../branch-view';
import { fromBlob } from './vectors';

export interface Sample extends Omit<VisionCandidate, 'score'> {
  vector: Float32Array;
}

interface BranchCache {
  /** By product id. */
  samples: Map<string, Sample[]>;
  /** The products whose samples have to be read before the next match. */
  staleIds: Set<string>;
}

/** About a millisecond of reading, after which a waiting sale gets its turn. */
const READ_PRODUCTS_PER_TURN = 25;

const caches = new WeakMap<Database.Database, Map<string, BranchCache>>();

/** Each change that affects a match, and the products that it concerns. */
const WATCHED_CHANGES = [
  ['INSERT ON product_vectors', 'new.product_id'],
  ['UPDATE ON product_vectors', 'old.product_id, new.product_id'],
  ['DELETE ON product_vectors', 'old.product_id'],
  [
    `UPDATE OF name, active, material, branch_id ON products
       WHEN (old.name, old.active, old.material, old.branch_id)
         IS NOT (new.name, new.active, new.material, new.branch_id)`,
    'new.id',
  ],
];

/**
 * Triggers mark what changed, so the cache follows every writer (editor, import, sync) without their
 * help. They are temporary: they belong to this connection and never reach the file or a backup.
 */
function watch(db: Database.Database): Map<string, BranchCache> {
  const byBranch = new Map<string, BranchCache>();
  db.function('mark_samples_stale', { varargs: true }, (...productIds: string[]) => {
    for (const { staleIds } of byBranch.values()) for (const id of productIds) staleIds.add(id);
  });
  for (const [i, [change, productIds]] of WATCHED_CHANGES.entries()) {
    db.exec(`CREATE TEMP TRIGGER sample_cache_${i} AFTER ${change}
      BEGIN SELECT mark_samples_stale(${productIds}); END`);
  }
  caches.set(db, byBranch);
  return byBranch;
}

function cacheOf(branch: string): BranchCache {
  const db = getDb();
  const byBranch = caches.get(db) ?? watch(db);
  const cache = byBranch.get(branch) ?? {
    samples: new Map(),
    staleIds: new Set(sql<string>('SELECT DISTINCT product_id FROM product_vectors').pluck().all()),
  };
  byBranch.set(branch, cache);
  return cache;
}

function readSamples(productId: string, branch: string): Sample[] {
  return sql<Omit<Sample, 'vector'> & { vector: Buffer }>(
    `SELECT p.id AS productId, p.name AS productName, v.id AS vectorId,
       nullif(v.source_image, '') AS sourceImage, v.vector
     FROM products p JOIN product_vectors v ON v.product_id = p.id
     WHERE p.id = @productId AND ${SELLABLE_HERE} ORDER BY v.rowid`,
  )
    .all({ productId, branch })
    .map((row) => ({ ...row, vector: fromBlob(row.vector) }));
}

/** One list of samples for each taught product that the active branch sells. */
export async function samplesByProduct(): Promise<Sample[][]> {
  const business = pinBusiness();
  const branch = currentBranch();
  const { samples, staleIds } = cacheOf(branch);
  let readCount = 0;
  // A set's iterator skips what another match has read meanwhile, and visits what was added.
  for (const productId of staleIds) {
    const current = readSamples(productId, branch);
    if (current.length > 0) samples.set(productId, current);
    else samples.delete(productId);
    staleIds.delete(productId);
    if (++readCount % READ_PRODUCTS_PER_TURN === 0) {
      await nextTurn();
      business.assertOpen();
    }
  }
  return [...samples.values()];
}
