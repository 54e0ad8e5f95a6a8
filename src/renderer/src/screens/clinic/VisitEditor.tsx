// The open visit: the patient, the findings, what was given, the prescription, and how it ends.

import type { ClinicVisit, PrescriptionLine, VisitNotes } from '@shared/routes/clinic';
import { useState } from 'react';
import { api } from '../../lib/api';
import { joinFacts } from '../../lib/format';
import { AdditionsOf, confirm, useAddition, useLoad, useSaveAll } from '../../state';
import {
  Button,
  Card,
  cx,
  IconButton,
  Input,
  NumberField,
  Select,
  SettingsCard,
  Textarea,
} from '../../ui';
import { GivenList, GivenPicker } from './given';
import { DISCHARGE_MESSAGE, POLL_MS, patientLine, since, VITALS } from './labels';
import { reveal, StatusBadge } from './parts';
import { type Consultation, isBilled } from './use-consultation';

interface VisitEditorProps {
  visit: ClinicVisit;
  notes: VisitNotes;
  consultation: Consultation;
}

const MAX_EARLIER_VISITS = 3;

export function VisitEditor({ visit, notes, consultation }: VisitEditorProps) {
  const { edit } = consultation;
  const { patient } = visit;
  const history = useLoad(() => api.clinic.history(patient.id), [], { retryMs: POLL_MS });
  const earlier = (history.data ?? [])
    .filter(({ id }) => id !== visit.id)
    .slice(0, MAX_EARLIER_VISITS)
    .map(({ tokenDay, diagnosis }) => joinFacts(tokenDay, diagnosis));

  const isBillMade = isBilled(visit);
  const { additions, saveAll } = useSaveAll(consultation.save.run);

  const text = (key: 'complaint' | 'diagnosis' | 'notes') => ({
    value: notes[key] ?? '',
    onChange: ({ target }: { target: { value: string } }) => edit({ [key]: target.value }),
  });

  return (
    // Toasts stay beside it: above the buttons at its end, they would lie over a medicine's "Remove".
    <div data-avoid-toasts className="@container flex min-w-0 flex-col gap-3 **:scroll-mb-24">
      {/* Each visit opens at its patient's name, wherever the last one was scrolled to. */}
      <div ref={reveal} className="-mb-3" />
      <SettingsCard
        dense
        title={patientLine(visit)}
        description={joinFacts(
          `Token ${visit.tokenNo}`,
          `arrived ${since(visit.entryAt)} ago`,
          patient.phone,
          visit.bedLabel,
        )}
        aside={<StatusBadge status={visit.status} />}
      >
        {earlier.length > 0 && (
          <p className="text-sm whitespace-pre-wrap text-muted">Earlier: {earlier.join('  |  ')}</p>
        )}
      </SettingsCard>

      <Card padded={false} className="grid gap-3 p-4">
        <Input label="Complaint" {...text('complaint')} />
        <div className="grid grid-cols-3 gap-2.5 @md:grid-cols-5">
          {VITALS.map((name) => (
            <Input
              key={name}
              label={name}
              autoComplete="off"
              value={notes.vitals?.[name] ?? ''}
              onChange={({ target }) => edit({ vitals: { [name]: target.value } })}
            />
          ))}
        </div>
        <Input label="Diagnosis" {...text('diagnosis')} />
        <Textarea label="Notes" rows={2} {...text('notes')} />
      </Card>

      <AdditionsOf value={additions}>
        <SettingsCard
          dense
          title="Given in the clinic"
          description={
            isBillMade
              ? 'The bill is made: reception adds later medicines at the till.'
              : 'Medicines, injections and procedures done here. They go on the bill and come off stock.'
          }
        >
          {!isBillMade && (
            <GivenPicker
              visitId={visit.id}
              onAdd={(item) => edit({ given: [...notes.given, item] })}
            />
          )}
          <GivenList
            items={notes.given}
            onRemove={
              isBillMade ? undefined : (at) => edit({ given: notes.given.toSpliced(at, 1) })
            }
          />
        </SettingsCard>

        <Prescription
          lines={notes.prescription}
          isBilled={isBillMade}
          onChange={(prescription) => edit({ prescription })}
        />
      </AdditionsOf>
      <VisitActions visit={visit} running={consultation.save.running} onSave={saveAll} />
    </div>
  );
}

interface PrescriptionProps {
  lines: PrescriptionLine[];
  isBilled: boolean;
  onChange: (lines: PrescriptionLine[]) => void;
}

function Prescription({ lines, isBilled, onChange }: PrescriptionProps) {
  // A line without a medicine isn't stored.
  const unnamed = lines.find(({ name }) => !name.trim());
  useAddition({ text: joinFacts(unnamed?.dose, unnamed?.frequency, unnamed?.days?.toString()) });
  return (
    <SettingsCard
      dense
      title="Prescription"
      description={
        isBilled && 'The bill is made and keeps the earlier one: tell reception of a change.'
      }
    >
      {lines.map((line, at) => {
        const change = (changes: Partial<PrescriptionLine>) =>
          onChange(lines.with(at, { ...line, ...changes }));
        const field = (key: 'name' | 'dose' | 'frequency') => ({
          id: `prescription-${at}-${key}`,
          value: line[key] ?? '',
          onChange: ({ target }: { target: { value: string } }) => change({ [key]: target.value }),
        });
        return (
          <div
            // biome-ignore lint/suspicious/noArrayIndexKey: the lines have no ids, and their fields are controlled.
            key={at}
            className={cx(
              'grid grid-cols-2 items-end gap-2.5 @xl:grid-cols-[3fr_1.5fr_2.4fr_4.5rem_auto]',
              at > 0 && '@xl:[&_label]:sr-only',
            )}
          >
            <Input
              label="Medicine"
              placeholder="Medicine"
              autoFocus={!line.name}
              {...field('name')}
            />
            <Input label="Dose" placeholder="500 mg" {...field('dose')} />
            <Input label="How often" placeholder="1-0-1 after food" {...field('frequency')} />
            <NumberField
              id={`prescription-${at}-days`}
              label="Days"
              placeholder="days"
              min={1}
              value={line.days}
              onChange={(days) => change({ days: days || undefined })}
            />
            <IconButton
              // Remounted, so that a double tap can't remove the next line too.
              key={lines.length}
              icon="trash"
              label="Remove"
              variant="plain"
              className="mb-0.5"
              onClick={() => onChange(lines.toSpliced(at, 1))}
            />
          </div>
        );
      })}
      <Button
        size="sm"
        icon="plus"
        className="self-start"
        onClick={() => onChange([...lines, { name: '' }])}
      >
        Add medicine
      </Button>
    </SettingsCard>
  );
}

interface VisitActionsProps {
  visit: ClinicVisit;
  running: Consultation['save']['running'];
  onSave: Consultation['save']['run'];
}

function VisitActions({ visit, running, onSave }: VisitActionsProps) {
  const beds = useLoad(api.clinic.beds, [], { pollMs: POLL_MS });
  const free = beds.data?.filter(({ visitId }) => !visitId) ?? [];
  const [chosenId, setChosenId] = useState('');
  const bedId = free.some(({ id }) => id === chosenId) ? chosenId : '';
  const isAdmitted = visit.status === 'admitted';
  // Another patient may still be being saved.
  const [saved, ending] = running ?? [];
  const isSaving = saved?.id === visit.id;
  const isEnding = isSaving && ending !== undefined;
  const end = (bedId?: string) => onSave(visit, { id: 'end', bedId });

  async function discharge() {
    const title = `Discharge ${visit.patient.name}?`;
    if (await confirm({ title, message: DISCHARGE_MESSAGE, confirmLabel: 'Discharge' })) {
      void end();
    }
  }

  return (
    <Card
      data-avoid-toasts
      padded={false}
      className="sticky -bottom-6 z-10 flex flex-wrap items-center justify-end gap-2 p-3 shadow-pop low:-bottom-4 narrow:static @max-3xl:[&_button]:px-3 @max-3xl:[&_button_.lucide]:hidden"
    >
      {!isAdmitted && (
        <div className="mr-auto flex max-w-96 flex-[1_1_14rem] items-center gap-2">
          <Select
            label="Admit to"
            className="flex-1 flex-row! items-center gap-2! *:last:flex-1 [&_label]:shrink-0 @max-3xl:[&_label]:sr-only"
            options={[
              { value: '', label: free.length > 0 ? 'Choose a bed…' : 'No free beds' },
              ...free.map(({ id, ward, name }) => ({ value: id, label: joinFacts(ward, name) })),
            ]}
            value={bedId}
            onChange={({ target }) => setChosenId(target.value)}
          />
          <Button icon="bed" loading={isEnding} disabled={!bedId} onClick={() => end(bedId)}>
            Admit
          </Button>
        </div>
      )}
      <Button loading={isSaving && !isEnding} onClick={() => onSave(visit)}>
        Save
      </Button>
      {isAdmitted ? (
        <Button variant="primary" loading={isEnding} onClick={discharge}>
          Discharge to billing
        </Button>
      ) : (
        <Button variant="primary" icon="receipt" loading={isEnding} onClick={() => end()}>
          Close patient · send to reception
        </Button>
      )}
    </Card>
  );
}
