// The three price fields of a room.

import { plural } from '@shared/words';
import { currencySymbol } from '../../lib/format';
import { Input, type InputProps } from '../../ui';
import { isMistyped, type PriceTexts } from './room';

export interface PricingFieldsProps {
  value: PriceTexts;
  onChange: (value: PriceTexts) => void;
  /** The number of guests that the room sleeps. */
  capacity?: number;
  /** For the bulk editor: rooms keep their prices wherever a field is left empty. */
  blankMeansKeep?: boolean;
}

interface PriceFieldProps extends Pick<InputProps, 'label' | 'hint' | 'placeholder'> {
  value: string;
  onChange: (text: string) => void;
}

/** A number field, so that the decimal comma of the browser's language is understood. */
export function PriceField({ value, onChange, placeholder = '0', ...rest }: PriceFieldProps) {
  return (
    <Input
      {...rest}
      error={isMistyped(value) ? 'A price cannot be negative.' : null}
      type="number"
      inputMode="decimal"
      min={0}
      step={0.01}
      placeholder={placeholder}
      value={value}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}

export function PricingFields({ value, onChange, capacity, blankMeansKeep }: PricingFieldsProps) {
  const field = (key: keyof PriceTexts, label: string, hint: string) => (
    <PriceField
      label={`${label} (${currencySymbol().trim()})`}
      hint={hint}
      placeholder={blankMeansKeep ? 'Leave blank to keep' : undefined}
      value={value[key]}
      onChange={(text) => onChange({ ...value, [key]: text })}
    />
  );
  return (
    <div className="grid grid-cols-3 gap-4 narrow:grid-cols-1">
      {field(
        'rate',
        'Room price per night',
        capacity ? `Covers ${plural(capacity, 'guest')}.` : 'What one night costs.',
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
