// What every line of a ticket can be given, whether or not its product has options.
import { grossAmount } from '@shared/line-amounts';
import type { CartLine } from '@shared/routes/orders';
import { useCart } from '../../../features/cart/cart';
import { money } from '../../../lib/format';
import { Chip, ControlGroup, NumberField } from '../../../ui';
import { seatNumbers } from './SeatStrip';

interface SeatFieldProps {
  value: number | null;
  onChange: (seat: number | null) => void;
}

export function SeatField({ value, onChange }: SeatFieldProps) {
  const guests = useCart((cart) => cart.guests);
  return (
    <ControlGroup label="Seat">
      {[null, ...seatNumbers(Math.max(guests, value ?? 0))].map((option) => (
        <Chip key={option} size="lg" active={option === value} onClick={() => onChange(option)}>
          {option ?? 'Shared'}
        </Chip>
      ))}
    </ControlGroup>
  );
}

interface LineDiscountFieldProps {
  line: CartLine;
  /** Undefined until it is typed: till then, the line's discount follows its quantity and options. */
  value: number | undefined;
  onChange: (amount: number) => void;
}

export function LineDiscountField({ line, value, onChange }: LineDiscountFieldProps) {
  return (
    <NumberField
      label="Line discount"
      step={0.01}
      placeholder="0.00"
      max={grossAmount(line)}
      hint={`Taken off this line before tax. At most ${money(grossAmount(line))}.`}
      value={value ?? line.discount}
      onChange={onChange}
    />
  );
}
