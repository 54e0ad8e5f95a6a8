// The steps that a cleaning task has gone through, oldest first.
import type { HousekeepingTask } from '@shared/routes/housekeeping';
import { quiet } from '../../lib/api';
import { dateTime } from '../../lib/format';
import { useLoad } from '../../state';
import { Dot, Loaded, SkeletonRows } from '../../ui';

export function TaskHistory({ task: { id, version } }: { task: HousekeepingTask }) {
  const history = useLoad(() => quiet('housekeeping:history', { id }), [id, version], {
    discardStale: true,
  });
  return (
    <section className="min-w-0">
      <h3 className="mb-2 text-xs font-semibold text-muted">History</h3>
      <Loaded load={history} placeholder={<SkeletonRows count={2} rowClassName="h-10" />}>
        {(events) => (
          <ol>
            {events.map((event, index) => (
              <li key={event.id} className="group flex gap-3">
                <span className="flex flex-col items-center gap-1 pt-1.5">
                  <Dot tone={index === events.length - 1 ? 'brand' : 'muted'} />
                  <span className="w-px flex-1 bg-line group-last:hidden" />
                </span>
                <div className="min-w-0 pb-3 wrap-anywhere group-last:pb-0">
                  <p className="font-semibold">
                    {event.action} · {event.actor_name}
                  </p>
                  <p className="text-xs text-muted">{dateTime(event.created_at)}</p>
                  {/* An assignment without a note ends in its separator. */}
                  {event.note && <p className="mt-0.5">{event.note.replace(/; $/, '')}</p>}
                </div>
              </li>
            ))}
          </ol>
        )}
      </Loaded>
    </section>
  );
}
