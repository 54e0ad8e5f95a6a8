// The cleaning tasks, as one card for each room.
import type { HousekeepingTask } from '@shared/routes/housekeeping';
import { dateTime } from '../../lib/format';
import { Avatar, Badge, Button, cx, EmptyState, Icon } from '../../ui';
import { TASK_STATUS } from './housekeeping';

interface TaskListProps {
  tasks: HousekeepingTask[];
  isHistory: boolean;
  busy: boolean;
  onOpen: (task: HousekeepingTask) => void;
}

function TaskCard({ task, isHistory, busy, onOpen }: TaskListProps & { task: HousekeepingTask }) {
  const { label, icon, tile } = TASK_STATUS[task.status];
  const isUrgent = task.priority === 'urgent';
  const assignee = task.assignee ?? 'Unassigned';
  return (
    <li
      className={cx(
        'flex min-w-0 flex-col gap-3 rounded-card border bg-surface p-4 wrap-anywhere shadow-card',
        isUrgent && !isHistory ? 'border-danger/50' : 'border-line',
      )}
    >
      <header className="flex items-center gap-3">
        <span className={cx('grid size-10 shrink-0 place-items-center rounded-field', tile)}>
          <Icon name={icon} size={19} />
        </span>
        <h2 className="min-w-0 flex-1 text-lg leading-tight font-bold">{task.room}</h2>
        <Badge tone={isUrgent ? 'danger' : task.status === 'inspection' ? 'warn' : 'muted'}>
          {isUrgent ? 'Urgent' : label}
        </Badge>
      </header>
      <p className="flex items-center gap-2.5 font-medium">
        <Avatar name={assignee} src={task.assignee_photo} size={32} />
        {label} / {assignee}
      </p>
      {task.guest_name && <p className="text-muted">Stay: {task.guest_name}</p>}
      {task.note && <p className="rounded-field bg-raised px-3 py-2">{task.note}</p>}
      <footer className="mt-auto flex items-center justify-between gap-3">
        <p className="text-xs text-balance text-muted">Updated {dateTime(task.updated_at)}</p>
        <Button variant={isHistory ? 'ghost' : 'soft'} disabled={busy} onClick={() => onOpen(task)}>
          {isHistory ? 'View history' : 'Open task'}
        </Button>
      </footer>
    </li>
  );
}

export function TaskList(props: TaskListProps) {
  if (props.tasks.length === 0) {
    return (
      <EmptyState
        icon="check"
        title={props.isHistory ? 'No completed tasks' : 'No cleaning tasks waiting'}
        detail="Checkout automatically adds a room to the cleaning worklist."
      />
    );
  }
  return (
    <ul className="grid grid-cols-1 gap-4 md:grid-cols-2 xl:grid-cols-3">
      {props.tasks.map((task) => (
        <TaskCard key={task.id} {...props} task={task} />
      ))}
    </ul>
  );
}
