// Creates a housekeeping task for a room that guests have left.
import { sql, transaction } from '../../database/sql';
import { currentBranch } from '../core/active-branch';
import { id as newId } from '../core/credentials';
import { getSetting } from '../core/settings';
import { getSpace } from './listing';

/** Returns the id of the room's unapproved cleaning task, in any branch. */
export function getOpenTaskId(roomId: string): string | null {
  const task = sql<{ id: string }>(
    `SELECT id FROM housekeeping_tasks WHERE table_id = ? AND status <> 'completed'`,
  ).get(roomId);
  return task?.id ?? null;
}

/** Returns the id of the room's open cleaning task, creating it if needed. Hotels only. */
export function queueCleaning(roomId: string, userId: string | null): string | null {
  if (getSetting('businessType') !== 'hotel') return null;
  return transaction(() => {
    const room = getSpace(roomId);
    if (room?.status !== 'needs_bussing') return null;
    const open = getOpenTaskId(roomId);
    if (open) return open;

    // The cycle id is synced with the room, so every till derives the same task id from it.
    const cycle = room.cleaning_cycle ?? newId();
    sql('UPDATE tables SET cleaning_cycle = ? WHERE id = ?').run(cycle, roomId);
    const cover = sql<{ id: string }>(
      'SELECT id FROM table_sessions WHERE table_id = ? ORDER BY opened_at DESC LIMIT 1',
    ).get(roomId);
    const id = `hk-${cycle}`;
    const now = Date.now();
    sql(
      `INSERT INTO housekeeping_tasks (id, table_id, session_id, branch_id, kind, status, priority,
         note, checklist, created_by, created_at, updated_at)
       VALUES (?, ?, ?, ?, 'turnover', 'pending', 'normal', '', '{}', ?, ?, ?)`,
    ).run(id, roomId, cover?.id ?? null, currentBranch(), userId, now, now);
    sql(
      `INSERT INTO housekeeping_events (id, task_id, actor_id, actor_name, action, note, created_at)
       VALUES (?, ?, NULL, 'System', 'Cleaning requested', '', ?)`,
    ).run(newId(), id, now);
    return id;
  });
}
