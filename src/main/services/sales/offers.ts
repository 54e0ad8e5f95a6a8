// Offers (combos, discounts, buy-and-get), stored as one JSON list in the settings table.

import { isAmount } from '@shared/money';
import type { Offer, OfferInput, OfferItem } from '@shared/routes/offers';
import { trimmed } from '@shared/values';
import { transaction } from '../../database/sql';
import { getProduct } from '../catalogue/product-row';
import { audit } from '../core/audit';
import { newId } from '../core/new-id';
import { readStored, writeStored } from '../core/settings';

/** Only this module writes this settings key. */
const KEY = 'sale.offers';

const MAX_OFFERS = 200;
const MAX_ITEMS = 100;
const MAX_QTY = 1000;

const KINDS: readonly unknown[] = ['combo', 'discount', 'buyget'] satisfies Offer['kind'][];
const PRICINGS: readonly unknown[] = ['price', 'percent', 'amount'] satisfies Offer['pricing'][];

function readOffers(): Offer[] {
  const stored = readStored(KEY);
  return Array.isArray(stored) ? stored : [];
}

const unexpired = (offers: readonly Offer[]): Offer[] => {
  const now = Date.now();
  return offers.filter(({ endsAt }) => endsAt > now);
};

/** Expired offers are only left out: they may have expired by a clock that runs ahead. */
export const listOffers = (): Offer[] => unexpired(readOffers());

function cleanItems(items: unknown, message: string): OfferItem[] {
  const list: Partial<OfferItem>[] = Array.isArray(items) ? items : [];
  const clean = list.map((item) => ({
    productId: String(item?.productId ?? ''),
    qty: Number(item?.qty),
  }));
  const distinct = new Set(clean.map(({ productId }) => productId));
  if (clean.length < 1 || clean.length > MAX_ITEMS || distinct.size < clean.length) {
    throw new Error(message);
  }
  return clean;
}

function assertValidItem({ productId, qty }: OfferItem): void {
  if (!(qty > 0 && qty <= MAX_QTY)) {
    throw new Error('Enter a valid quantity for every product.');
  }
  if (!getProduct(productId)?.active) {
    throw new Error('One of the selected products is unavailable.');
  }
}

function cleanOffer(input: OfferInput): Offer {
  const { name, kind, pricing, startsAt, endsAt, value } = input;
  if (typeof name !== 'string' || !name.trim() || name.length > 80) {
    throw new Error('Enter an offer name of up to 80 characters.');
  }
  if (!KINDS.includes(kind) || !PRICINGS.includes(pricing)) {
    throw new Error('Choose a valid offer type.');
  }
  const hasDates = [startsAt, endsAt].every(
    (time) => typeof time === 'number' && !Number.isNaN(new Date(time).getTime()),
  );
  if (!hasDates || endsAt <= startsAt || endsAt <= Date.now()) {
    throw new Error('Choose a valid start date and future expiry date.');
  }
  if (!isAmount(value) || value < 0 || (pricing === 'percent' && value > 100)) {
    throw new Error('Enter a valid offer price or discount.');
  }
  const items = cleanItems(input.items, 'Select between 1 and 100 distinct products.');
  const freeItems =
    kind === 'buyget'
      ? cleanItems(input.freeItems, 'Select the free products and quantities.')
      : [];
  for (const item of [...items, ...freeItems]) assertValidItem(item);
  return {
    id: trimmed(input.id) || newId(),
    name: name.trim(),
    kind,
    items,
    freeItems,
    startsAt,
    endsAt,
    pricing,
    value,
    active: Boolean(input.active),
  };
}

export function saveOffer(input: OfferInput, userId: string): Offer {
  return transaction(() => {
    const offer = cleanOffer(input);
    let others = readOffers().filter(({ id }) => id !== offer.id);
    // Expired offers make room for new ones.
    if (others.length >= MAX_OFFERS) others = unexpired(others);
    if (others.length >= MAX_OFFERS) throw new Error('This shop already has 200 offers.');
    writeStored(KEY, [...others, offer]);
    audit(userId, 'offer.saved', 'offer', offer.id, { name: offer.name });
    return offer;
  });
}

export function deleteOffer(offerId: string, userId: string): void {
  transaction(() => {
    const offers = readOffers();
    if (offers.length === 0) return;
    writeStored(
      KEY,
      offers.filter(({ id }) => id !== offerId),
    );
    audit(userId, 'offer.deleted', 'offer', offerId);
  });
}
