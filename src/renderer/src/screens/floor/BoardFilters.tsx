// The chips that narrow the board to one zone or one state.
import { TABLE_STATUSES, type Table } from '@shared/routes/tables';
import { STATUS, statusLabel } from '../../features/spaces';
import { Button, Chip, cx, Dot } from '../../ui';
import { type BoardFilter, countIn, type Zone } from './board';
import { useFloor } from './use-floor';

interface BoardFiltersProps {
  tables: readonly Table[];
  zones: readonly Zone[];
  value: BoardFilter;
  onChange: (value: BoardFilter) => void;
}

export function BoardFilters({ tables, zones, value, onChange }: BoardFiltersProps) {
  const { words } = useFloor();
  const zoneChip = (zone: string | null, text: string) => (
    <Chip key={zone} active={zone === value.zone} onClick={() => onChange({ ...value, zone })}>
      {text}
    </Chip>
  );
  return (
    <div className="flex w-full flex-col gap-1">
      {/* One scrolling row, so that a hotel with many floors leaves room for the board. */}
      <div className="-m-1 flex gap-2 overflow-x-auto p-1 pb-2">
        {zoneChip(null, `All ${words.zone.toLowerCase()}s (${tables.length})`)}
        {zones.map(({ name, tables }) =>
          zoneChip(name, `${name} · ${countIn(tables, 'available')}/${tables.length} free`),
        )}
      </div>
      <div className="flex flex-wrap items-center gap-x-0.5">
        {TABLE_STATUSES.map((status) => {
          const isOn = status === value.status;
          const label = statusLabel(status, words);
          return (
            <button
              type="button"
              key={status}
              aria-pressed={isOn}
              title={isOn ? 'Show every state again' : `Show only ${label.toLowerCase()}`}
              onClick={() => onChange({ ...value, status: isOn ? null : status })}
              className={cx(
                'control press reach flex h-8 items-center gap-1.5 rounded-full border px-2 text-xs font-semibold',
                isOn ? 'border-ink bg-surface' : 'border-transparent hover:bg-ink/5',
              )}
            >
              <Dot tone={STATUS[status].dot} className="scale-125" />
              {label} · {countIn(tables, status)}
            </button>
          );
        })}
        {value.status && (
          <Button size="sm" variant="plain" onClick={() => onChange({ ...value, status: null })}>
            Show all
          </Button>
        )}
      </div>
    </div>
  );
}
