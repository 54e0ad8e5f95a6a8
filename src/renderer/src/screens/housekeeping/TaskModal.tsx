// One cleaning task: its assignment, its checklist, the next steps and its history.
import {
  CLEANING_CHECKS,
  cleanChecklist,
  isChecklistDone,
  isReception,
  MAX_NOTE_CHARS,
} from '@shared/housekeeping';
import type {
  HousekeepingPriority,
  HousekeepingTask,
  HousekeepingTaskStatus,
} from '@shared/routes/housekeeping';
import type { User } from '@shared/routes/staff';
import { parseJson } from '@shared/values';
import { call } from '../../lib/api';
import { useDraft, useLastValue } from '../../state';
import { Button, Checkbox, cx, Modal, Notice, Select, Textarea } from '../../ui';
import { type Step, TASK_STATUS } from './housekeeping';
import { TaskHistory } from './TaskHistory';

const PRIORITIES = [
  { value: 'normal', label: 'Normal' },
  { value: 'urgent', label: 'Urgent' },
];

interface NextStep {
  label: string;
  to: HousekeepingTaskStatus;
  needs?: 'checks' | 'note';
}

/** The last button of each list is the main one. */
const NEXT_STEPS: Record<HousekeepingTaskStatus, NextStep[]> = {
  pending: [{ label: 'Start cleaning', to: 'in_progress' }],
  in_progress: [
    { label: 'Save checklist', to: 'in_progress' },
    { label: 'Request inspection', to: 'inspection', needs: 'checks' },
  ],
  inspection: [
    { label: 'Request reclean', to: 'in_progress', needs: 'note' },
    { label: 'Approve and release room', to: 'completed' },
  ],
  completed: [],
};

interface TaskModalProps {
  /** The modal is open while this is set. */
  task: HousekeepingTask | null;
  user: User;
  staff: Pick<User, 'id' | 'name'>[];
  step: Step;
  onReload: (id: string) => void;
  onClose: () => void;
}

export function TaskModal(props: TaskModalProps) {
  const task = useLastValue(props.task);
  return task && <TaskForm {...props} task={task} open={props.task !== null} />;
}

function TaskForm(props: TaskModalProps & { task: HousekeepingTask; open: boolean }) {
  const { task, open, user, staff, step, onReload, onClose } = props;
  const { id, version, status } = task;
  const form = useDraft(
    {
      assignedTo: task.assigned_to ?? '',
      priority: task.priority,
      note: task.note,
      checklist: cleanChecklist(parseJson(task.checklist)),
    },
    { id: `${id}/${version}`, open },
  );
  const { assignedTo, priority, note, checklist } = form.values;
  const atReception = isReception(user.role);
  const canProgress = atReception || (task.assigned_to === user.id && status !== 'inspection');
  const nextSteps = canProgress ? NEXT_STEPS[status] : [];
  const isMet = { checks: isChecklistDone(checklist), note: note.trim() !== '' };
  // Without an option of their own, an assignee who has left would show as "Unassigned".
  const hasLeft = task.assigned_to !== null && !staff.some(({ id }) => id === task.assigned_to);

  const assign = () =>
    call('housekeeping:assign', { id, version, assignedTo: assignedTo || null, priority, note });
  const progress = (to: HousekeepingTaskStatus) =>
    call('housekeeping:progress', { id, version, status: to, checklist, note });

  const buttons = nextSteps.map(({ label, to, needs }, index) => (
    <Button
      key={label}
      variant={index === nextSteps.length - 1 ? 'primary' : 'ghost'}
      className="h-11! narrow:flex-auto"
      disabled={step.busy || (needs && !isMet[needs])}
      onClick={() => step.run(() => progress(to))}
    >
      {label}
    </Button>
  ));

  return (
    <Modal
      open={open}
      onClose={onClose}
      dismissible={!step.busy}
      size={status === 'completed' ? 'md' : 'lg'}
      icon={TASK_STATUS[status].icon}
      title={`${task.room} — ${TASK_STATUS[status].label}`}
      footer={buttons.length > 0 && buttons}
    >
      {step.error && (
        <Notice
          tone="danger"
          className="mb-4"
          action={
            <Button size="sm" icon="refresh" disabled={step.busy} onClick={() => onReload(id)}>
              Reload task
            </Button>
          }
        >
          {step.error}
        </Notice>
      )}
      <div className={cx('grid gap-6', status !== 'completed' && 'md:grid-cols-[3fr_2fr]')}>
        {status !== 'completed' && (
          <div className="flex min-w-0 flex-col gap-3">
            {!canProgress && (
              <Notice>
                {status === 'inspection'
                  ? 'Reception inspects this room next.'
                  : 'Only the assigned cleaner can update this task. Reception assigns it.'}
              </Notice>
            )}
            {atReception && (
              <div className="grid grid-cols-[3fr_2fr] gap-3">
                <Select
                  label="Assigned staff"
                  options={[
                    { value: '', label: 'Unassigned' },
                    ...staff.map(({ id, name }) => ({ value: id, label: name })),
                    ...(hasLeft
                      ? [{ value: task.assigned_to ?? '', label: task.assignee ?? '—' }]
                      : []),
                  ]}
                  {...form.field('assignedTo')}
                />
                <Select
                  label="Priority"
                  options={PRIORITIES}
                  value={priority}
                  onChange={({ target }) =>
                    form.set({ priority: target.value as HousekeepingPriority })
                  }
                />
              </div>
            )}
            <Textarea
              label="Notes / inspection feedback"
              hint={
                nextSteps.some(({ needs }) => needs === 'note')
                  ? 'Needed to request a reclean.'
                  : undefined
              }
              rows={2}
              disabled={!canProgress}
              maxLength={MAX_NOTE_CHARS}
              {...form.field('note')}
            />
            {atReception && (
              <Button
                variant="soft"
                icon="save"
                className="self-start"
                disabled={step.busy}
                onClick={() => step.run(assign)}
              >
                Save assignment and notes
              </Button>
            )}
            <fieldset
              disabled={!canProgress || status !== 'in_progress'}
              className="mt-1 grid grid-cols-2 gap-2 narrow:grid-cols-1"
            >
              <legend className="mb-1.5 text-xs font-semibold text-muted">
                Cleaning checklist
              </legend>
              {CLEANING_CHECKS.map((check) => (
                <Checkbox
                  key={check}
                  checked={checklist[check] === true}
                  onChange={(isDone) => form.set({ checklist: { ...checklist, [check]: isDone } })}
                  className="h-12 rounded-field border border-line px-3.5 has-checked:border-brand/40 has-checked:bg-brand-soft"
                >
                  {check}
                </Checkbox>
              ))}
            </fieldset>
          </div>
        )}
        <TaskHistory task={task} />
      </div>
    </Modal>
  );
}
