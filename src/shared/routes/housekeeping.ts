// Routes for a hotel's cleaning tasks and found property. Rows keep their column names.
import type { Call } from './call';

type HousekeepingTaskKind = 'turnover' | 'preparation';
export type HousekeepingTaskStatus = 'pending' | 'in_progress' | 'inspection' | 'completed';
export type HousekeepingPriority = 'normal' | 'urgent';
type FoundItemStatus = 'stored' | 'returned';

/** Whether each check is done, by the check's name. */
export type Checklist = Record<string, boolean>;

export interface HousekeepingTask {
  id: string;
  table_id: string;
  /** The room's latest stay when the task was created. */
  session_id: string | null;
  branch_id: string;
  kind: HousekeepingTaskKind;
  status: HousekeepingTaskStatus;
  assigned_to: string | null;
  priority: HousekeepingPriority;
  note: string;
  /** A `Checklist` as JSON. */
  checklist: string;
  version: number;
  created_by: string | null;
  created_at: number;
  updated_at: number;
  completed_at: number | null;
  room: string;
  assignee: string | null;
  assignee_photo: string | null;
  guest_name: string | null;
}

export interface HousekeepingEvent {
  id: string;
  task_id: string;
  actor_id: string | null;
  actor_name: string;
  action: string;
  note: string;
  created_at: number;
}

export interface FoundItem {
  id: string;
  table_id: string;
  session_id: string | null;
  task_id: string | null;
  /** A data URL. */
  photo_data: string | null;
  branch_id: string;
  description: string;
  /** Where the item is kept. */
  location: string;
  status: FoundItemStatus;
  found_by: string | null;
  found_at: number;
  claimant: string | null;
  returned_by: string | null;
  returned_at: number | null;
  version: number;
  room: string;
  guest_name: string | null;
}

/** A record at the version that the caller has seen. */
export interface Versioned {
  id: string;
  version: number;
}

export interface AssignInput extends Versioned {
  assignedTo?: string | null;
  priority: HousekeepingPriority;
  note?: string;
}

export interface ProgressInput extends Versioned {
  /** The status to move to. */
  status: HousekeepingTaskStatus;
  /** Defaults to the stored checklist. */
  checklist?: Checklist;
  note?: string;
}

export interface PreparationInput {
  tableId: string;
  note?: string;
  priority?: HousekeepingPriority;
}

export interface FoundItemInput {
  tableId: string;
  description: string;
  location: string;
  /** Omitted: the room's latest stay. null: none. */
  sessionId?: string | null;
  /** Omitted: the room's latest task. null: none. */
  taskId?: string | null;
  photo?: string | null;
}

/** A room's recent stays and cleaning tasks, newest first. */
export interface RoomContext {
  stays: { id: string; guest_name: string | null; opened_at: number }[];
  tasks: Pick<HousekeepingTask, 'id' | 'status' | 'created_at'>[];
}

/** What has changed since the user last marked it read. */
export interface HousekeepingNotices {
  tasks: Pick<HousekeepingTask, 'id' | 'room' | 'status' | 'version'>[];
  properties: Pick<FoundItem, 'id' | 'description' | 'version'>[];
}

export interface ReturnInput extends Versioned {
  /** Who collected the item, and the collection reference. */
  claimant: string;
}

export interface ReadMarks {
  tasks: Versioned[];
  properties?: Versioned[];
}

export type Ok = { ok: true };

export interface HousekeepingRoutes {
  'housekeeping:list': Call<{ history?: boolean } | null, HousekeepingTask[]>;
  'housekeeping:task': Call<{ id: string }, HousekeepingTask>;
  'housekeeping:history': Call<{ id: string }, HousekeepingEvent[]>;
  'housekeeping:assign': Call<AssignInput, Ok>;
  'housekeeping:progress': Call<ProgressInput, Ok>;
  'housekeeping:prepare': Call<PreparationInput, { id: string }>;
  'housekeeping:roomContext': Call<{ tableId: string }, RoomContext>;
  /** Photos are large, so a caller that polls can limit them to the items in `photosOf`. */
  'housekeeping:found': Call<{ photosOf?: string[] } | null, FoundItem[]>;
  'housekeeping:recordFound': Call<FoundItemInput, { id: string }>;
  'housekeeping:returnFound': Call<ReturnInput, Ok>;
  'housekeeping:notifications': Call<null, HousekeepingNotices>;
  'housekeeping:readNotifications': Call<ReadMarks, Ok>;
}
