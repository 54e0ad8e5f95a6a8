// Where a manager adds and removes beds.
import type { ClinicBed } from '@shared/routes/clinic';
import { useRef } from 'react';
import { api } from '../../lib/api';
import { joinFacts, money } from '../../lib/format';
import { useAction, useDraft } from '../../state';
import { Button, IconButton, Input, SettingsCard } from '../../ui';
import { focusNext } from './parts';

interface BedsCardProps {
  beds: ClinicBed[];
  onChange: (beds: ClinicBed[]) => void;
}

export function BedsCard({ beds, onChange }: BedsCardProps) {
  const form = useDraft({ ward: '', name: '', rate: '' });
  const { ward, name, rate } = form.values;
  const nameField = useRef<HTMLInputElement>(null);
  const addBed = useAction(() => api.clinic.saveBed({ ward, name, rate: Number(rate) || 0 }), {
    failure: 'Could not add the bed.',
    onDone(beds) {
      onChange(beds);
      // Beds are usually added ward by ward, so only the name is cleared.
      form.markSaved({ name });
      focusNext(nameField.current);
    },
  });
  const removeBed = useAction((id: string) => api.clinic.deleteBed(id), {
    failure: 'Could not remove the bed.',
    onDone: onChange,
  });

  return (
    <SettingsCard dense title="Beds">
      <div className="flex flex-wrap items-end gap-2.5">
        <Input
          label="Ward"
          placeholder="e.g. Men's ward"
          className="flex-[2_1_12rem]"
          {...form.field('ward')}
        />
        <Input
          ref={nameField}
          label="Bed"
          placeholder="e.g. M5"
          className="flex-[1_1_7rem]"
          {...form.field('name')}
        />
        <Input
          label="Per day"
          type="number"
          step="0.01"
          min={0}
          className="flex-[1_1_7rem]"
          {...form.field('rate')}
        />
        <Button
          variant="soft"
          icon="plus"
          className="h-11"
          loading={addBed.busy}
          disabled={!ward.trim() || !name.trim()}
          onClick={() => addBed.run()}
        >
          Add bed
        </Button>
      </div>
      {beds.length === 0 && (
        <p className="text-sm text-muted">
          No beds yet. Add each ward's beds and their daily rate.
        </p>
      )}
      <ul className="flex flex-wrap gap-2 empty:hidden">
        {beds.map((bed) => (
          <li
            key={bed.id}
            className="flex min-h-9 items-center rounded-full border border-line bg-raised px-3.5 text-xs font-semibold"
          >
            {joinFacts(bed.ward, bed.name, money(bed.rate))}
            {!bed.visitId && (
              <IconButton
                icon="x"
                size="sm"
                variant="plain"
                label={`Remove ${bed.name}`}
                className="-mr-3"
                onClick={() => removeBed.run(bed.id)}
              />
            )}
          </li>
        ))}
      </ul>
    </SettingsCard>
  );
}
