// One zone of the board: its heading with counts, and the grid of its cards.
import type { ReactNode } from 'react';
import { Button, cx, Icon, Skeleton } from '../../ui';
import { countIn, takenLabel, type Zone } from './board';
import { useFloor } from './use-floor';

const GRID = 'grid grid-cols-[repeat(auto-fill,minmax(12.5rem,1fr))] gap-2.5';

interface ZoneSectionProps {
  zone: Zone;
  onAdd: () => void;
  onEditAll: () => void;
  children: ReactNode;
}

export function ZoneSection({ zone, onAdd, onEditAll, children }: ZoneSectionProps) {
  const { words, isHotel, canEdit } = useFloor();
  return (
    <section aria-label={zone.name}>
      <header className="sticky top-0 z-1 -mx-1 mb-2 flex min-h-9 flex-wrap items-center gap-x-2.5 bg-bg px-1 narrow:static">
        <Icon name={isHotel ? 'layers' : 'table'} size={17} className="text-muted" />
        <h2 className="min-w-0 truncate text-base font-bold text-ink">{zone.name}</h2>
        <p className="mr-auto text-xs text-muted">
          {countIn(zone.tables, 'available')} free · {takenLabel(zone.tables, words)}
        </p>
        {canEdit && isHotel && (
          <Button size="sm" variant="plain" icon="pencil" onClick={onEditAll}>
            Edit all rooms
          </Button>
        )}
        {canEdit && (
          <Button size="sm" variant="plain" icon="plus" onClick={onAdd}>
            Add
          </Button>
        )}
      </header>
      <ul className={GRID}>{children}</ul>
    </section>
  );
}

export function BoardPlaceholder() {
  return (
    <div role="status" aria-label="Loading" className={cx('fade-in-late', GRID)}>
      {[...Array(9).keys()].map((card) => (
        <Skeleton key={card} className="h-32" />
      ))}
    </div>
  );
}
