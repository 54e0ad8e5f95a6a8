// The three price fields of a room.
import { currencySymbol } from '../../lib/format';
import { Input } from '../../ui';
import { countOf } from './labels';
import type { PriceTexts } from './room';

export interface PricingFieldsProps {
  value: PriceTexts;
  onChange: (value: PriceTexts) => void;
  /** The number of guests that the room sleeps. */
  capacity?: number;
  /** For editing many rooms, where an empty field leaves each room's own price. */
  blankMeansKeep?: boolean;
}

export function PricingFields({ value, onChange, capacity, blankMeansKeep }: PricingFieldsProps) {
  const field = (key: keyof PriceTexts, label: string, hint: string) => (
    <Input
      label={`${label} (${currencySymbol().trim()})`}
      hint={hint}
      error={Number.isNaN(Number(value[key])) ? 'This is not a number and counts as 0.' : null}
      inputMode="decimal"
      placeholder={blankMeansKeep ? 'Leave blank to keep' : '0'}
      value={value[key]}
      onChange={({ target }) => onChange({ ...value, [key]: target.value.replace(/[^\d.]/g, '') })}
    />
  );
  return (
    <div className="grid grid-cols-3 gap-4 narrow:grid-cols-1">
      {field(
        'rate',
        'Room price per night',
        capacity ? `Covers ${countOf(capacity, 'guest')}.` : 'What one night costs.',
      )}
      {field(
        'extraPersonRate',
        'Extra person, per night',
        'Added for every guest above what the room sleeps.',
      )}
      {field(
        'hourlyRate',
        'Late check-out, per hour',
        'Added for each hour a guest stays past check-out.',
      )}
    </div>
  );
}
