// Medicines and procedures given in the clinic: picking one from the catalogue, and listing them.
import type { Product } from '@shared/routes/catalog';
import type { GivenItem } from '@shared/routes/clinic';
import { useRef } from 'react';
import { api } from '../../lib/api';
import { joinFacts, money, num } from '../../lib/format';
import { useAction, useAddition, useDraft, useKept, useLoad } from '../../state';
import { Button, Input } from '../../ui';
import { Suggestions } from './Suggestions';

const EMPTY = { product: null as Product | null, pickId: '', search: '', qty: '1', dose: '' };

/** Under this name an item that was begun but not added waits for its patient to be opened again. */
const itemOf = (visitId: string): string => `clinic item ${visitId}`;

/** Empty unless an item was begun. A quantity alone says nothing. */
const begunText = ({ product, search, dose }: typeof EMPTY): string =>
  product?.name || search.trim() || dose.trim();

/** Returns a function that says whether an item was begun, but not added, for a visit. */
export function useIsItemBegun(): (visitId: string) => boolean {
  const getKept = useKept<{ item: typeof EMPTY }>();
  return (visitId) => begunText(getKept(itemOf(visitId)).item ?? EMPTY) !== '';
}

interface GivenPickerProps {
  visitId: string;
  /** If it fails, the fields stay filled, and the same item comes with the same `entryId` again. */
  onAdd: (item: GivenItem, entryId: string) => unknown;
  label?: string;
}

export function GivenPicker({ visitId, onAdd, label = 'Add' }: GivenPickerProps) {
  const form = useDraft({ item: EMPTY }, { keptAs: itemOf(visitId) });
  const { item } = form.values;
  const { product, qty, dose } = item;
  const search = product ? '' : item.search.trim();
  const found = useLoad(() => api.catalog.products({ search, limit: 8 }), [search], {
    enabled: search.length >= 2,
    debounceMs: 200,
    discardStale: true,
  });

  const add = useAction(
    async ({ product, pickId, ...typed }: typeof EMPTY) => {
      if (!product) return;
      const { id: productId, name, price: unitPrice, taxRate } = product;
      const qty = Number(typed.qty);
      const dose = typed.dose.trim();
      const given = { productId, name, qty, unitPrice, taxRate, dose: dose || undefined };
      await onAdd(given, joinFacts(pickId, String(qty), dose));
    },
    {
      failure: 'Could not record it.',
      onDone: (_, added) => form.markSaved({ item: added }),
    },
  );
  const isAdding = add.running?.[0] === item;
  const canAdd = product !== null && Number(qty) > 0;
  const isAdded = useRef(Promise.resolve(false));
  /** Also awaited by the editor's "Save", which may be pressed while the item is being added. */
  function addItem(): Promise<boolean> {
    if (!isAdding) isAdded.current = add.run(item);
    return isAdded.current;
  }
  useAddition({ text: begunText(item), add: canAdd ? addItem : undefined });

  /** What is changed while an item is being added belongs to the next one. */
  const change = (changes: Partial<typeof EMPTY>) =>
    form.set({ item: { ...(isAdding ? EMPTY : item), ...changes } });

  return (
    <div className="flex flex-wrap items-end gap-2.5">
      <Suggestions
        label="Catalogue matches"
        className="flex-[3_1_13rem]"
        items={found.data?.items ?? []}
        onPick={(product) => change({ product, pickId: crypto.randomUUID() })}
        render={({ name, price, trackStock, stockQty }) => (
          <>
            <span className="font-semibold">{name}</span>
            <span className="shrink-0 text-xs text-muted">
              {joinFacts(money(price), trackStock === 1 && `${num(stockQty)} left`)}
            </span>
          </>
        )}
      >
        <Input
          label="Medicine or procedure"
          placeholder="Search the catalogue"
          icon={product ? 'check' : 'search'}
          autoComplete="off"
          value={product?.name ?? item.search}
          onChange={({ target }) => change({ product: null, pickId: '', search: target.value })}
        />
      </Suggestions>
      <Input
        label="Qty"
        type="number"
        step="any"
        min={0}
        className="w-18"
        value={qty}
        onChange={({ target }) => change({ qty: target.value })}
      />
      <Input
        label="Dose"
        placeholder="e.g. 500 mg IV"
        className="flex-[1_1_8rem]"
        value={dose}
        onChange={({ target }) => change({ dose: target.value })}
      />
      <Button
        variant="soft"
        icon="plus"
        className="h-11"
        loading={add.busy}
        disabled={!canAdd}
        onClick={addItem}
      >
        {label}
      </Button>
    </div>
  );
}

interface GivenListProps {
  items: readonly GivenItem[];
  onRemove?: (index: number) => void;
}

export function GivenList({ items, onRemove }: GivenListProps) {
  if (items.length === 0) return null;
  return (
    <ul aria-label="Given" className="divide-y divide-line rounded-field border border-line px-3.5">
      {items.map(({ name, qty, dose, by, unitPrice = 0 }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same item may be given twice.
        <li key={index} className="flex min-h-11 items-center gap-3 py-1.5 text-sm">
          <span className="min-w-0 flex-1 wrap-anywhere">
            <span className="font-semibold">{name}</span>{' '}
            <span className="text-muted">{joinFacts(`× ${num(qty)}`, dose, by && `by ${by}`)}</span>
          </span>
          <span className="font-semibold">{money(unitPrice * qty)}</span>
          {onRemove && (
            <Button
              // Remounted, so that a double tap can't remove the next item too.
              key={items.length}
              size="sm"
              variant="plain"
              aria-label={`Remove ${name}`}
              onClick={() => onRemove(index)}
            >
              Remove
            </Button>
          )}
        </li>
      ))}
    </ul>
  );
}
