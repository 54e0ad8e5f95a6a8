// What the board shows when there is no space, or none passes the filters.
import { statusLabel } from '../../features/spaces';
import { api } from '../../lib/api';
import { toast, useAction } from '../../state';
import { Button, EmptyState } from '../../ui';
import type { BoardFilter } from './board';
import { useFloor } from './use-floor';

interface EmptyBoardProps {
  filter: BoardFilter;
  hasSpaces: boolean;
  onAdd: () => void;
  reload: () => Promise<void>;
}

export function EmptyBoard({ filter, hasSpaces, onAdd, reload }: EmptyBoardProps) {
  const { words, many, canEdit } = useFloor();
  const loadSample = useAction(() => api.tables.seedSample(), {
    failure: 'Could not load the sample.',
    async onDone({ created }) {
      await reload();
      toast.success(
        'Sample layout loaded.',
        `${created} ${many} created — edit or remove any of them.`,
      );
    },
  });

  if (hasSpaces) {
    const place = filter.zone ? ` in ${filter.zone}` : '';
    const title = filter.status
      ? `No ${many}${place} are ${statusLabel(filter.status, words).toLowerCase()} right now`
      : `No ${many}${place}`;
    return <EmptyState icon="table" className="flex-1" title={title} />;
  }
  return (
    <EmptyState
      icon="table"
      className="flex-1"
      title={`No ${many} yet`}
      detail={
        canEdit
          ? `Add the ${many} this shop books and they appear here. You can lay down a numbered run in one go, then rename anything.`
          : `A manager needs to set the ${many} up before bookings can be taken.`
      }
      action={
        canEdit && (
          <div className="flex flex-wrap justify-center gap-2.5">
            <Button variant="primary" icon="plus" onClick={onAdd}>
              Add {many}
            </Button>
            <Button icon="sparkle" loading={loadSample.busy} onClick={loadSample.run}>
              Load a sample layout
            </Button>
          </div>
        )
      }
    />
  );
}
