// Edits what is in a room: cooling, beds, furniture and facilities.
import { useState } from 'react';
import { useAddition } from '../../state';
import { Button, Chip, ControlGroup, Input, Segmented } from '../../ui';
import type { FeatureDraft } from './room';
import { Stepper } from './Stepper';

const BED_TYPES = ['Single', 'Double', 'Queen', 'King', 'Twin'];

const EXTRA_PRESETS = [
  'TV',
  'Wi-Fi',
  'Hot water',
  'Attached bathroom',
  'Mini fridge',
  'Balcony',
  'Sea view',
  'Wardrobe',
  'Kettle',
  'Safe locker',
  'Room service',
  'Parking',
];

const COOLING = [
  { value: 'ac', label: 'AC' },
  { value: 'non_ac', label: 'Non-AC' },
  { value: null, label: 'Not set' },
] as const;

const COUNTERS = [
  { key: 'beds', label: 'Beds', icon: 'bed' },
  { key: 'chairs', label: 'Chairs', icon: 'chair' },
  { key: 'fans', label: 'Fans', icon: 'fan' },
] as const;

export interface FeatureFieldsProps {
  value: FeatureDraft;
  onChange: (value: FeatureDraft) => void;
}

export function FeatureFields({ value, onChange }: FeatureFieldsProps) {
  const [typed, setTyped] = useState('');
  const { bedType, ...withoutBedType } = value;
  const { extras = [] } = value;

  const toggleExtra = (name: string) =>
    onChange({
      ...value,
      extras: extras.includes(name) ? extras.filter((extra) => extra !== name) : [...extras, name],
    });

  function addTyped(): boolean {
    const name = typed.trim();
    if (name && !extras.includes(name)) toggleExtra(name);
    setTyped('');
    return true;
  }
  useAddition({ text: typed, add: addTyped });

  return (
    <div className="flex flex-col gap-4">
      <div className="flex flex-wrap gap-x-8 gap-y-4">
        <ControlGroup label="Cooling">
          <Segmented
            size="sm"
            options={COOLING}
            value={value.ac ?? null}
            onChange={(ac) => onChange({ ...value, ac })}
          />
        </ControlGroup>
        <ControlGroup label="Bed type">
          {BED_TYPES.map((type) => (
            <Chip
              key={type}
              active={type === bedType}
              onClick={() =>
                onChange(type === bedType ? withoutBedType : { ...value, bedType: type })
              }
            >
              {type}
            </Chip>
          ))}
        </ControlGroup>
      </div>
      <div className="grid grid-cols-3 gap-4 narrow:grid-cols-1">
        {COUNTERS.map(({ key, label, icon }) => (
          <Stepper
            key={key}
            label={label}
            icon={icon}
            min={0}
            max={50}
            value={value[key] ?? 0}
            onChange={(count) => onChange({ ...value, [key]: count })}
          />
        ))}
      </div>
      <ControlGroup label="Extra facilities">
        {[...new Set([...EXTRA_PRESETS, ...extras])].map((name) => (
          <Chip key={name} active={extras.includes(name)} onClick={() => toggleExtra(name)}>
            {name}
          </Chip>
        ))}
      </ControlGroup>
      <div className="flex items-center gap-2">
        <Input
          aria-label="Another facility"
          placeholder="Add another, e.g. Jacuzzi"
          maxLength={40}
          className="flex-1"
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
          onKeyDown={({ key }) => key === 'Enter' && addTyped()}
        />
        <Button icon="plus" disabled={!typed.trim()} onClick={addTyped}>
          Add
        </Button>
      </div>
    </div>
  );
}
