// The tax rules that a bill was charged by. The shop's settings may have changed since.
import type { OrderHead, OrderLine } from '@shared/routes/orders';
import type { Settings } from '@shared/routes/settings';
import { sql } from '../../database/sql';
import { getSetting } from '../core/settings';
import { computeTotals, type TaxLine, taxLine } from './totals';

type TaxSettings = Pick<Settings, 'taxRate' | 'taxInclusive'>;
type ChargedBill = Pick<OrderHead, 'subtotal' | 'discount' | 'tax'>;
type SoldLine = Pick<OrderLine, 'lineTotal' | 'taxRate' | 'taxInclusive'>;

/** Whether a line's price may have included tax when the bill was saved, the likeliest first. */
const PRICE_RULES: ((line: SoldLine) => 0 | 1)[] = [
  ({ taxInclusive }) => taxInclusive ?? 0,
  ({ taxInclusive }) => taxInclusive ?? 1,
  () => 0,
  () => 1,
];

const withinCent = (a: number, b: number): boolean => Math.abs(a - b) < 0.015;

function explains(lines: readonly TaxLine[], { subtotal, discount, tax }: ChargedBill): boolean {
  const totals = computeTotals({
    lines: lines.map(({ amount, ratePct, inclusive }) => ({
      qty: 1,
      unitPrice: amount,
      taxRate: ratePct,
      taxInclusive: inclusive ? 1 : 0,
    })),
    orderDiscount: discount,
    defaultTaxRate: 0,
    taxInclusive: false,
  });
  return withinCent(totals.subtotal, subtotal) && withinCent(totals.tax, tax);
}

/** Undefined when no price rule gives the bill's own figures at this shop rate. */
function findLines(
  bill: ChargedBill,
  items: readonly SoldLine[],
  taxRate: number,
): TaxLine[] | undefined {
  for (const rule of PRICE_RULES) {
    const lines = items.map((item) =>
      taxLine(item.lineTotal, { ...item, taxInclusive: rule(item) }, { taxRate, taxInclusive: 0 }),
    );
    if (explains(lines, bill)) return lines;
  }
  return undefined;
}

/**
 * The bill's lines with the rates and the price rule that give its stored subtotal and tax: today's
 * settings if they do, else what the settings may have been. The caller leaves out voided lines.
 */
export function chargedTaxLines(
  bill: ChargedBill,
  items: readonly SoldLine[],
  settings: TaxSettings,
): TaxLine[] {
  const today = items.map((item) => taxLine(item.lineTotal, item, settings));
  if (explains(today, bill)) return today;
  return findLines(bill, items, settings.taxRate) ?? findLines(bill, items, 0) ?? today;
}

/**
 * Writes the shop's tax rate into the lines that have none of their own, so that a later rate can't
 * rewrite what this bill charged. Call it in the transaction that closes the bill: on an open
 * ticket such a line follows the shop's rate.
 */
export function fixTaxRate(order: ChargedBill & Pick<OrderHead, 'id'>): void {
  const taxRate = getSetting('taxRate');
  if (!(taxRate > 0)) return;
  const items = sql<SoldLine>(
    `SELECT i.line_total AS lineTotal, i.tax_rate AS taxRate, p.tax_inclusive AS taxInclusive
     FROM order_items i LEFT JOIN products p ON p.id = i.product_id
     WHERE i.order_id = ? AND i.voided = 0`,
  ).all(order.id);
  if (items.every((item) => item.taxRate !== 0) || !findLines(order, items, taxRate)) return;
  sql('UPDATE order_items SET tax_rate = ? WHERE order_id = ? AND tax_rate = 0').run(
    taxRate,
    order.id,
  );
}
