// Selects the seat that new lines are added to.

import { useCart } from '../../../features/cart/cart';
import { cx, IconButton, scrollSideways } from '../../../ui';

export interface SeatChipProps {
  label: string;
  active: boolean;
  count?: number;
  onClick: () => void;
}

export function SeatChip({ label, active, count = 0, onClick }: SeatChipProps) {
  return (
    <button
      type="button"
      aria-pressed={active}
      onClick={onClick}
      className={cx(
        'control press reach h-8 shrink-0 rounded-full border px-3 text-xs font-semibold',
        active ? 'border-brand bg-brand text-on-brand' : 'border-line bg-surface text-muted',
      )}
    >
      {label}
      {count > 0 && ` · ${count}`}
    </button>
  );
}

export function SeatStrip() {
  const lines = useCart((cart) => cart.lines);
  const guests = useCart((cart) => cart.guests);
  const activeSeat = useCart((cart) => cart.activeSeat);
  const { setActiveSeat, setTable } = useCart.getState();

  function addSeat() {
    const { tableSessionId, tableLabel } = useCart.getState();
    setTable(tableSessionId, tableLabel, guests + 1);
  }

  return (
    <fieldset
      aria-label="Seats"
      onWheel={scrollSideways}
      className="flex min-w-0 items-center gap-2 overflow-x-auto overflow-y-hidden p-0.5 [scrollbar-width:none]"
    >
      <span className="text-xs font-semibold text-muted">Seat</span>
      <SeatChip label="Shared" active={activeSeat === null} onClick={() => setActiveSeat(null)} />
      {Array.from({ length: Math.max(1, guests) }, (_, i) => i + 1).map((seat) => (
        <SeatChip
          key={seat}
          label={String(seat)}
          active={activeSeat === seat}
          count={lines.filter((line) => line.seat === seat).length}
          onClick={() => setActiveSeat(seat)}
        />
      ))}
      <IconButton icon="plus" size="sm" label="Add a seat" onClick={addSeat} />
    </fieldset>
  );
}
