// The editor of today's metal and stone rates.
import { useState } from 'react';
import { api } from '../../lib/api';
import { relative } from '../../lib/format';
import { toast, useAction, useApp } from '../../state';
import { Button, Card, Form, Input, Select } from '../../ui';
import {
  byName,
  changedRate,
  findCard,
  GROUPS,
  loadRateCards,
  newRate,
  perOf,
  purityOf,
  type RateCardProduct,
  useRateCards,
} from './rate-cards';

interface NewRate {
  /** True once "Other…" was chosen, so that the name is typed. */
  isCustom: boolean;
  name: string;
  rate: string;
}

const NO_ENTRY: NewRate = { isCustom: false, name: '', rate: '' };
const NO_ENTRIES = { g: NO_ENTRY, ct: NO_ENTRY };
const OTHER = '__other__';
const RATE_FIELD = { type: 'number', step: 0.01, min: 0, inputMode: 'decimal' } as const;

export interface TodayRatesProps {
  onSaved?: () => unknown;
  /** Without its own card and heading, for use inside a dialog. */
  flat?: boolean;
}

export function TodayRates({ onSaved, flat = false }: TodayRatesProps) {
  const load = useRateCards();
  const cards = (load.data ?? []).toSorted(byName);
  const [edits, setEdits] = useState<Record<string, string>>({});
  const [entries, setEntries] = useState(NO_ENTRIES);
  const added = GROUPS.filter(({ per }) => entries[per].name.trim());
  const lastChange = Math.max(0, ...cards.map(({ updatedAt }) => updatedAt));

  const save = useAction(
    async () => {
      // Read again, because another till or a failed attempt may have changed the cards.
      const stored = (await loadRateCards()).sort(byName);
      const changes = stored.flatMap((card) => {
        const typed = edits[card.id];
        const isSame = typed === undefined || Number(typed) === card.price;
        return isSame ? [] : changedRate(card, typed);
      });
      const additions = added.map(({ per }) => {
        const { name, rate } = entries[per];
        return { per, input: newRate(stored, name.trim(), per, rate) };
      });
      try {
        for (const input of changes) await api.catalog.saveProduct(input);
        for (const { per, input } of additions) {
          await api.catalog.saveProduct(input);
          setEntries((all) => ({ ...all, [per]: NO_ENTRY }));
        }
      } finally {
        await load.refresh();
      }
    },
    {
      failure: 'Could not save the rates.',
      onDone() {
        setEdits({});
        setEntries(NO_ENTRIES);
        toast.success(
          "Today's rates saved.",
          useApp.getState().sync?.online
            ? 'Every piece is priced at the new rates, on every till.'
            : 'Other tills sell at the old rates until this one is online again.',
        );
        return onSaved?.();
      },
    },
  );

  const editor = (
    <Form
      noValidate
      aria-label="Today's rates"
      className="flex flex-wrap gap-x-8 gap-y-3"
      onSubmit={() => void save.run()}
    >
      <div className="flex w-full items-center justify-between gap-4">
        <div>
          {!flat && <h2 className="text-base font-bold">Today's rates</h2>}
          <p className="text-sm text-muted">
            {lastChange
              ? `Last changed ${relative(lastChange)}.`
              : 'Set them before the first sale.'}{' '}
            Every piece is priced from these rates.
          </p>
        </div>
        <Button
          type="submit"
          variant="primary"
          size="sm"
          icon="check"
          loading={save.busy}
          disabled={Object.keys(edits).length === 0 && added.length === 0}
        >
          Save rates
        </Button>
      </div>
      {GROUPS.map((group) => (
        <fieldset key={group.per} disabled={save.busy} className="min-w-0">
          <legend className="mb-1.5 caption text-muted">
            {group.title} · {group.unit}
          </legend>
          <div className="flex flex-wrap gap-2.5">
            {cards
              .filter((card) => perOf(card) === group.per)
              .map((card) => (
                <Input
                  key={card.id}
                  {...RATE_FIELD}
                  label={purityOf(card)}
                  suffix={`/${group.per}`}
                  className="w-32 [&_input]:pr-9! [&_input]:font-semibold"
                  value={edits[card.id] ?? card.price}
                  onChange={({ target }) => setEdits({ ...edits, [card.id]: target.value })}
                />
              ))}
            <NewRateFields
              group={group}
              cards={cards}
              value={entries[group.per]}
              onChange={(entry) => setEntries({ ...entries, [group.per]: entry })}
            />
          </div>
        </fieldset>
      ))}
    </Form>
  );
  return flat ? editor : <Card className="py-4!">{editor}</Card>;
}

interface NewRateFieldsProps {
  group: (typeof GROUPS)[number];
  cards: readonly RateCardProduct[];
  value: NewRate;
  onChange: (value: NewRate) => void;
}

function NewRateFields({ group, cards, value, onChange }: NewRateFieldsProps) {
  const unused = group.names.filter((name) => !findCard(cards, name));
  return (
    <div className="grid grid-cols-[9rem_7rem] gap-2.5">
      {value.isCustom ? (
        <Input
          id={`new-name-${group.per}`}
          label="Name"
          autoFocus
          maxLength={32}
          placeholder={group.placeholder}
          value={value.name}
          onChange={({ target }) => onChange({ ...value, name: target.value })}
        />
      ) : (
        <Select
          label={group.addLabel}
          options={[
            { value: '', label: 'Choose…' },
            ...unused.map((name) => ({ value: name, label: name })),
            { value: OTHER, label: 'Other…' },
          ]}
          value={value.name}
          onChange={({ target: { value: name } }) =>
            onChange(name === OTHER ? { ...value, isCustom: true, name: '' } : { ...value, name })
          }
        />
      )}
      <Input
        {...RATE_FIELD}
        id={`new-rate-${group.per}`}
        label="Rate"
        value={value.rate}
        onChange={({ target }) => onChange({ ...value, rate: target.value })}
      />
    </div>
  );
}
