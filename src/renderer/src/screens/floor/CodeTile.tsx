// A space's code in the colour of its state. A restaurant table is drawn with its chairs.
import type { Table, TableStatus } from '@shared/routes/tables';
import { cx } from '../../ui';
import { useFloor } from './use-floor';

const TILE: Record<TableStatus, string> = {
  available: 'bg-brand-soft text-brand-ink',
  occupied: 'bg-ink text-surface',
  bill_requested: 'bg-warn text-surface',
  reserved: 'bg-info text-surface',
  needs_bussing: 'bg-danger text-surface',
};

const MAX_CHAIRS = 12;

/** One side of the table. Guests take the two sides in turn. */
function Chairs({ table, side }: { table: Table; side: 0 | 1 }) {
  const chairs = [...Array(Math.min(table.seats, MAX_CHAIRS)).keys()];
  return (
    <span className="flex h-1.5 justify-center gap-1 px-1.5">
      {chairs
        .filter((chair) => chair % 2 === side)
        .map((chair) => (
          <span
            key={chair}
            className={cx(
              'w-4 rounded-full',
              chair < (table.session?.guests ?? 0) ? TILE[table.status] : 'bg-ink/15',
            )}
          />
        ))}
    </span>
  );
}

export function CodeTile({ table }: { table: Table }) {
  const hasChairs = useFloor().profile.id === 'restaurant';
  const { code, status } = table;
  return (
    <span className="flex w-16 shrink-0 flex-col gap-[3px]">
      {hasChairs && <Chairs table={table} side={0} />}
      <span
        className={cx(
          'grid place-items-center rounded-field px-0.5 text-center font-extrabold tracking-tight wrap-anywhere',
          hasChairs ? 'h-11' : 'h-14',
          code.length <= 3 ? 'text-[1.375rem]' : code.length <= 4 ? 'text-lg' : 'text-xs/3',
          TILE[status],
        )}
      >
        {code}
      </span>
      {hasChairs && <Chairs table={table} side={1} />}
    </span>
  );
}
