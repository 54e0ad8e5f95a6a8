// Reads the active branch's cleaning tasks and their history.
import type { HousekeepingEvent, HousekeepingTask } from '@shared/routes/housekeeping';
import { sql } from '../../database/sql';
import { currentBranch } from '../core/active-branch';
import { queueCleaning, ROOM_TASK_ID } from '../floor/cleaning';

/** The name of the room joined as `r`, or NULL if it was removed. */
export const ROOM_NAME = `COALESCE(NULLIF(r.name, ''), r.code)`;

/** For queries by branch, where `<> 'completed'` would walk all of the history. */
export const OPEN_STATUSES = `'pending', 'in_progress', 'inspection'`;

const SELECT_TASKS = `SELECT t.*, COALESCE(${ROOM_NAME}, 'Removed room') AS room,
    u.name AS assignee, u.photo AS assignee_photo, s.guest_name
  FROM housekeeping_tasks t
  LEFT JOIN tables r ON r.id = t.table_id
  LEFT JOIN users u ON u.id = t.assigned_to
  LEFT JOIN table_sessions s ON s.id = t.session_id
  WHERE t.branch_id = ?`;

/** A room whose task is on its way from another till already has its cleaning cycle. */
function queueMissingTasks(): void {
  const rooms = sql<{ id: string }>(
    `SELECT id FROM tables
     WHERE status = 'needs_bussing' AND (cleaning_cycle IS NULL
       OR EXISTS (SELECT 1 FROM housekeeping_tasks
         WHERE id = ${ROOM_TASK_ID} AND status = 'completed'))`,
  ).all();
  for (const { id } of rooms) queueCleaning(id, null);
}

/** The unfinished tasks, or with `isHistory` the completed ones; latest change first. */
export function listTasks(isHistory: boolean): HousekeepingTask[] {
  queueMissingTasks();
  const statuses = isHistory ? `'completed'` : OPEN_STATUSES;
  return sql<HousekeepingTask>(
    `${SELECT_TASKS} AND t.status IN (${statuses}) ORDER BY t.updated_at DESC LIMIT 500`,
  ).all(currentBranch());
}

export function requireTask(id: string): HousekeepingTask {
  const task = sql<HousekeepingTask>(`${SELECT_TASKS} AND t.id = ?`).get(currentBranch(), id);
  if (!task) throw new Error('This cleaning task is not in your branch.');
  return task;
}

export const taskHistory = (id: string): HousekeepingEvent[] =>
  sql<HousekeepingEvent>(
    'SELECT * FROM housekeeping_events WHERE task_id = ? ORDER BY created_at, id',
  ).all(requireTask(id).id);
