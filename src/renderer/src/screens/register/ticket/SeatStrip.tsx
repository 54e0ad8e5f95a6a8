// Selects the seat that new lines are added to.

import { useCart } from '../../../features/cart/cart';
import { Chip, IconButton, scrollSideways } from '../../../ui';

export const seatNumbers = (guests: number): number[] =>
  Array.from({ length: Math.max(1, guests) }, (_, i) => i + 1);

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
      className="flex min-w-0 items-center gap-2 overflow-x-auto overflow-y-hidden p-0.5 flat:order-3 flat:w-full [scrollbar-width:none]"
    >
      <span className="text-xs font-semibold text-muted">Seat</span>
      <Chip size="sm" active={activeSeat === null} onClick={() => setActiveSeat(null)}>
        Shared
      </Chip>
      {seatNumbers(guests).map((seat) => {
        const count = lines.filter((line) => line.seat === seat).length;
        return (
          <Chip
            key={seat}
            size="sm"
            active={activeSeat === seat}
            onClick={() => setActiveSeat(seat)}
          >
            {count > 0 ? `${seat} · ${count}` : seat}
          </Chip>
        );
      })}
      <IconButton
        icon="plus"
        size="sm"
        label="Add a seat"
        // A new seat must not push it away from the finger.
        className="sticky right-0 ml-auto"
        onClick={addSeat}
      />
    </fieldset>
  );
}
