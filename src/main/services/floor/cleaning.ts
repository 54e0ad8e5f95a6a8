// Creates a housekeeping task for a room that guests have left.
import { MAX_NOTE_CHARS } from '@shared/housekeeping';
import type { User } from '@shared/routes/staff';
import { sql, transaction } from '../../database/sql';
import { currentBranch } from '../core/active-branch';
import { newId } from '../core/new-id';
import { getSetting } from '../core/settings';
import { getSpace } from './listing';

/** Returns the id of the room's unapproved cleaning task, in any branch. */
export function getOpenTaskId(roomId: string): string | null {
  const task = sql<{ id: string }>(
    `SELECT id FROM housekeeping_tasks WHERE table_id = ? AND status <> 'completed'`,
  ).get(roomId);
  return task?.id ?? null;
}

/** Appends to a task's history. Without a user, the actor is "System". */
export function addTaskEvent(taskId: string, user: User | null, action: string, note = ''): void {
  // Entries are ordered by time, so two that are added in one millisecond must not share it.
  sql(
    `INSERT INTO housekeeping_events (id, task_id, actor_id, actor_name, action, note, created_at)
     SELECT @id, @taskId, @actorId, @actorName, @action, @note,
       MAX(@now, COALESCE(MAX(created_at) + 1, 0))
     FROM housekeeping_events WHERE task_id = @taskId`,
  ).run({
    id: newId(),
    taskId,
    actorId: user?.id ?? null,
    actorName: (user?.name || 'System').slice(0, 64),
    action,
    note: note.slice(0, MAX_NOTE_CHARS),
    now: Date.now(),
  });
}

const taskIdOf = (cycle: string) => `hk-${cycle}`;

/**
 * Creates a pending task and returns its id. The room's cleaning cycle is synced with the room, so
 * every till derives the same id from it. A missing cycle, or one already used, is replaced.
 */
export function createTask(
  roomId: string,
  roomCycle: string | null,
  userId: string | null,
): string {
  const isUnused =
    roomCycle && !sql('SELECT 1 FROM housekeeping_tasks WHERE id = ?').get(taskIdOf(roomCycle));
  const cycle = isUnused ? roomCycle : newId();
  sql('UPDATE tables SET cleaning_cycle = ? WHERE id = ?').run(cycle, roomId);
  const cover = sql<{ id: string }>(
    'SELECT id FROM table_sessions WHERE table_id = ? ORDER BY opened_at DESC LIMIT 1',
  ).get(roomId);
  const id = taskIdOf(cycle);
  const now = Date.now();
  sql(
    `INSERT INTO housekeeping_tasks (id, table_id, session_id, branch_id, kind, status, priority,
       note, checklist, created_by, created_at, updated_at)
     VALUES (?, ?, ?, ?, 'turnover', 'pending', 'normal', '', '{}', ?, ?, ?)`,
  ).run(id, roomId, cover?.id ?? null, currentBranch(), userId, now, now);
  addTaskEvent(id, null, 'Cleaning requested');
  return id;
}

/** Returns the id of the room's open cleaning task, creating it if needed. Hotels only. */
export function queueCleaning(roomId: string, userId: string | null): string | null {
  if (getSetting('businessType') !== 'hotel') return null;
  return transaction(() => {
    const room = getSpace(roomId);
    if (room?.status !== 'needs_bussing') return null;
    return getOpenTaskId(roomId) ?? createTask(roomId, room.cleaning_cycle, userId);
  });
}
