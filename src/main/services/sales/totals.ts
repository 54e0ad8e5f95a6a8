// The one arithmetic of money for a sale: its totals, and the tax rows that a bill prints.
import { r2 } from '@shared/money';
import type {
  LineFigures,
  LineInput,
  OrderLine,
  OrderTotals,
  TotalsInput,
} from '@shared/routes/orders';
import type { Settings } from '@shared/routes/settings';
import { ratePct, taxOn } from '@shared/tax';
import { getSetting } from '../core/settings';

export interface TaxLine {
  amount: number;
  /** Percent. */
  ratePct: number;
  /** The amount contains the tax. */
  inclusive: boolean;
}

/** One printed tax row, as "CGST 9%". */
export interface TaxRow {
  label: string;
  amount: number;
}

type TaxSettings = Pick<Settings, 'taxRate' | 'taxInclusive'>;

/** A line without a flag of its own follows the shop. */
const lineIncludesTax = (flag: unknown, shop: boolean): boolean =>
  flag === null || flag === undefined ? shop : flag === true || flag === 1;

// A price that came as text would be joined to the next one, not added.
const price = (value: unknown): number => (typeof value === 'number' ? value : Number.NaN);

/** What a line comes to, less its own discount. */
export function lineAmount(line: LineFigures): number {
  const extras = (line.modifiers ?? []).reduce((sum, chosen) => sum + price(chosen.priceDelta), 0);
  return r2((price(line.unitPrice) + extras) * line.qty - (line.discount ?? 0));
}

export function computeTotals(input: TotalsInput): OrderTotals {
  const shopInclusive = input.taxInclusive ?? getSetting('taxInclusive') === 1;
  const shopRate = input.defaultTaxRate ?? getSetting('taxRate');

  let gross = 0;
  let contained = 0;
  let added = 0;
  for (const line of input.lines) {
    const amount = lineAmount(line);
    // A rate of 0 never means tax free: it means the shop's rate.
    const rate = line.taxRate || shopRate;
    const inclusive = lineIncludesTax(line.taxInclusive, shopInclusive);
    gross += amount;
    if (inclusive) contained += taxOn(amount, rate, true);
    else added += taxOn(amount, rate, false);
  }
  gross = r2(gross);

  const percentOff = input.orderDiscountPct ? r2((gross * input.orderDiscountPct) / 100) : 0;
  const discount = r2(percentOff + (input.orderDiscount ?? 0));
  const left = Math.max(0, gross - discount);
  // The order's discount lowers the tax of every line in proportion.
  const ratio = gross > 0 ? left / gross : 0;

  const taxable = r2(left);
  const serviceCharge = input.serviceChargePct ? r2((taxable * input.serviceChargePct) / 100) : 0;
  const tip = r2(input.tip ?? 0);
  const base = added ? r2(taxable + r2(added * ratio)) : taxable;
  return {
    subtotal: r2(gross - contained),
    discount,
    taxable,
    tax: r2((contained + added) * ratio),
    serviceCharge,
    tip,
    total: r2(base + serviceCharge + tip),
  };
}

const number = (value: unknown): number => Number(value) || 0;

const taxLine = (amount: number, line: Partial<LineInput>, settings: TaxSettings): TaxLine => ({
  amount,
  ratePct: number(line.taxRate) || number(settings.taxRate),
  inclusive: lineIncludesTax(line.taxInclusive, settings.taxInclusive === 1),
});

export function cartTaxLines(lines: readonly LineInput[], settings: TaxSettings): TaxLine[] {
  return lines.map((line) => {
    const extras = (line.modifiers ?? []).reduce(
      (sum, { priceDelta }) => sum + number(priceDelta),
      0,
    );
    const amount = r2((number(line.unitPrice) + extras) * number(line.qty) - number(line.discount));
    return taxLine(amount, line, settings);
  });
}

/** For saved lines; the caller leaves out the voided ones. */
export function itemTaxLines(items: readonly OrderLine[], settings: TaxSettings): TaxLine[] {
  return items.map((item) => taxLine(number(item.lineTotal), item, settings));
}

/** Splits a bill's tax into its CGST and SGST rows; no rows for a shop that doesn't file them. */
export function taxRows(lines: readonly TaxLine[], billTax: number, split: unknown): TaxRow[] {
  if (split !== 'cgst_sgst' || !(billTax > 0)) return [];
  const byRate = new Map<number, number>();
  for (const line of lines) {
    if (!(line.ratePct > 0)) continue;
    const tax = taxOn(line.amount, line.ratePct, line.inclusive);
    byRate.set(line.ratePct, (byRate.get(line.ratePct) ?? 0) + tax);
  }
  const sum = [...byRate.values()].reduce((total, tax) => total + tax, 0);
  if (!(sum > 0)) return [];

  const shares = [...byRate]
    .sort(([a], [b]) => a - b)
    .map(([rate, tax]) => ({ rate, amount: r2((tax / sum) * billTax) }));
  const drift = r2(billTax - shares.reduce((total, { amount }) => total + amount, 0));
  if (drift !== 0) {
    const largest = shares.reduce((most, share) => (share.amount > most.amount ? share : most));
    largest.amount = r2(largest.amount + drift);
  }
  return shares.flatMap(({ rate, amount }) => {
    const half = r2(amount / 2);
    const percent = `${ratePct(rate / 2)}%`;
    return [
      { label: `CGST ${percent}`, amount: half },
      { label: `SGST ${percent}`, amount: r2(amount - half) },
    ];
  });
}

/** What the shop's tax number is called on documents. */
export function taxNumberLabel(label: string | null | undefined, currency: string): string {
  return label?.trim() || (currency.toUpperCase() === 'INR' ? 'GSTIN' : 'Tax No.');
}
