// Picks the number of guests with one tap. Counts above the capacity stay available, but look different.
import { ChoiceCard, ControlGroup, cx } from '../../ui';

interface PartySizeProps {
  label: string;
  value: number;
  onChange: (count: number) => void;
  max: number;
  capacity: number;
  /** The grid's columns and row height. */
  className: string;
}

export function PartySize({ label, value, onChange, max, capacity, className }: PartySizeProps) {
  return (
    <ControlGroup label={label} className={cx('grid gap-2', className)}>
      {Array.from({ length: max }, (_, i) => i + 1).map((count) => (
        <ChoiceCard
          key={count}
          active={count === value}
          onClick={() => onChange(count)}
          className={cx(
            'text-center! text-lg font-bold aria-pressed:bg-brand aria-pressed:text-on-brand',
            count > capacity && 'border-dashed text-muted',
          )}
        >
          {count}
        </ChoiceCard>
      ))}
    </ControlGroup>
  );
}
