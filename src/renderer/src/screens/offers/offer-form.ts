// An offer as the editor holds it: numbers stay text until it is saved.
import { DAY_MS } from '@shared/days';
import type { Offer, OfferItem } from '@shared/routes/offers';
import { useApp } from '../../state';

export interface FormItem {
  productId: string;
  qty: string;
}

export interface OfferForm extends Omit<Offer, 'value' | 'items' | 'freeItems'> {
  value: string;
  items: FormItem[];
  freeItems: FormItem[];
}

/** A blank offer that runs for a week from now. */
export function fresh(): Offer {
  const now = Date.now();
  return {
    id: '',
    name: '',
    kind: 'combo',
    items: [],
    freeItems: [],
    startsAt: now,
    endsAt: now + 7 * DAY_MS,
    pricing: 'price',
    value: 0,
    active: true,
  };
}

/** A combo's price follows the shop's setting, as its products' prices do. */
export const useTaxWords = (): string =>
  useApp(({ settings }) => (settings?.taxInclusive === 1 ? 'with tax' : 'before tax'));

const toFormItem = ({ productId, qty }: OfferItem): FormItem => ({ productId, qty: String(qty) });
const toItem = ({ productId, qty }: FormItem): OfferItem => ({ productId, qty: Number(qty) });

export const toForm = (offer: Offer): OfferForm => ({
  ...offer,
  value: offer.id ? String(offer.value) : '',
  items: offer.items.map(toFormItem),
  freeItems: offer.freeItems.map(toFormItem),
});

/** Throws without a price or discount, which would be saved as 0. */
export function toOffer(form: OfferForm): Offer {
  if (form.kind !== 'buyget' && !form.value.trim()) {
    throw new Error(form.pricing === 'price' ? 'Enter the price.' : 'Enter the discount.');
  }
  return {
    ...form,
    value: Number(form.value),
    items: form.items.map(toItem),
    freeItems: form.freeItems.map(toItem),
  };
}
