// Routes for offers: combos, discounts and buy-and-get deals.
import type { Call } from './call';
import type { CartLine } from './orders';

export type OfferKind = 'combo' | 'discount' | 'buyget';

/** What `value` means: the total price of the items, a percentage off, or an amount off. */
export type OfferPricing = 'price' | 'percent' | 'amount';

export interface OfferItem {
  productId: string;
  qty: number;
}

export interface Offer {
  id: string;
  name: string;
  kind: OfferKind;
  items: OfferItem[];
  /** Empty unless the kind is "buyget". */
  freeItems: OfferItem[];
  startsAt: number;
  endsAt: number;
  pricing: OfferPricing;
  value: number;
  active: boolean;
}

export type OfferInput = Omit<Offer, 'id' | 'freeItems'> & {
  id?: string;
  freeItems?: OfferItem[];
};

export interface OffersRoutes {
  'offers:list': Call<null, Offer[]>;
  'offers:save': Call<OfferInput, Offer>;
  'offers:delete': Call<{ id: string }, void>;
  'offers:lines': Call<{ id: string }, CartLine[]>;
}
