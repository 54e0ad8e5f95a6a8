// Offers that lower a price.
import type { Call } from './call';
import type { CartLine } from './orders';

export type OfferKind = 'combo' | 'discount' | 'buyget';

/** The items cost `value` together, or `value` percent or `value` money less. */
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
  /** What a "buyget" offer gives away; empty for the others. */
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
