// The fields of a jewellery piece, with its price at today's rates.
import { type JewelPiece, jewelPrice, type RateMap, rateOf, type Stone } from '@shared/jewellery';
import { r2 } from '@shared/money';
import { money } from '../../lib/format';
import { AmountRow, Button, IconButton, Input, NumberField, Select } from '../../ui';
import { DEFAULT_STONES } from './rate-cards';

export interface JewelFieldsProps {
  value: JewelPiece;
  onChange: (piece: JewelPiece) => void;
  rates: RateMap;
  /** The names of the per-carat rates. */
  stoneKinds?: readonly string[];
}

export function JewelFields({ value, onChange, rates, stoneKinds = [] }: JewelFieldsProps) {
  const set = (changes: Partial<JewelPiece>) => onChange({ ...value, ...changes });
  const amount = (key: 'gross' | 'stone' | 'wastagePct' | 'making' | 'stoneCharge') => ({
    value: value[key],
    onChange: (typed: number) => set({ [key]: typed }),
  });
  const options = (names: readonly string[]) =>
    [...new Set(names)].filter(Boolean).map((name) => ({
      value: name,
      label: rates.has(name.toUpperCase()) ? name : `${name} (no rate yet)`,
    }));

  const purity = value.purity.toUpperCase();
  const metals = [...rates.keys()].filter(
    (name) => !stoneKinds.some((kind) => kind.toUpperCase() === name),
  );
  const kinds = stoneKinds.length > 0 ? stoneKinds : DEFAULT_STONES;
  const { stones = [] } = value;
  const setStone = (index: number, stone: Stone) => set({ stones: stones.with(index, stone) });

  return (
    <>
      <div className="grid grid-cols-3 gap-3 narrow:grid-cols-1">
        <Select
          label="Purity"
          options={options([...metals, purity])}
          value={purity}
          onChange={({ target }) => set({ purity: target.value })}
        />
        <NumberField
          label="Gross weight"
          step={0.001}
          suffix="g"
          hint="Grams to the milligram, e.g. 12.450"
          {...amount('gross')}
        />
        <NumberField label="Stone weight" step={0.001} suffix="g" {...amount('stone')} />
      </div>
      <div className="grid grid-cols-3 gap-3 narrow:grid-cols-2">
        <NumberField
          label="Wastage"
          step={0.01}
          suffix="%"
          className="[&_input]:pr-8!"
          {...amount('wastagePct')}
        />
        <NumberField label="Making charge" step={0.01} {...amount('making')} />
        <Select
          aria-label="Making charge per"
          className="mt-5.5"
          options={[
            { value: 'gram', label: 'per g' },
            { value: 'piece', label: 'per piece' },
          ]}
          value={value.makingPer}
          onChange={({ target }) => set({ makingPer: target.value === 'piece' ? 'piece' : 'gram' })}
        />
        <NumberField
          label="Stone charge"
          step={0.01}
          hint="A fixed amount, if any"
          {...amount('stoneCharge')}
        />
      </div>
      <div className="flex items-center justify-between gap-3">
        <p className="text-xs font-semibold text-muted">
          Diamonds & gemstones, priced per carat at today's rate
        </p>
        <Button
          size="sm"
          icon="plus"
          onClick={() => set({ stones: [...stones, { kind: kinds[0] ?? 'Diamond', ct: 0 }] })}
        >
          Add stone
        </Button>
      </div>
      {stones.map((stone, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: stones have no identity besides their place.
        <div key={index} className="grid grid-cols-[1fr_9rem_auto] items-center gap-3">
          <Select
            aria-label="Stone"
            options={options([...kinds, stone.kind])}
            value={stone.kind}
            onChange={({ target }) => setStone(index, { ...stone, kind: target.value })}
          />
          <NumberField
            aria-label="Carats"
            step={0.01}
            suffix="ct"
            value={stone.ct}
            onChange={(ct) => setStone(index, { ...stone, ct })}
          />
          <IconButton
            // Remounted, so that a double tap can't remove the next stone too.
            key={stones.length}
            icon="trash"
            variant="plain"
            label="Remove stone"
            onClick={() => set({ stones: stones.toSpliced(index, 1) })}
          />
        </div>
      ))}
      <Input
        label="HUID (hallmark)"
        hint="Optional. Printed on the bill."
        value={value.huid ?? ''}
        onChange={({ target }) => set({ huid: target.value })}
      />
      <Breakdown piece={value} rates={rates} />
    </>
  );
}

function Breakdown({ piece, rates }: { piece: JewelPiece; rates: RateMap }) {
  const price = jewelPrice(piece, rateOf(rates, piece.purity), rates);
  const stones = (piece.stones ?? []).filter(({ ct }) => ct > 0);
  const charge = (label: string, amount: number) => (amount > 0 ? [[label, money(amount)]] : []);
  const rows = [
    ['Net weight', `${price.net.toFixed(3)} g`],
    [`Metal at ${money(price.rate)}/g`, money(price.metal)],
    ...charge(`Wastage ${piece.wastagePct}%`, price.wastage),
    ...charge('Making charge', price.making),
    ...stones.map(({ kind, ct }) => {
      const rate = rateOf(rates, kind);
      return [`${kind} ${ct} ct at ${money(rate)}/ct`, money(r2(ct * rate))];
    }),
    ...charge('Stone charge', price.stoneCharge),
  ];
  return (
    <div className="flex flex-col gap-1.5 rounded-field border border-line bg-surface p-3.5 text-sm">
      <dl className="flex flex-col gap-1.5">
        {rows.map(([label, amount], index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two stones can have the same label.
          <AmountRow key={index} label={label} value={amount} />
        ))}
        <AmountRow
          kind="total"
          label="Price before tax, at today's rates"
          value={money(price.total)}
        />
      </dl>
      {price.rate === 0 && (
        <p className="text-xs font-semibold text-warn">
          No rate for {piece.purity} yet: add it in Today's rates.
        </p>
      )}
      {stones.some(({ kind }) => rateOf(rates, kind) === 0) && (
        <p className="text-xs font-semibold text-warn">
          A stone has no carat rate yet: add it in Today's rates.
        </p>
      )}
    </div>
  );
}
