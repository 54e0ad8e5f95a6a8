// The working records that a business's tills share, and the conflicts between their copies.
import type { Call } from './call';
import type { SyncRun } from './sync';

/** A database row, under its stored column names. */
export type LiveRow = Record<string, string | number | null>;

/** One record with its child rows. A record without a row of its own has been removed. */
export interface LiveChange<Entity extends string = string> {
  /** The name of the record's main table. */
  entity: Entity;
  id: string;
  /** The server's revision: its current one, or in a till's copy the last one agreed on. */
  revision: number;
  rows: Partial<Record<string, LiveRow[]>>;
}

export interface LiveStatus {
  /** Set only by a host that works directly on the server's data, never by a till. */
  cloud?: boolean;
  enabled: boolean;
  pending: number;
  conflicts: number;
  lastError: string | null;
  /** Until somebody acts on `lastError`, nothing is sent. */
  paused: boolean;
  lastSuccess: number | null;
}

export interface LiveConflict {
  entity: string;
  id: string;
  local: LiveChange;
  remote: LiveChange;
  /** The server already had this till's sale, so whoever changed it there knew of it. */
  isSaleKnown: boolean;
  /** Increases with each local change of the record. */
  generation: number;
}

export interface LiveArchive {
  id: string;
  entity: string;
  entity_id: string;
  /** JSON of the `LiveConflict` and the `actorId` who settled it. */
  snapshot: string;
  created_at: number;
}

/** Names the two copies that the manager saw. */
export interface SharedCopyChoice {
  entity: string;
  id: string;
  generation: number;
  revision: number;
}

export const CONFLICTS_NEED_REVIEW = 'Conflicting edits need review in Shared activity.';

export const KEY_REFUSED =
  'The server no longer accepts this till. The owner has to sign in again, with "Owner sign-in" on the sign-in screen.';

export interface LiveRoutes {
  'live:status': Call<null, LiveStatus>;
  'live:conflicts': Call<null, LiveConflict[]>;
  'live:archives': Call<null, LiveArchive[]>;
  'live:useShared': Call<SharedCopyChoice, { archive: string }>;
  'live:sync': Call<null, SyncRun>;
}
