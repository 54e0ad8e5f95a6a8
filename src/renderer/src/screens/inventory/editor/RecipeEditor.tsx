// Edits a product's recipe: which materials leave stock with each sale.
import type { RecipeLine } from '@shared/routes/catalog';
import { api } from '../../../lib/api';
import { useAddition, useLoad } from '../../../state';
import { Button, IconButton, Notice, NumberField, Panel, Select } from '../../../ui';
import { fmt } from './product-form';

interface RecipeEditorProps {
  value: readonly RecipeLine[];
  onChange: (recipe: RecipeLine[]) => void;
  /** The edited product, which can't use itself. */
  ownId: string | undefined;
}

export function RecipeEditor({ value, onChange, ownId }: RecipeEditorProps) {
  const { data, loading } = useLoad(
    () => api.catalog.products({ materials: 'only', limit: 500 }),
    [],
  );
  const choices = (data?.items ?? []).filter(({ id }) => id !== ownId);
  const materialOf = (line: RecipeLine) => choices.find(({ id }) => id === line.productId);
  const options = choices.map(({ id, name, stockQty, unit }) => ({
    value: id,
    label: `${name} (${fmt(stockQty)} ${unit} in stock)`,
  }));
  const unused = choices.find(({ id }) => !value.some(({ productId }) => productId === id));
  // A line without a quantity isn't stored.
  const unfinished = value.find(({ qty }) => !(qty > 0));
  useAddition({ text: unfinished ? (materialOf(unfinished)?.name ?? 'Archived material') : '' });
  const uses = value.flatMap((line) => {
    const material = materialOf(line);
    return material && line.qty > 0 ? `${fmt(line.qty)} ${material.unit} ${material.name}` : [];
  });

  const editor = (
    <>
      {value.map((line, index) => {
        const material = materialOf(line);
        const change = (changes: Partial<RecipeLine>) =>
          onChange(value.with(index, { ...line, ...changes }));
        // Without this option, an archived material's line would show the first material's name.
        const archived = material ? [] : [{ value: line.productId, label: 'Archived material' }];
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: two lines can name the same material.
          <div key={index} className="grid grid-cols-[1fr_8.5rem_auto] items-center gap-2">
            <Select
              aria-label="Material"
              options={[...archived, ...options]}
              value={line.productId}
              onChange={({ target }) => change({ productId: target.value })}
            />
            <NumberField
              aria-label="Quantity used"
              step="any"
              suffix={material?.unit}
              value={line.qty}
              onChange={(qty) => change({ qty })}
            />
            <IconButton
              // Remounted, so that a double tap can't remove the next line too.
              key={value.length}
              icon="trash"
              variant="plain"
              label="Remove material"
              onClick={() => onChange(value.toSpliced(index, 1))}
            />
          </div>
        );
      })}
      <div className="flex items-center gap-3">
        <Button
          size="sm"
          icon="plus"
          disabled={value.length >= choices.length}
          onClick={() => unused && onChange([...value, { productId: unused.id, qty: 1 }])}
        >
          Add material
        </Button>
        {uses.length > 0 && <p className="text-xs text-muted">One uses: {uses.join(' + ')}</p>}
      </div>
    </>
  );

  return (
    <Panel
      title="Materials used per unit"
      note="Each one sold takes these off stock. Leave empty for a service that uses nothing."
    >
      {choices.length > 0 && editor}
      {choices.length === 0 && !loading && (
        <Notice>
          Add your paper, ink and other materials first: create a product and switch on “This is a
          material”. Then choose them here.
        </Notice>
      )}
    </Panel>
  );
}
