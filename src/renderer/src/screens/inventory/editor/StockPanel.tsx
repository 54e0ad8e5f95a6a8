// A product's stock, unit, expiry, dealer, warranty and branches.
import { cleanDealer } from '@shared/dealer';
import { EXPIRY_WARN_DAYS } from '@shared/expiry';
import { digitsOf } from '@shared/values';
import { warrantyLine } from '@shared/warranty';
import { useId } from 'react';
import { api } from '../../../lib/api';
import { useLoad } from '../../../state';
import { cx, Input, Panel, Select, Switch } from '../../../ui';
import { CreatableSelect } from './CreatableSelect';
import { type FormContext, isBatchMode, type ProductForm, warrantyOf } from './product-form';

const optionsOf = (labels: Record<string, string>) =>
  Object.entries(labels).map(([value, label]) => ({ value, label }));

const PRODUCT_UNITS = optionsOf({
  each: 'Each (piece)',
  kg: 'Kilogram (kg)',
  g: 'Gram (g)',
  l: 'Litre (l)',
  ml: 'Millilitre (ml)',
  m: 'Metre (m)',
  cm: 'Centimetre (cm)',
  pack: 'Pack',
  box: 'Box',
  dozen: 'Dozen',
  pair: 'Pair',
});
const MATERIAL_UNITS = 'sheet,page,g,mg,kg,ml,l,m,sq ft,roll,piece,pack'.split(',');
const WARRANTY_KINDS = optionsOf({ '': 'None', warranty: 'Warranty', guarantee: 'Guarantee' });
const WARRANTY_UNITS = optionsOf({ day: 'Days', month: 'Months', year: 'Years' });
const NEW_DEALER = '__new_dealer__';

const QUANTITY = { type: 'number', inputMode: 'decimal', step: 0.01 } as const;

export function StockPanel({ form, context }: { form: ProductForm; context: FormContext }) {
  const { trackStock, shared } = form.values;
  const { branchName, product } = context;
  const batchMode = isBatchMode(form.values, context);
  return (
    <Panel>
      <Switch
        label="Track stock for this product"
        hint="Turn off for made-to-order items where a count is meaningless."
        checked={trackStock}
        onChange={(isOn) =>
          form.set({
            trackStock: isOn,
            // Without batches, the field holds the product's own date.
            ...(product?.trackStock && { expiryDate: (!isOn && product.expiryDate) || '' }),
          })
        }
      />
      <div className="grid grid-cols-2 gap-x-3 gap-y-3.5">
        {trackStock && (
          <>
            <Input
              label={branchName ? `On hand in ${branchName}` : 'On hand'}
              hint={batchMode && 'Raise it by a delivery, or lower it to what you counted.'}
              {...QUANTITY}
              {...form.field('stockQty')}
            />
            <Input
              label="Alert when stock falls to"
              min={0}
              placeholder="e.g. 10"
              hint="Pelluvo warns when this many or fewer are left. 0 for no alert."
              {...QUANTITY}
              {...form.field('lowStock')}
            />
          </>
        )}
        <UnitField form={form} />
        <Input
          type="date"
          label={batchMode ? 'Expiry of stock added now' : 'Expiry date'}
          hint={
            batchMode
              ? 'Raise On hand and the extra stock becomes a new batch with this date.'
              : `Optional. Warned ${EXPIRY_WARN_DAYS} days before.`
          }
          {...form.field('expiryDate')}
        />
      </div>
      <DealerField form={form} />
      <WarrantyFields form={form} />
      {branchName && (
        <label className="flex cursor-pointer gap-3 border-t border-line pt-3.5">
          <input
            type="checkbox"
            className="size-5 shrink-0 accent-brand"
            checked={shared}
            onChange={({ target }) => form.set({ shared: target.checked })}
          />
          <span className="font-semibold">
            Share with all branches
            <span className="mt-0.5 block text-xs leading-snug font-normal text-muted">
              {shared
                ? 'Every branch sells this product. Each branch keeps its own stock quantity.'
                : `Only ${branchName} sells this product. Tick to add it to every branch, each with its own stock.`}
            </span>
          </span>
        </label>
      )}
    </Panel>
  );
}

function UnitField({ form }: { form: ProductForm }) {
  const listId = useId();
  if (form.values.isMaterial) {
    return (
      <>
        <Input label="Unit" list={listId} {...form.field('unit')} />
        <datalist id={listId}>
          {MATERIAL_UNITS.map((unit) => (
            <option key={unit} value={unit} />
          ))}
        </datalist>
      </>
    );
  }
  const unit = form.values.unit || 'each';
  const isListed = PRODUCT_UNITS.some(({ value }) => value === unit);
  const unitOptions = isListed ? PRODUCT_UNITS : [...PRODUCT_UNITS, { value: unit, label: unit }];
  return <Select label="Unit" options={unitOptions} {...form.field('unit')} value={unit} />;
}

function DealerField({ form }: { form: ProductForm }) {
  const { data: known = [], setData } = useLoad(() => api.dealers.names(), []);
  const dealerOptions = [...new Set([...known, form.values.dealer])]
    .filter(Boolean)
    .sort((a, b) => a.localeCompare(b));

  function addDealer(typed: string): boolean {
    const name = cleanDealer(typed) ?? '';
    const dealer =
      dealerOptions.find((other) => other.toLowerCase() === name.toLowerCase()) ?? name;
    setData((all) => [...all, dealer]);
    form.set({ dealer });
    return true;
  }

  return (
    <CreatableSelect
      label="Dealer"
      note="Optional. Who you buy it from; the Dealer page shows how much sold from each dealer."
      options={[
        { value: '', label: 'No dealer' },
        ...dealerOptions.map((name) => ({ value: name, label: name })),
      ]}
      value={form.values.dealer}
      onChange={(dealer) => form.set({ dealer })}
      createOption={{ value: NEW_DEALER, label: '+ Add a new dealer…' }}
      textBox={{
        label: 'New dealer',
        icon: 'truck',
        placeholder: 'e.g. Northside Wholesale',
        maxLength: 160,
        hint: 'It is selected for this product and saved with it.',
      }}
      onCreate={addDealer}
    />
  );
}

function WarrantyFields({ form }: { form: ProductForm }) {
  const { warrantyKind, warrantyQty } = form.values;
  const term = warrantyOf(form.values);
  const isIncomplete = warrantyKind !== '' && !term;
  const missing = isIncomplete
    ? 'Enter how long it lasts.'
    : 'Optional. Printed on the bill and invoice with the date it ends.';
  return (
    <fieldset className="min-w-0">
      <legend className="mb-1.5 text-xs font-semibold text-muted">Warranty or guarantee</legend>
      <div className="grid grid-cols-[3fr_2fr_3fr] gap-3">
        <Select
          aria-label="Kind of warranty"
          options={WARRANTY_KINDS}
          {...form.field('warrantyKind')}
        />
        <Input
          aria-label="Warranty length"
          inputMode="numeric"
          placeholder="1"
          disabled={!warrantyKind}
          value={warrantyQty}
          onChange={({ target }) => form.set({ warrantyQty: digitsOf(target.value).slice(0, 5) })}
        />
        <Select
          aria-label="Warranty unit"
          options={WARRANTY_UNITS}
          disabled={!warrantyKind}
          {...form.field('warrantyUnit')}
        />
      </div>
      <p className={cx('mt-1.5 text-xs leading-snug', isIncomplete ? 'text-danger' : 'text-muted')}>
        {term
          ? `Bills and invoices show "${warrantyLine(term, Date.now())}" for a sale today.`
          : missing}
      </p>
    </fieldset>
  );
}
