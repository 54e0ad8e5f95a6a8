// Selects the seat that new lines are added to.

import { useCart } from '../../../features/cart/cart';
import { cx, IconButton, scrollSideways } from '../../../ui';

export const seatNumbers = (guests: number): number[] =>
  Array.from({ length: Math.max(1, guests) }, (_, i) => i + 1);

export interface SeatChipProps {
  label: string;
  active: boolean;
  count?: number;
  large?: boolean;
  onClick: () => void;
}

export function SeatChip({ label, active, count = 0, large, onClick }: SeatChipProps) {
  return (
    <button
      type="button"
      aria-pressed={active}
      onClick={onClick}
      className={cx(
        'control press reach shrink-0 rounded-full border px-3 font-semibold',
        large ? 'h-11 min-w-11 text-sm' : 'h-8 min-w-8 text-xs',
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
      {seatNumbers(guests).map((seat) => (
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
