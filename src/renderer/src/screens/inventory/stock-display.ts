// Labels and tones that the stock screens share.

import { daysUntil } from '@shared/days';
import { EXPIRY_WARN_DAYS } from '@shared/expiry';
import { sumOf } from '@shared/numbers';
import type { Product } from '@shared/routes/catalog';
import type { StockMoveReason } from '@shared/routes/stock';
import { plural } from '@shared/words';
import { formatDay } from '../../lib/format';

const REASON_LABELS: Record<StockMoveReason | 'sync', string> = {
  sale: 'Sold',
  refund: 'Refund',
  used: 'Used in a service',
  count: 'Stock count',
  delivery: 'Delivery received',
  waste: 'Waste',
  damage: 'Damaged',
  transfer: 'Transfer',
  theft: 'Shrinkage',
  import: 'Excel upload',
  edit: 'Edited on the product',
  opening: 'Opening stock',
  sync: 'From another till',
  return: 'Returned by a customer',
};

export function stockReasonLabel(reason: string): string {
  if (Object.hasOwn(REASON_LABELS, reason)) return REASON_LABELS[reason as StockMoveReason];
  return reason ? reason.charAt(0).toUpperCase() + reason.slice(1) : 'Change';
}

export const signed = (qty: number): string => `${qty > 0 ? '+' : ''}${Number(qty.toFixed(3))}`;

export const deltaClass = (delta: number): string => (delta > 0 ? 'text-brand-ink' : 'text-danger');

export function expiryTone(day: string | null) {
  if (!day) return null;
  const days = daysUntil(day);
  if (days < 0) return { tone: 'danger', text: `Expired ${formatDay(day)}` } as const;
  if (days > EXPIRY_WARN_DAYS) return { tone: 'muted', text: `Expires ${formatDay(day)}` } as const;
  const text = days === 0 ? 'Expires today' : `Expires in ${plural(days, 'day')}`;
  return { tone: 'warn', text } as const;
}

/** Services and other goods that aren't counted have no stock, whatever quantity is stored. */
export const stockValue = (products: readonly Product[], at: 'cost' | 'price'): number =>
  sumOf(products, (product) =>
    product.trackStock ? product[at] * Math.max(0, product.stockQty) : 0,
  );

export const marginPct = (price: number, cost: number): number =>
  price > 0 ? ((price - cost) / price) * 100 : 0;

const THIN_MARGIN_PCT = 20;

export const marginClass = (margin: number): string =>
  margin < THIN_MARGIN_PCT ? 'text-warn' : 'text-brand-ink';
