// One line of the ticket: how it is made, told apart and added up for display.
import { shelfCode } from '@shared/business';
import type { Product } from '@shared/routes/catalog';
import type { CartLine, ModifierSelection, Order } from '@shared/routes/orders';

export function newLineId(): string {
  return `l_${Math.random().toString(36).slice(2, 10)}${Date.now().toString(36)}`;
}

type Choice = Pick<CartLine, 'modifiers' | 'notes' | 'seat'>;

export function productLine(product: Product, choice: Choice, qty: number): CartLine {
  return {
    lineId: newLineId(),
    productId: product.id,
    name: product.name,
    imagePath: product.imagePath,
    qty,
    unitPrice: product.price,
    taxRate: product.taxRate,
    taxInclusive: product.taxInclusive ?? null,
    ...choice,
    discount: 0,
    location: shelfCode(product) || null,
  };
}

export function savedLines({ items }: Order): CartLine[] {
  return items
    .filter((item) => !item.voided)
    .map((item) => ({
      lineId: item.id,
      productId: item.productId ?? '',
      name: item.name,
      imagePath: null,
      qty: item.qty,
      unitPrice: item.unitPrice,
      taxRate: item.taxRate,
      taxInclusive: item.taxInclusive ?? null,
      modifiers: item.modifiers,
      notes: item.notes,
      seat: item.seat,
      discount: item.discount,
    }));
}

const modifierKey = ({ groupId, modifierId }: ModifierSelection) => `${groupId}\n${modifierId}`;

/** Whether one more of the product, chosen like this, belongs on the line. */
export function sameConfig(line: CartLine, productId: string, choice: Choice): boolean {
  const onLine = new Set(line.modifiers.map(modifierKey));
  return (
    line.productId === productId &&
    (line.notes ?? '') === (choice.notes ?? '') &&
    line.seat === choice.seat &&
    line.modifiers.length === choice.modifiers.length &&
    choice.modifiers.every((modifier) => onLine.has(modifierKey(modifier)))
  );
}

type Priced = Pick<CartLine, 'unitPrice' | 'modifiers' | 'qty' | 'discount'>;

export const unitOf = ({ unitPrice, modifiers }: Pick<Priced, 'unitPrice' | 'modifiers'>): number =>
  modifiers.reduce((sum, { priceDelta }) => sum + priceDelta, unitPrice);

export const amountOf = (line: Priced): number => unitOf(line) * line.qty - line.discount;

export const countItems = (lines: readonly CartLine[]): number =>
  lines.reduce((sum, { qty }) => sum + qty, 0);

/** Weighed goods have fractions, and 2.3 - 1 must not read 1.2999999999999998. */
export const grownBy = ({ qty }: Pick<CartLine, 'qty'>, step: number): number =>
  Math.round((qty + step) * 1000) / 1000;
