// Changes cleaning tasks: assignment, the steps from pending to approved, and preparation requests.
import {
  cleanChecklist,
  isChecklistDone,
  isReception,
  isWorker,
  MAX_NOTE_CHARS,
} from '@shared/housekeeping';
import type {
  AssignInput,
  HousekeepingTask,
  HousekeepingTaskStatus,
  Ok,
  PreparationInput,
  ProgressInput,
  Versioned,
} from '@shared/routes/housekeeping';
import type { User } from '@shared/routes/staff';
import { parseJson, trimmed } from '@shared/values';
import { sql, transaction } from '../../database/sql';
import { branchUsers } from '../accounts/branches';
import { listActiveUserRows, type UserRow } from '../accounts/users';
import { currentBranch } from '../core/active-branch';
import { audit } from '../core/audit';
import { addTaskEvent, createTask, getOpenTaskId, taskIdOf } from '../floor/cleaning';
import { getOpenCover, getSpace, type SpaceRow } from '../floor/listing';
import { assertReception } from './access';
import { requireTask } from './worklist';

/** The allowed steps, each with the action that it adds to the task's history. */
const STEPS: Record<HousekeepingTaskStatus, [to: HousekeepingTaskStatus, action: string][]> = {
  pending: [['in_progress', 'Cleaning started']],
  in_progress: [
    ['in_progress', 'Checklist saved'],
    ['inspection', 'Inspection requested'],
  ],
  inspection: [
    ['completed', 'Room approved'],
    ['in_progress', 'Reclean requested'],
  ],
  completed: [],
};

/**
 * Trims before cutting, so leading blanks don't use up the limit. A note of blanks becomes empty,
 * which counts as no explanation when a room is sent back.
 */
export const cleanNote = (text: unknown): string => trimmed(text).slice(0, MAX_NOTE_CHARS);

export function requireRoom(id: string): SpaceRow {
  const room = getSpace(id);
  if (!room) throw new Error('Choose an existing room.');
  return room;
}

/**
 * Each write to a task raises its version. If two screens show version 4, the first save makes it
 * 5 and the second, still sending 4, is refused instead of overwriting it. Call it inside the
 * transaction that writes, so nothing comes between the check and the update.
 */
function requireUnchanged({ id, version }: Versioned): HousekeepingTask {
  const task = requireTask(id);
  if (task.version !== version) {
    throw new Error('This task changed on another screen. Refresh and try again.');
  }
  return task;
}

/**
 * Searches the active staff of the current branch, so someone who has left or works elsewhere is
 * refused like an unknown id. The role is checked as well, since not everyone on that list does
 * cleaning.
 */
function requireAssignee(userId: string): UserRow {
  const user = branchUsers(listActiveUserRows(), currentBranch()).find(({ id }) => id === userId);
  if (!user || !isWorker(user.role)) {
    throw new Error('Choose an active housekeeping or reception staff member in this branch.');
  }
  return user;
}

/**
 * Replaces assignee, priority and note together, so a caller has to send the values it wants to
 * keep. The cleaning stage is not touched.
 */
export function assignTask(input: AssignInput, user: User): Ok {
  return transaction(() => {
    const task = requireUnchanged(input);
    if (task.status === 'completed') {
      throw new Error('Completed cleaning tasks cannot be reassigned.');
    }
    // An empty assignee is allowed and takes the task away from whoever had it.
    const assignee = input.assignedTo ? requireAssignee(input.assignedTo) : null;
    const { priority } = input;
    // The declared type doesn't hold at run time, so the value is checked before it is stored.
    if (priority !== 'normal' && priority !== 'urgent') {
      throw new Error('Choose normal or urgent priority.');
    }
    const note = cleanNote(input.note);
    const assignedTo = assignee?.id ?? null;
    sql(
      `UPDATE housekeeping_tasks SET assigned_to = ?, priority = ?, note = ?,
         version = version + 1, updated_at = ? WHERE id = ?`,
    ).run(assignedTo, priority, note, Date.now(), task.id);
    // Reads like "Unassigned; urgent; Sea view" in the task's history.
    const summary = `${assignee?.name ?? 'Unassigned'}; ${priority}; ${note}`;
    addTaskEvent(task.id, user, 'Assignment updated', summary);
    audit(user.id, 'housekeeping.assigned', 'table', task.table_id, {
      taskId: task.id,
      assignedTo,
    });
    return { ok: true };
  });
}

/**
 * Runs when a task is approved, inside the caller's transaction: an error here also undoes the
 * approval.
 */
function releaseRoom(task: HousekeepingTask): void {
  const room = getSpace(task.table_id);
  if (!room) throw new Error('This room has been removed.');
  // A second task for the same guests, from a till that was offline, says nothing about the room.
  if (task.id !== taskIdOf(room.cleaning_cycle)) return;
  // Comes after the comparison of tasks, so a leftover task can be completed even with guests in
  // the room. The task that holds the room can't.
  if (getOpenCover(room.id)) {
    throw new Error('Guests are still checked in. Complete checkout before releasing the room.');
  }
  // Ends the cleaning cycle. A booked room goes back to reserved and not to available, or the
  // booking would not show in its status.
  sql('UPDATE tables SET cleaning_cycle = NULL, status = ? WHERE id = ?').run(
    room.booking_name ? 'reserved' : 'available',
    room.id,
  );
}

/**
 * Moves a task one step along STEPS. Reception may do this for any task, other staff just for
 * their own. The room is released in the same transaction as the approval, so one can't happen
 * without the other.
 */
export function progressTask(input: ProgressInput, user: User): Ok {
  return transaction(() => {
    const task = requireUnchanged(input);
    if (!isReception(user.role) && task.assigned_to !== user.id) {
      throw new Error('Only the assigned cleaner can update this task.');
    }
    const { status } = input;
    // Looks for the wanted stage among the steps from the present one. From pending to inspection
    // there is none, so action stays undefined and the step is refused. A completed task has no
    // steps at all.
    const [, action] = STEPS[task.status].find(([to]) => to === status) ?? [];
    if (!action)
      throw new Error('That cleaning stage is no longer available. Refresh the worklist.');
    // The assigned cleaner has passed the check above, but may not approve or send back their own
    // work.
    if (task.status === 'inspection') assertReception(user);
    // Without a checklist in the input the stored one counts, so an approval doesn't have to send
    // it again.
    const checklist = cleanChecklist(input.checklist ?? parseJson(task.checklist));
    // An unfinished list can be saved while cleaning goes on. Both asking for inspection and
    // approving need all of it.
    if (status !== 'in_progress' && !isChecklistDone(checklist)) {
      throw new Error('Complete every cleaning check before requesting inspection.');
    }
    const note = cleanNote(input.note);
    if (task.status === 'inspection' && status === 'in_progress' && !note) {
      throw new Error('Explain what needs to be cleaned again.');
    }
    // Before the task is written: if guests are still in the room this throws, and the task stays
    // in inspection.
    if (status === 'completed') releaseRoom(task);

    // Read once, so that a completed task has the same time in both columns.
    const now = Date.now();
    sql(
      `UPDATE housekeeping_tasks SET status = ?, checklist = ?, version = version + 1,
         updated_at = ?, completed_at = ? WHERE id = ?`,
    ).run(status, JSON.stringify(checklist), now, status === 'completed' ? now : null, task.id);
    // The note goes into the history alone. The task keeps the note from its assignment.
    addTaskEvent(task.id, user, action, note);
    audit(user.id, 'housekeeping.progress', 'table', task.table_id, { taskId: task.id, status });
    return { ok: true };
  });
}

/** Takes an empty room off the board until it has been cleaned. */
export function requestPreparation(input: PreparationInput, user: User): { id: string } {
  // Both refusals come before the first write. A second open task would leave two assignments for
  // one room.
  return transaction(() => {
    const room = requireRoom(input.tableId);
    if (getOpenCover(room.id)) throw new Error('Guests are still checked in to this room.');
    if (getOpenTaskId(room.id)) {
      throw new Error('This room already has a cleaning task. Update that assignment instead.');
    }
    sql(`UPDATE tables SET status = 'needs_bussing' WHERE id = ?`).run(room.id);
    const id = createTask(room.id, null, user.id);
    const note = cleanNote(input.note);
    // The task already exists at this point and is turned into a preparation here. A priority
    // other than urgent becomes normal, where assignTask would refuse it.
    sql(
      `UPDATE housekeeping_tasks SET kind = 'preparation', note = ?, priority = ?,
         version = version + 1 WHERE id = ?`,
    ).run(note, input.priority === 'urgent' ? 'urgent' : 'normal', id);
    addTaskEvent(id, user, 'Preparation requested', note);
    return { id };
  });
}
