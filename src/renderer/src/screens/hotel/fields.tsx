// The groups of fields that the check-in form and the change-of-stay form share.
import { PriceField, type PriceTexts } from '../../features/spaces';
import { Input, Select } from '../../ui';
import { type GuestTexts, ID_TYPES, type StayValues } from './stay-form';

export interface FieldsProps {
  values: StayValues;
  set: (changes: Partial<StayValues>) => void;
}

/** A column widens for a long label, which would push its field down if it wrapped. */
export const THREE_COLUMNS =
  'grid grid-cols-[repeat(3,minmax(min-content,1fr))] gap-3 narrow:grid-cols-1 [&_label]:whitespace-nowrap';

/** Two fields, to be placed in the caller's grid. */
export function CheckOutFields(props: FieldsProps & { minDay: string; error: string | null }) {
  const { values, set, minDay, error } = props;
  return (
    <>
      <Input
        type="date"
        label="Check-out date"
        placeholder="No check-out set"
        min={minDay}
        value={values.day}
        onChange={({ target }) => set({ day: target.value })}
      />
      <Input
        type="time"
        label="Check-out time"
        data-scan="refuse"
        disabled={!values.day}
        error={error}
        value={values.time}
        onChange={({ target }) => set({ time: target.value })}
      />
    </>
  );
}

export function PriceFields({ values, set, labels }: FieldsProps & { labels: PriceTexts }) {
  return (
    <div className={THREE_COLUMNS}>
      {(['rate', 'extraPersonRate', 'hourlyRate'] as const).map((key) => (
        <PriceField
          key={key}
          label={labels[key]}
          value={values[key]}
          onChange={(text) => set({ [key]: text })}
        />
      ))}
    </div>
  );
}

/** `storedIdType` stays selectable even if it isn't one of the usual types. */
export function GuestFields(props: FieldsProps & { storedIdType?: string | null }) {
  const { values, set, storedIdType } = props;
  const idTypes = new Set([...ID_TYPES, storedIdType ?? ID_TYPES[0]]);
  const field = (key: keyof GuestTexts, clean = (text: string) => text) => ({
    value: values[key],
    onChange: (event: { target: { value: string } }) => set({ [key]: clean(event.target.value) }),
  });
  return (
    <div className="grid grid-cols-2 gap-3 narrow:grid-cols-1">
      <Input label="Main guest's name" icon="user" maxLength={80} {...field('guestName')} />
      <Input
        label="Phone"
        type="tel"
        icon="phone"
        {...field('guestPhone', (text) => text.replace(/[^\d+ -]/g, '').slice(0, 20))}
      />
      <Select
        label="ID type"
        options={[...idTypes].map((type) => ({ value: type, label: type }))}
        {...field('idType')}
      />
      <Input label="ID number" maxLength={40} {...field('idNumber')} />
    </div>
  );
}
