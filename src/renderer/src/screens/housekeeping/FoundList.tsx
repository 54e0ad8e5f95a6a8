// The register of found property, as one card for each item.
import type { FoundItem } from '@shared/routes/housekeeping';
import { dateTime } from '../../lib/format';
import { Badge, Button } from '../../ui';

interface FoundListProps {
  items: FoundItem[];
  busy: boolean;
  onOpenTask: (id: string) => void;
  /** Without it, no item offers to record its collection. */
  onCollect?: (item: FoundItem) => void;
}

function FoundCard({ item, busy, onOpenTask, onCollect }: FoundListProps & { item: FoundItem }) {
  const { description, status, task_id: taskId } = item;
  return (
    <li className="flex min-w-0 flex-col gap-3 rounded-card border border-line bg-surface p-4 wrap-anywhere shadow-card">
      <div className="flex gap-4 narrow:flex-col narrow:gap-3">
        {item.photo_data && (
          <img
            src={item.photo_data}
            alt={description}
            loading="lazy"
            className="size-32 shrink-0 rounded-field bg-raised object-contain narrow:h-44 narrow:w-full"
          />
        )}
        <div className="flex min-w-0 flex-1 flex-col gap-1">
          <header className="flex items-start justify-between gap-3">
            <h2 className="text-base leading-snug font-bold">{description}</h2>
            <Badge tone={status === 'returned' ? 'success' : 'warn'} className="capitalize">
              {status}
            </Badge>
          </header>
          <p className="font-medium">
            {item.room} · {item.location}
          </p>
          <p className="text-muted">Found {dateTime(item.found_at)}</p>
          {item.guest_name && <p className="text-muted">Stay: {item.guest_name}</p>}
          {item.claimant && (
            <p className="font-medium text-brand-ink">Collected by: {item.claimant}</p>
          )}
        </div>
      </div>
      <footer className="mt-auto flex flex-wrap justify-end gap-2 empty:hidden narrow:*:flex-auto narrow:*:px-3">
        {taskId && (
          <Button disabled={busy} onClick={() => onOpenTask(taskId)}>
            View cleaning task
          </Button>
        )}
        {onCollect && status === 'stored' && (
          <Button variant="soft" disabled={busy} onClick={() => onCollect(item)}>
            Record collection
          </Button>
        )}
      </footer>
    </li>
  );
}

export function FoundList(props: FoundListProps) {
  return (
    <ul className="grid grid-cols-1 gap-4 lg:grid-cols-2">
      {props.items.map((item) => (
        <FoundCard key={item.id} {...props} item={item} />
      ))}
    </ul>
  );
}
