// Creates a housekeeping task for a room that guests have left.
import { MAX_NOTE_CHARS } from '@shared/housekeeping';
import type { User } from '@shared/routes/staff';
import { sql, transaction } from '../../database/sql';
import { currentBranch } from '../core/active-branch';
import { sha256 } from '../core/credentials';
import { newId } from '../core/new-id';
import { getSetting } from '../core/settings';
import { type CoverRow, getSpace, isAtTable, isTable, type SpaceRow } from './listing';

export const taskIdOf = (cycle: string | null) => `hk-${cycle}`;
/** The same in SQL, for a row of `tables`. */
export const ROOM_TASK_ID = `'hk-' || cleaning_cycle`;

/**
 * Returns the id of the room's unapproved cleaning task, in any branch. Tills that were offline can
 * each have created one: only that of the room's present cycle counts.
 */
export function getOpenTaskId(roomId: string): string | null {
  const id = taskIdOf(getSpace(roomId)?.cleaning_cycle ?? null);
  const isOpen = sql(`SELECT 1 FROM housekeeping_tasks WHERE id = ? AND status <> 'completed'`);
  return isOpen.get(id) ? id : null;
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

const isUsed = (cycle: string): boolean =>
  sql('SELECT 1 FROM housekeeping_tasks WHERE id = ?').get(taskIdOf(cycle)) !== undefined;

/** Two tills that check out the same guests get the same cycle, and so create one task. */
function unusedCycle(roomId: string, coverId: string | null): string {
  for (let attempt = 1; ; attempt++) {
    const cycle = sha256(`${roomId}/${coverId}/${attempt}`).slice(0, 32);
    if (!isUsed(cycle)) return cycle;
  }
}

/** The guests who leave now: still open if they move, and maybe from another space themselves. */
const getLastCover = (spaceId: string): CoverRow | undefined =>
  sql<CoverRow>(
    `SELECT * FROM table_sessions WHERE table_id = ?
     ORDER BY closed_at IS NULL DESC, closed_at DESC LIMIT 1`,
  ).get(spaceId);

/**
 * Whether housekeeping cleans the space after its last guests. A hotel's restaurant can have a till of
 * its own: its tables are cleared there, but the guests of a room can also pay and leave there.
 */
export function isHousekept({ id, rate }: Pick<SpaceRow, 'id' | 'rate'>): boolean {
  const cover = getLastCover(id);
  if (cover && cover.rate !== null) return !isAtTable(cover);
  if (getSetting('businessType') !== 'hotel' || isTable(id)) return false;
  const restaurantBill = sql(
    `SELECT 1 FROM orders WHERE table_session_id = ? AND business_type <> 'hotel'`,
  );
  return rate > 0 || !cover || restaurantBill.get(cover.id) === undefined;
}

/**
 * Creates a pending task and returns its id, which follows from the room's cleaning cycle. A missing
 * cycle, or one already used, is replaced.
 */
export function createTask(
  roomId: string,
  roomCycle: string | null,
  userId: string | null,
): string {
  const coverId = getLastCover(roomId)?.id ?? null;
  const cycle = roomCycle && !isUsed(roomCycle) ? roomCycle : unusedCycle(roomId, coverId);
  sql('UPDATE tables SET cleaning_cycle = ? WHERE id = ?').run(cycle, roomId);
  const id = taskIdOf(cycle);
  const now = Date.now();
  sql(
    `INSERT INTO housekeeping_tasks (id, table_id, session_id, branch_id, kind, status, priority,
       note, checklist, created_by, created_at, updated_at)
     VALUES (?, ?, ?, ?, 'turnover', 'pending', 'normal', '', '{}', ?, ?, ?)`,
  ).run(id, roomId, coverId, currentBranch(), userId, now, now);
  addTaskEvent(id, null, 'Cleaning requested');
  return id;
}

/** Returns the id of the room's open cleaning task, creating it if needed; null for other spaces. */
export function queueCleaning(roomId: string, userId: string | null): string | null {
  return transaction(() => {
    const room = getSpace(roomId);
    if (room?.status !== 'needs_bussing' || !isHousekept(room)) return null;
    return getOpenTaskId(roomId) ?? createTask(roomId, room.cleaning_cycle, userId);
  });
}
