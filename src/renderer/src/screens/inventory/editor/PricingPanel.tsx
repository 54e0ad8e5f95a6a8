// A product's price, cost and tax, with what the customer pays and the margin.
import { r2 } from '@shared/money';
import { ratePct, taxOn } from '@shared/tax';
import { JewelFields } from '../../../features/jewellery';
import { money } from '../../../lib/format';
import { useApp } from '../../../state';
import { cx, Input, Panel, Select, Switch } from '../../../ui';
import { marginClass, marginPct } from '../stock-display';
import { type FormContext, type ProductForm, priceOf, usesMaterials } from './product-form';

const AMOUNT = { type: 'number', inputMode: 'decimal', step: 0.01, className: 'flex-1' } as const;

interface PricingPanelProps {
  form: ProductForm;
  context: FormContext;
  stoneKinds: readonly string[];
}

export function PricingPanel({ form, context, stoneKinds }: PricingPanelProps) {
  const { isMaterial, jewel, taxMode } = form.values;
  const price = priceOf(form.values, context) || 0;
  const cost = Number(form.values.cost) || 0;
  const margin = marginPct(price, cost);
  const hasTypedPrice = !isMaterial && !jewel;
  return (
    <Panel title={isMaterial ? 'Cost' : 'Pricing'}>
      {usesMaterials(context) && (
        <Switch
          label="This is a material"
          hint="Paper, ink and other stock your services use up. It is counted in stock but never sold at the till."
          checked={isMaterial}
          onChange={(isOn) => form.set({ isMaterial: isOn, ...(isOn && { trackStock: true }) })}
        />
      )}
      {jewel && (
        <JewelFields
          value={jewel}
          onChange={(piece) => form.set({ jewel: piece })}
          rates={context.rates}
          stoneKinds={stoneKinds}
        />
      )}
      <div className="flex gap-3">
        {hasTypedPrice && <Input label="Sell price" {...AMOUNT} {...form.field('price')} />}
        <Input label="Cost" {...AMOUNT} {...form.field('cost')} />
        {!isMaterial && <Input label="Tax %" {...AMOUNT} step={0.001} {...form.field('taxRate')} />}
      </div>
      {!isMaterial && (
        <TaxChoice
          value={taxMode}
          onChange={(choice) => form.set({ taxMode: choice })}
          price={price}
          rate={Number(form.values.taxRate) || 0}
        />
      )}
      {hasTypedPrice && price > 0 && (
        <p className={cx('-mt-1.5 font-semibold', marginClass(margin))}>
          Margin {margin.toFixed(1)}% · {money(price - cost)} per unit
        </p>
      )}
    </Panel>
  );
}

interface TaxChoiceProps {
  value: string;
  onChange: (choice: string) => void;
  price: number;
  /** The product's own rate in percent; 0 uses the shop's. */
  rate: number;
}

function TaxChoice({ value, onChange, price, rate: ownRate }: TaxChoiceProps) {
  const settings = useApp((app) => app.settings);
  const isShopInclusive = settings?.taxInclusive === 1;
  const isInclusive = value ? value === 'in' : isShopInclusive;
  const rate = ownRate > 0 ? ownRate : Number(settings?.taxRate) || 0;
  const tax = r2(taxOn(price, rate, isInclusive));
  const taxText = `${money(tax)} ${settings?.taxLabel || 'Tax'}`;
  const cgst = r2(tax / 2);
  const halfRate = ratePct(rate / 2);
  const shopRule = isShopInclusive ? 'tax included in price' : 'tax added on top';
  return (
    <>
      <Select
        label="Tax and price"
        options={[
          { value: '', label: `Shop setting (${shopRule})` },
          { value: 'in', label: 'Tax included in the price' },
          { value: 'add', label: 'Tax added on top of the price' },
        ]}
        value={value}
        onChange={({ target }) => onChange(target.value)}
      />
      {price > 0 && rate > 0 && (
        <p className="text-muted">
          Customer pays <b className="text-ink">{money(isInclusive ? price : price + tax)}</b>
          {isInclusive ? `, including ${taxText}` : ` (${money(price)} + ${taxText})`}
          {settings?.taxSplit === 'cgst_sgst' &&
            ` · CGST ${halfRate}% ${money(cgst)} + SGST ${halfRate}% ${money(r2(tax - cgst))}`}
          {!(ownRate > 0) && ` · at the shop's ${ratePct(rate)}% rate`}
        </p>
      )}
    </>
  );
}
