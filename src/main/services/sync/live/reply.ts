// Checks the server's reply to a live-sync request and applies all of it, or none.
import { recordOf } from '@shared/values';
import { RESTORED_KEY } from '../../../database/backup-copy';
import { sql, transaction } from '../../../database/sql';
import { readStored, writeStored } from '../../core/settings';
import type { Db } from '../rows';
import { recordAgreed } from './agreed';
import { CURSOR, EPOCH, isCatchingUp } from './batch';
import { storeConflict } from './conflicts';
import { receive } from './receive';
import { deletePending, getGeneration, withoutCapture } from './snapshot';
import {
  type Change,
  isCounter,
  type LiveSyncReply,
  type LiveSyncRequest,
  type SentChange,
  SyncBlocked,
  validateChange,
} from './wire';

/** Each accepted entry is the change that was sent, under its new revision. */
type CheckedReply = LiveSyncReply & { accepted: SentChange[] };

const findSent = ({ changes }: LiveSyncRequest, entity: unknown, id: unknown) =>
  changes.find((change) => change.entity === entity && change.id === id);

const serverChanged = () =>
  new SyncBlocked(
    'The server database changed. Preserve a device backup and reconcile the restored server before reconnecting.',
  );

function findAccepted(request: LiveSyncRequest, entry: unknown): SentChange {
  const { entity, id, revision } = recordOf(entry);
  const sent = findSent(request, entity, id);
  if (!sent || !isCounter(revision)) throw new Error('Unexpected sync acknowledgement.');
  // New revisions are above all that this till has received, unless the server's database went back.
  if (revision <= request.cursor && revision !== sent.revision) throw serverChanged();
  return { ...sent, revision };
}

function checkRefused(request: LiveSyncRequest, entry: unknown): Change {
  const stored = validateChange(entry);
  const sent = findSent(request, stored.entity, stored.id);
  if (sent && stored.revision < sent.revision) throw serverChanged();
  return stored;
}

function checkReply(db: Db, request: LiveSyncRequest, reply: unknown): CheckedReply {
  const fields = recordOf(reply);
  const { protocol, epoch, cursor, accepted, changes, conflicts, more } = fields;
  const hasLists = Array.isArray(accepted) && Array.isArray(changes) && Array.isArray(conflicts);
  if (protocol !== 1 || !hasLists || !isCounter(cursor) || cursor < request.cursor) {
    throw new Error('The server returned an unsupported live-sync response.');
  }
  if (typeof epoch !== 'string' || !epoch || epoch !== (readStored(EPOCH, db) ?? epoch)) {
    throw serverChanged();
  }
  return {
    protocol,
    epoch,
    cursor,
    accepted: accepted.map((entry) => findAccepted(request, entry)),
    changes: changes.map(validateChange),
    conflicts: conflicts.map((entry) => checkRefused(request, entry)),
    more: more === true,
  };
}

function acknowledge(db: Db, accepted: SentChange[]): void {
  for (const change of accepted) {
    const { entity, id, generation } = change;
    recordAgreed(db, change);
    // A change made while the batch travelled has a newer generation and stays pending.
    if ((getGeneration(db, entity, id) ?? generation) === generation) deletePending(db, change);
  }
}

/** Refused although it builds on the server's own copy, so merging the two would repeat for ever. */
const isFinal = (request: LiveSyncRequest, { entity, id, revision }: Change): boolean =>
  findSent(request, entity, id)?.revision === revision;

export function applyLiveReply(db: Db, request: LiveSyncRequest, body: unknown): LiveSyncReply {
  const reply = checkReply(db, request, body);
  const apply = () => {
    acknowledge(db, reply.accepted);
    receive(db, [...reply.changes, ...reply.conflicts]);
    for (const remote of reply.conflicts) if (isFinal(request, remote)) storeConflict(db, remote);
    // Only written when changed, so that an idle till doesn't touch its disk every two seconds.
    if (reply.cursor !== request.cursor || !request.epoch) {
      writeStored(CURSOR, reply.cursor, db);
      writeStored(EPOCH, reply.epoch, db);
    }
    sql('DELETE FROM live_batches WHERE id = ?', db).run(request.batchId);
    if (!reply.more && isCatchingUp(db)) {
      sql('DELETE FROM settings WHERE key = ?', db).run(RESTORED_KEY);
    }
  };
  // Switching foreign keys makes SQLite recompile every statement, which would slow the next sale.
  if (reply.changes.length + reply.conflicts.length > 0) withoutCapture(db, apply);
  else transaction(apply, db);
  return reply;
}
