// Tells each user which tasks and found items have changed since they last marked them read.
import { DAY_MS } from '@shared/days';
import { isReception } from '@shared/housekeeping';
import type { HousekeepingNotices, Ok, ReadMarks } from '@shared/routes/housekeeping';
import type { User } from '@shared/routes/staff';
import { sql } from '../../database/sql';
import { currentBranch } from '../core/active-branch';
import { assertReception } from './access';
import { OPEN_STATUSES, ROOM_NAME, requireTask } from './worklist';

const MAX_NOTICES = 100;

/** Otherwise a new employee, or a new till, would announce every room that was ever approved. */
const APPROVAL_NOTICE_MS = 7 * DAY_MS;

/** Reception hears about everything in the branch; cleaners only about their own tasks. */
export function listNotices(user: User): HousekeepingNotices {
  const seesAll = isReception(user.role);
  const tasks = sql<HousekeepingNotices['tasks'][number]>(
    `SELECT t.id, COALESCE(${ROOM_NAME}, 'Room') AS room, t.status, t.version
     FROM (
       SELECT * FROM housekeeping_tasks WHERE branch_id = @branch AND status IN (${OPEN_STATUSES})
       UNION ALL
       SELECT * FROM housekeeping_tasks
       WHERE branch_id = @branch AND status = 'completed' AND updated_at > @since
     ) t
     LEFT JOIN housekeeping_reads seen ON seen.user_id = @user AND seen.task_id = t.id
     LEFT JOIN tables r ON r.id = t.table_id
     WHERE t.version > COALESCE(seen.version, 0) AND (@seesAll OR t.assigned_to = @user)
     ORDER BY t.updated_at DESC LIMIT ${MAX_NOTICES}`,
  ).all({
    user: user.id,
    branch: currentBranch(),
    seesAll: Number(seesAll),
    since: Date.now() - APPROVAL_NOTICE_MS,
  });
  if (!seesAll) return { tasks, properties: [] };
  const properties = sql<HousekeepingNotices['properties'][number]>(
    `SELECT f.id, f.description, f.version FROM found_property f
     LEFT JOIN housekeeping_property_reads seen ON seen.user_id = ? AND seen.item_id = f.id
     WHERE f.branch_id = ? AND f.version > COALESCE(seen.version, 0)
     ORDER BY f.found_at DESC LIMIT ${MAX_NOTICES}`,
  ).all(user.id, currentBranch());
  return { tasks, properties };
}

const isShortList = (value: unknown) => Array.isArray(value) && value.length <= MAX_NOTICES;
const isVersion = (version: number) => Number.isInteger(version) && version >= 1;

/** A mark never goes back, and never past the record's version, which would hide later changes. */
export function markNoticesRead({ tasks, properties = [] }: ReadMarks, user: User): Ok {
  if (!isShortList(tasks)) throw new Error('Invalid notification list.');
  for (const { id, version } of tasks) {
    if (!isVersion(version)) throw new Error('Invalid notification version.');
    sql(
      `INSERT INTO housekeeping_reads (user_id, task_id, version) VALUES (?, ?, ?)
       ON CONFLICT (user_id, task_id) DO UPDATE SET version = MAX(version, excluded.version)`,
    ).run(user.id, id, Math.min(version, requireTask(id).version));
  }

  if (!isShortList(properties)) throw new Error('Invalid property notification list.');
  for (const { id, version } of properties) {
    assertReception(user);
    const item = sql<{ version: number }>(
      'SELECT version FROM found_property WHERE id = ? AND branch_id = ?',
    ).get(id, currentBranch());
    if (!item || !isVersion(version)) throw new Error('Invalid property notification.');
    sql(
      `INSERT INTO housekeeping_property_reads (user_id, item_id, version) VALUES (?, ?, ?)
       ON CONFLICT (user_id, item_id) DO UPDATE SET version = MAX(version, excluded.version)`,
    ).run(user.id, id, Math.min(version, item.version));
  }
  return { ok: true };
}
