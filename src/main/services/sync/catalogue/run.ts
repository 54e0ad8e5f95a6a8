// Runs the catalogue sync: a few rounds with the vendor server, then the missing pictures.
import { setTimeout as sleep, setImmediate as yieldToRequests } from 'node:timers/promises';
import type { CatalogSyncResult } from '@shared/routes/sync';
import { type Json, textOf } from '@shared/values';
import { sql, transaction } from '../../../database/sql';
import { getDb } from '../../../database/store';
import { loop, singleFlight } from '../../core/background';
import { failureText } from '../../core/failure';
import { type PinnedBusiness, pinBusiness } from '../../core/pin-business';
import { getSetting } from '../../core/settings';
import { vendorCredentials } from '../../vendor/link';
import { lastResponseAt, NOT_LINKED, postAsTill } from '../requests';
import { isSyncRunning, notifySync } from '../status';
import { applyCatalogReply } from './apply';
import { type CatalogSyncRequest, collect, MAX_ENTRIES, MOVE_BATCH } from './collect';
import { getCatalogCursor, setCatalogCursor } from './cursor';
import { downloadPictures, TIMEOUT_MS, uploadPictures, wantedPictures } from './pictures';

const MAX_ROUNDS = 5;
const AFTER_CHANGE_MS = 3000;
const FETCH_TIMEOUT_MS = 3000;
/** Enough for a response that shows that an outage is over, and short enough for a long count. */
const OUTAGE_TIMEOUT_MS = 500;
const SEED_SLICE_MOVES = 1000;

const TABLES = { category: 'categories', modifier_group: 'modifier_groups', product: 'products' };

/**
 * Queues the whole catalogue. Its stock figures include every move of its products so far, so none of
 * them is sent. What was sold before its product arrived still counts.
 */
async function seed(business: PinnedBusiness): Promise<void> {
  const markSlice = () =>
    sql(
      `UPDATE inventory_moves SET synced_at = ? WHERE rowid IN
         (SELECT rowid FROM inventory_moves INDEXED BY idx_moves_unsynced
          WHERE synced_at IS NULL AND product_id IN (SELECT id FROM products)
          LIMIT ${SEED_SLICE_MOVES})`,
    ).run(Date.now()).changes;
  while (markSlice() === SEED_SLICE_MOVES) {
    await yieldToRequests();
    if (!business.isOpen()) return;
  }
  const now = Date.now();
  transaction(() => {
    for (const [entity, table] of Object.entries(TABLES)) {
      sql(
        `INSERT OR IGNORE INTO catalog_outbox (entity, entity_id, op, at)
         SELECT ?, id, 'upsert', ? FROM ${table} ORDER BY rowid`,
      ).run(entity, now);
    }
    setCatalogCursor(0);
  });
}

async function send(request: CatalogSyncRequest): Promise<Json> {
  const { ok, status, json } = await postAsTill('/v1/sync/catalog', request, TIMEOUT_MS);
  if (ok && json) return json;
  const isRefused = status === 401 || status === 403;
  throw new Error(
    textOf(json?.error) ||
      (isRefused
        ? 'This till is no longer connected to the shop.'
        : `The server answered ${status}.`),
  );
}

interface Counts {
  sent: number;
  received: number;
}

/** Adds to `counts`, and returns whether either side has more to send. */
async function runRound(business: PinnedBusiness, counts: Counts): Promise<boolean> {
  const round = collect();
  const { categories, products, moves, users, branches, deletedBranches, menu } = round.request;
  const pictures = [
    ...[...categories, ...products].map(({ image }) => image),
    ...users.map(({ photo }) => photo),
  ];
  await uploadPictures(wantedPictures(pictures), business);
  if (!business.isOpen()) return false;
  const reply = await send(round.request);
  if (!business.isOpen()) return false;
  counts.received += applyCatalogReply(round, reply);
  counts.sent += [round.entries, moves, users, branches, deletedBranches, menu].flat().length;
  return round.entries.length === MAX_ENTRIES || moves.length === MOVE_BATCH || reply.more === true;
}

/** Reports a failure in its result. What was queued stays queued for the next run. */
export const syncCatalog = singleFlight(async (): Promise<CatalogSyncResult> => {
  const counts: Counts = { sent: 0, received: 0 };
  if (!vendorCredentials()) return { ok: false, ...counts, error: NOT_LINKED };
  const pinned = pinBusiness();
  const business = { ...pinned, isOpen: () => isSyncRunning() && pinned.isOpen() };
  try {
    if (getCatalogCursor() === null) await seed(business);
    let hasMore = true;
    for (let round = 0; round < MAX_ROUNDS && hasMore && business.isOpen(); round++) {
      hasMore = await runRound(business, counts);
    }
    const hasMorePictures = business.isOpen() && (await downloadPictures(business));
    if (hasMore || hasMorePictures) syncSoon();
    if (counts.sent + counts.received > 0) notifySync();
    return { ok: true, ...counts };
  } catch (error) {
    return { ok: false, ...counts, error: failureText(error) };
  }
}, getDb);

export const catalogLoop = loop({
  name: 'Catalogue sync',
  // Staff that arrived before the set-up or the restore has finished would lock the owner out of it.
  run: () => getSetting('onboarded') === 1 && syncCatalog(),
  everyMs: 15_000,
  firstRunMs: 10_000,
});

/** A burst of changes leads to one run, shortly after the last. */
export const syncSoon = (): void => catalogLoop.runSoon(AFTER_CHANGE_MS);

/** When the last count that waited in vain began to, by `performance.now`. */
let unansweredAt = 0;

/**
 * Call before comparing the stock with a count. What another till has sold is off the shelf already,
 * and would be taken off the counted figure again. During an outage only the first count waits long.
 */
export async function fetchStock(): Promise<void> {
  const business = pinBusiness();
  const startedAt = performance.now();
  const run = catalogLoop.runNow().then(() => true);
  const endsWithin = (timeoutMs: number) =>
    Promise.race([run, sleep(timeoutMs, false, { ref: false })]);
  const isOutage = () => lastResponseAt() < unansweredAt;
  if (isOutage()) await endsWithin(OUTAGE_TIMEOUT_MS);
  if (!isOutage() && !(await endsWithin(FETCH_TIMEOUT_MS))) unansweredAt = startedAt;
  business.assertOpen();
}
