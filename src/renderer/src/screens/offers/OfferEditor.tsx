// The form for one offer: its terms, its dates and its products.

import { localDate } from '@shared/days';
import type { Offer, OfferKind, OfferPricing } from '@shared/routes/offers';
import { plural } from '@shared/words';
import { useDeferredValue, useEffect, useMemo, useRef, useState } from 'react';
import { api } from '../../lib/api';
import { money } from '../../lib/format';
import { toast, useAction, useDraft } from '../../state';
import {
  Button,
  Input,
  Loaded,
  type LoadState,
  SearchField,
  Select,
  SettingsCard,
  SkeletonRows,
  Switch,
} from '../../ui';
import { toForm, toOffer, useTaxWords } from './offer-form';
import { type Catalogue, ProductPicker } from './ProductPicker';

const KINDS: { value: OfferKind; label: string }[] = [
  { value: 'combo', label: 'Combo' },
  { value: 'discount', label: 'Discount' },
  { value: 'buyget', label: 'Buy X, Get Y Free' },
];

type Pricing = { value: OfferPricing; label: string; valueLabel: string };

const pricings = (taxWords: string): Pricing[] => [
  {
    value: 'price',
    label: `Fixed combo price (${taxWords})`,
    valueLabel: `Combo price ${taxWords}`,
  },
  { value: 'percent', label: 'Percentage discount', valueLabel: 'Discount %' },
  { value: 'amount', label: 'Amount off', valueLabel: 'Discount amount' },
];

interface OfferEditorProps {
  offer: Offer;
  products: LoadState<Catalogue>;
  onNew: () => void;
  onSaved: () => void;
}

export function OfferEditor({ offer, products, onNew, onSaved }: OfferEditorProps) {
  const { values, set, field } = useDraft(toForm(offer));
  const { kind, pricing, items, freeItems } = values;
  const options = pricings(useTaxWords());
  const [search, setSearch] = useState('');
  const term = useDeferredValue(search.trim().toLowerCase());
  const matches = useMemo(
    () =>
      [...(products.data?.values() ?? [])].filter(({ name }) => name.toLowerCase().includes(term)),
    [products.data, term],
  );
  const subtotal = items.reduce(
    (sum, { productId, qty }) => sum + (products.data?.get(productId)?.price ?? 0) * Number(qty),
    0,
  );

  // "Edit" may have been pressed far down a long list of offers.
  const nameField = useRef<HTMLInputElement>(null);
  useEffect(() => {
    if (offer.id) nameField.current?.scrollIntoView({ block: 'center' });
  }, [offer.id]);

  const save = useAction(() => api.offers.save(toOffer(values)), {
    failure: 'Could not save offer.',
    onDone({ active, startsAt }) {
      const isOnSale = active && startsAt <= Date.now();
      toast.success(
        'Offer saved.',
        isOnSale ? 'It is available in Register under Offers.' : undefined,
      );
      onSaved();
    },
  });

  return (
    <SettingsCard
      icon={offer.id ? 'pencil' : 'plus'}
      title={offer.id ? 'Edit offer' : 'New offer'}
      aside={
        <Switch
          label="Active"
          disabled={save.busy}
          checked={values.active}
          onChange={(active) => set({ active })}
        />
      }
      className="[&>footer]:sticky [&>footer]:-bottom-6 [&>footer]:z-2 low:[&>footer]:-bottom-4"
      footer={
        <>
          <p className="flex-[1_1_14rem] text-xs leading-snug text-muted">
            <b className="text-sm text-ink">
              {plural(items.length, 'product')} selected · regular subtotal {money(subtotal)}.
            </b>{' '}
            <span className="block">Stock changes only when the sale is paid.</span>
          </p>
          <Button onClick={onNew}>New offer</Button>
          <Button
            variant="primary"
            disabled={!values.name.trim() || items.length === 0}
            loading={save.busy}
            onClick={save.run}
          >
            Save offer
          </Button>
        </>
      }
    >
      {/* A saved offer leaves the editor, with whatever was changed meanwhile. */}
      <fieldset
        disabled={save.busy}
        className="grid min-w-0 gap-x-5 gap-y-3 md:grid-cols-[17rem_minmax(0,1fr)]"
      >
        {/* Tighter in a low window, where the footer would cover the price. */}
        <div className="flex flex-col gap-3 low:gap-2 low:[&_:is(input,select)]:h-10">
          <Input
            ref={nameField}
            label="Offer name"
            placeholder="Combo A"
            autoComplete="off"
            {...field('name')}
          />
          <Select
            label="Offer type"
            options={KINDS}
            value={kind}
            onChange={({ target }) => set({ kind: target.value as OfferKind })}
          />
          <MomentField
            label="Starts at"
            value={values.startsAt}
            onChange={(startsAt) => set({ startsAt })}
          />
          <MomentField
            label="Expires at"
            value={values.endsAt}
            onChange={(endsAt) => set({ endsAt })}
          />
          {kind !== 'buyget' && (
            <>
              <Select
                label="Pricing"
                options={options}
                value={pricing}
                onChange={({ target }) => set({ pricing: target.value as OfferPricing })}
              />
              <Input
                label={options.find(({ value }) => value === pricing)?.valueLabel}
                type="number"
                min={0}
                step={0.01}
                placeholder="0"
                {...field('value')}
              />
            </>
          )}
        </div>
        <div className="flex flex-col gap-2.5">
          <SearchField
            label="Select products"
            placeholder="Search products"
            value={search}
            onChange={setSearch}
          />
          <Loaded load={products} placeholder={<SkeletonRows count={4} rowClassName="h-12" />}>
            {(catalogue) => (
              <>
                <ProductPicker
                  key={term}
                  catalogue={catalogue}
                  matches={matches}
                  items={items}
                  onChange={(items) => set({ items })}
                />
                {kind === 'buyget' && (
                  <>
                    <div className="mt-2">
                      <h3 className="font-bold">Free products</h3>
                      <p className="text-sm text-muted">
                        The products above are purchased. Select free items below; they can be the
                        same product or a different product.
                      </p>
                    </div>
                    <ProductPicker
                      key={`free ${term}`}
                      free
                      catalogue={catalogue}
                      matches={matches}
                      items={freeItems}
                      onChange={(freeItems) => set({ freeItems })}
                    />
                  </>
                )}
              </>
            )}
          </Loaded>
        </div>
      </fieldset>
    </SettingsCard>
  );
}

/** A half-typed date reads as empty, so it is kept here and reported only once it is complete. */
function MomentField(props: { label: string; value: number; onChange: (time: number) => void }) {
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <Input
      label={props.label}
      type="datetime-local"
      data-scan="refuse"
      value={typed ?? localDate(props.value)}
      onBlur={() => setTyped(null)}
      onChange={({ target }) => {
        setTyped(target.value);
        const time = new Date(target.value).getTime();
        if (!Number.isNaN(time)) props.onChange(time);
      }}
    />
  );
}
