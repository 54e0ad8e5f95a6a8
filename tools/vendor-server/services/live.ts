// The working records that a shop's tills share. Each write gets the shop's next revision, so the
// revisions also serve as the cursor.
import { DAY_MS } from '@shared/days';
import { messageOf } from '@shared/values';
import {
  type Acknowledgement,
  type Change,
  hasSameRows,
  isCounter,
  type LiveSyncReply,
  validateChange,
} from '../../../src/main/services/sync/live/wire';
import type { VendorDb } from '../db';
import { HttpError, textField } from '../http';
import { publicRoute, type Service, type ShopContext, shopRoute } from '../router';

/**
 * A page ends at whichever limit comes first, this number of records or PAGE_BYTES.
 */
const PAGE_RECORDS = 200;
const PAGE_BYTES = 8 * 1024 * 1024;
/**
 * How long a batch's outcome is remembered. A batch sent again after it was dropped is handled as
 * a new one.
 */
const KEEP_BATCHES_MS = 30 * DAY_MS;

type StoredRecord = Acknowledgement & { json: string };

/**
 * Ends inside its WHERE clause so that callers can append conditions. The shop's id is therefore
 * the first parameter in each use.
 */
const SELECT_RECORDS = 'SELECT entity, id, revision, json FROM live_records WHERE shop_id = ?';

const toChange = ({ json, ...head }: StoredRecord): Change => ({ ...head, rows: JSON.parse(json) });

export function getLiveRecord(
  db: VendorDb,
  shopId: string,
  entity: Change['entity'],
  id: string,
): Change | undefined {
  const row = db.get<StoredRecord>(
    `${SELECT_RECORDS} AND entity = ? AND id = ?`,
    shopId,
    entity,
    id,
  );
  return row && toChange(row);
}

/** Stores the record for every till to receive, and returns its new revision. */
export function putLiveRecord(
  db: VendorDb,
  shopId: string,
  record: Omit<Change, 'revision'>,
): number {
  // Revision 0 just fills the field for the validation; the real number is assigned below.
  const { entity, id, rows } = validateChange({ ...record, revision: 0 });
  // The highest revision is taken over all the shop's records, not per entity, because one cursor
  // covers them all. If it is 41, this write gets 42; a shop's first record gets 1.
  const last = db.get<{ revision: number | null }>(
    'SELECT max(revision) AS revision FROM live_records WHERE shop_id = ?',
    shopId,
  );
  const revision = (last?.revision ?? 0) + 1;
  // An update moves the record to the new revision instead of adding a row, so a till that was
  // away for several changes receives just the latest state.
  db.run(
    `INSERT INTO live_records VALUES (?, ?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET revision = excluded.revision, json = excluded.json`,
    shopId,
    entity,
    id,
    revision,
    JSON.stringify(rows),
  );
  return revision;
}

/**
 * A change is refused if another till has written something else since the revision it builds on, or
 * anything at all to a member: two tills that each sell a coffee write the same points, and both count.
 */
function accept(db: VendorDb, shopId: string, change: Change): Acknowledgement[] {
  const { entity, id } = change;
  const stored = getLiveRecord(db, shopId, entity, id);
  // If the stored revision is 7 and the change builds on 5, another write came between. A record
  // that isn't stored yet can't be outdated, whatever revision the change names.
  const isOutdated = stored && stored.revision !== change.revision;
  // Must come before the comparison of rows. If two tills both raise a member from 10 points to
  // 11, their rows are equal, and acknowledging the second would lose its sale. Refused, it gets
  // the stored record back as a conflict.
  if (isOutdated && entity === 'customers') return [];
  // Nothing is written, so the revision stays and the other tills have nothing to fetch. This also
  // lets an outdated change through when both tills arrived at the same content.
  if (stored && hasSameRows(stored, change)) return [{ entity, id, revision: stored.revision }];
  if (isOutdated) return [];
  return [{ entity, id, revision: putLiveRecord(db, shopId, change) }];
}

/** A batch that arrives again, because its response was lost, gets its first outcome. */
function acceptOnce(
  db: VendorDb,
  shopId: string,
  batchId: string,
  changes: Change[],
): Acknowledgement[] {
  // A till that just asks for news sends no changes, and there is no outcome worth remembering.
  if (changes.length === 0) return [];
  const earlier = db.get<{ accepted: string }>(
    'SELECT accepted FROM live_batches WHERE shop_id = ? AND id = ?',
    shopId,
    batchId,
  );
  // Running the changes again would go wrong for members: the batch's own first write has raised
  // the revision, so the repeat would look outdated and be refused.
  if (earlier) return JSON.parse(earlier.accepted);
  const accepted = changes.flatMap((change) => accept(db, shopId, change));
  // Old outcomes of all shops are cleared whenever a new batch arrives, so no separate job is
  // needed.
  db.run('DELETE FROM live_batches WHERE at < ?', Date.now() - KEEP_BATCHES_MS);
  db.run(
    'INSERT INTO live_batches VALUES (?, ?, ?, ?)',
    shopId,
    batchId,
    Date.now(),
    JSON.stringify(accepted),
  );
  return accepted;
}

/** Leaves out what the till itself has just sent. */
function nextPage(db: VendorDb, shopId: string, since: number, accepted: Acknowledgement[]) {
  // A revision is unique within a shop, so the number alone identifies a record.
  const own = new Set(accepted.map(({ revision }) => revision));
  // Asks for one row more than a page holds. If it turns up, there is more to fetch.
  const rows = db.all<StoredRecord>(
    `${SELECT_RECORDS} AND revision > ? ORDER BY revision LIMIT ${PAGE_RECORDS + 1}`,
    shopId,
    since,
  );
  const page = { cursor: since, changes: [] as Change[], more: false };
  let bytes = 0;
  for (const [index, row] of rows.entries()) {
    // Index 200 is the extra row. The size is tested before a record is added, so a page may
    // exceed the limit by its last record, and a single huge record still gets through instead of
    // blocking the cursor.
    page.more = index === PAGE_RECORDS || bytes > PAGE_BYTES;
    if (page.more) break;
    // Advances before the skip below, so the till's own records are passed for good, and a page
    // made up of nothing else still makes progress. A row that ended the loop above isn't passed
    // and opens the next page.
    page.cursor = row.revision;
    if (own.has(row.revision)) continue;
    page.changes.push(toChange(row));
    bytes += row.json.length;
  }
  return page;
}

/**
 * All changes are checked before the first is stored, so one malformed change refuses the whole
 * batch with a 400.
 */
function readChanges(changes: unknown[]): Change[] {
  try {
    return changes.map(validateChange);
  } catch (error) {
    throw new HttpError(400, messageOf(error));
  }
}

function exchange({ db, shop, body }: ShopContext): LiveSyncReply {
  const { protocol, cursor } = body;
  const batchId = textField(body.batchId);
  if (protocol !== 1 || !batchId || !isCounter(cursor) || !Array.isArray(body.changes)) {
    throw new HttpError(400, 'This is not a live-sync request.');
  }
  const { epoch } = db.get('SELECT epoch FROM live_epoch') as { epoch: string };
  // The till's revisions belong to another database. It stops by itself when it sees the epoch.
  if ((body.epoch ?? epoch) !== epoch) {
    // A till that sends no epoch counts as matching and learns it from the reply. Here the changes
    // are ignored and the cursor goes back untouched.
    return { protocol, epoch, cursor, accepted: [], changes: [], conflicts: [], more: false };
  }
  const changes = readChanges(body.changes);
  // Has to run before nextPage, which needs the new revisions to leave them out of the reply.
  const accepted = acceptOnce(db, shop.id, batchId, changes);
  // Each change that wasn't acknowledged is answered with the record as it is stored now, so the
  // till can rebuild its change on that revision. A record that no longer exists is dropped from
  // the list.
  const conflicts = changes
    .filter(
      ({ entity, id }) => !accepted.some((taken) => taken.entity === entity && taken.id === id),
    )
    .flatMap(({ entity, id }) => getLiveRecord(db, shop.id, entity, id) ?? []);
  // The cursor in the reply comes from nextPage, not from the request; the till sends it next time
  // to continue from there.
  return { protocol, epoch, accepted, conflicts, ...nextPage(db, shop.id, cursor, accepted) };
}

/**
 * The epoch is drawn at random when the database is first set up. Its fixed id makes later inserts
 * do nothing, so it lasts as long as the database, and a new database gets a different one. The
 * index on revisions serves the paging in nextPage.
 */
export const live: Service = {
  tables: `
    CREATE TABLE IF NOT EXISTS live_epoch (id INTEGER PRIMARY KEY, epoch TEXT NOT NULL);
    INSERT OR IGNORE INTO live_epoch VALUES (1, lower(hex(randomblob(16))));
    CREATE TABLE IF NOT EXISTS live_records (
      shop_id TEXT NOT NULL REFERENCES shops ON DELETE CASCADE, entity TEXT NOT NULL,
      id TEXT NOT NULL, revision INTEGER NOT NULL, json TEXT NOT NULL,
      PRIMARY KEY (shop_id, entity, id));
    CREATE INDEX IF NOT EXISTS live_records_revision ON live_records (shop_id, revision);
    CREATE TABLE IF NOT EXISTS live_batches (
      shop_id TEXT NOT NULL REFERENCES shops ON DELETE CASCADE, id TEXT NOT NULL,
      at INTEGER NOT NULL, accepted TEXT NOT NULL, PRIMARY KEY (shop_id, id));
    CREATE INDEX IF NOT EXISTS live_batches_at ON live_batches (at)`,
  routes: [
    publicRoute('GET /health', () => ({ ok: true })),
    shopRoute('POST /v1/sync/live', exchange),
  ],
};
